#include "desktop/review/library/CloudReview.h"

#include "base/Files.h"
#include "core/LibraryClient.h"
#include "desktop/mainwindow/downloads/DriveTransfers.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/shell/UserMessages.h"

#include <QDir>
#include <QFileInfo>

namespace Quillmere {

namespace {

/// The path in an environment variable, made absolute: the program leaves the folder to which it is relative.
QString PathIn(const char* variable)
{
    const QString path = qEnvironmentVariable(variable);
    return path.isEmpty() ? path : QFileInfo(path).absoluteFilePath();
}

}

CloudReview::CloudReview(const QStringList&, const Clock& clock)
    : Service(std::make_shared<CloudDrivesFixture>(clock)),
      m_client(Service->Connect()),
      m_folder(ReviewFiles::MakeFolder("tarvane-ui-v3") + "/original-cloud-download"),
      m_preferences(PathIn("TARVANE_CLOUD_VIEW_TEST_PREFERENCES"))
{
    for (Event<>* wanted : {&m_user.SignInWanted, &m_user.BaiduWanted})
        *wanted += [this] { SignIn(); };
}

/// The view begins anew with each session: a search that has ended the last one would end the next one, too.
void CloudReview::SignIn()
{
    m_user.SignOut();
    m_user.SignIn(Service->SignIn(), {.Id = "original-cloud-user", .Username = "原创网盘验收"});
}

void CloudReview::Adapt(LibraryWindow::Setup& setup)
{
    setup.Drives.emplace(OtherDrives{.Access = {.Client = m_client, .User = m_user},
                                     .Download = [this](const CloudFile& file) { Spawn(this, Download(file)); }});
    setup.FirstWorkspace = {.Local = true, .Cloud = true};
    setup.AdjustSettings = [this, adjust = setup.AdjustSettings](AppSettings& settings) {
        adjust(settings);
        settings.TransferCacheDirectory = QFileInfo(m_folder).path();
    };
    if (!m_preferences.isEmpty())
        WindowPreferences::Load(m_preferences).Save(WindowPreferences::Filename(setup.DataFolder), true);
}

void CloudReview::Follow(LibraryWindow& window)
{
    m_task = &window.Downloads().Current();
    window.Closed += [this, own = WindowPreferences::Filename(window.State().DataFolder)] {
        m_client->Dispose();
        if (!m_preferences.isEmpty())
            WindowPreferences::Load(own).Save(m_preferences, false);
    };
    Service->Answered.Add(this, [this] { Changed(); }); // it may outlive this
}

/// Downloads a file or folder. It is shown as the window's own downloads are, but can't go on once it has stopped.
Task<> CloudReview::Download(CloudFile file)
{
    if (!m_user.IsSignedIn() || m_task->IsRunning())
        co_return;
    DownloadRecord record = DownloadRecord::Of(file, m_user.User()->Id);
    record.Target = m_folder + "/" + QFileInfo(file.Name).fileName();
    DownloadState = "downloading";
    m_task->Begin(record);
    try {
        MakeFolder(m_folder);
        QFile::remove(record.Target); // from the last time
        QDir(record.Target).removeRecursively();
        const UserAccess access{m_client, m_user};
        std::unique_ptr<DownloadTransfer> transfer;
        if (record.IsFolder)
            transfer = std::make_unique<DriveFolderTransfer>(this, access, *m_task);
        else
            transfer = std::make_unique<DriveFileTransfer>(this, access, *m_task);
        co_await transfer->Run();
        DownloadState = "completed";
        m_task->Complete(transfer->Result().Detail);
    } catch (const std::exception&) {
        DownloadState = "failed";
        m_task->Fail(UserMessages::For(std::current_exception(), "RunCloudAcceptanceDownload"), false);
    }
    Changed();
}

}
