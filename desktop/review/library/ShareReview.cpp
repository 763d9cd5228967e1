/*
 * Reviews the import of shared links for one drive, against a fixture in place of the service. The
 * constructor can fill the journal with old imports, Adapt points the window's setup and settings
 * at the fixture and that journal, and Follow signs the user in and starts an import after the
 * first frame. From then on, each advance of the queue writes a progress file. With a history, an
 * event filter also waits for the tasks window and publishes what it shows.
 */
#include "desktop/review/library/ShareReview.h"

#include "base/Errors.h"
#include "core/LibraryClient.h"
#include "core/drives/ShareImport.h"
#include "desktop/mainwindow/imports/ImportTasksWindow.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/ReviewKeys.h"
#include "desktop/review/library/ShareStates.h"

#include <QApplication>
#include <QFile>

namespace Quillmere {

namespace {

constexpr int HistoricImports = 22;
constexpr Qt::KeyboardModifiers ReviewModifiers = Qt::ControlModifier | Qt::ShiftModifier;

}

ShareReview::ShareReview(const QStringList& arguments, const Clock& clock, const ImportDrive& drive)
    : m_drive(drive),
      m_clock(clock),
      m_service(std::make_shared<ShareFixture>(drive.Share(), clock)),
      m_hasHistory(arguments.contains("--ui-test-share-history"))
{
    // The history is on the disk before Adapt hands the journal's folder to the window.
    if (m_hasHistory)
        AddHistory();
}

/// Adds imports as if earlier runs had left them, one a minute.
void ShareReview::AddHistory() const
{
    // Starts 23 minutes back for 22 imports: the first is dated 22 minutes ago and the last one
    // minute ago, so all have different times and none lies in the future.
    const QDateTime start = QDateTime::currentDateTime().addSecs(-60 * (HistoricImports + 1));
    for (int i = 1; i <= HistoricImports; i++) {
        const ShareImport import = MakeHistoric(i);
        import.Save(m_drive.Share(), Journal());
        // The time is set after saving, because writing the file would replace it. The name has to
        // match the one under which Save() keeps the import.
        QFile file(Journal() + "/" + import.RequestId + ".json");
        if (file.open(QIODevice::ReadWrite))
            file.setFileTime(start.addSecs(60 * i), QFile::FileModificationTime);
    }
}

ShareImport ShareReview::MakeHistoric(int number) const
{
    const QString& drive = m_drive.Share().Provider;
    // Gives 32 characters, a letter for the drive and the number in hexadecimal. For Baidu, 22
    // becomes "b", 29 zeros and "16"; the letter keeps the two drives' ids apart.
    const QString id = (drive == "baidu" ? "b" : "c") + QString::number(number, 16).rightJustified(31, '0');
    const ShareJob job{.Id = "original-history-" + drive + "-" + QString::number(number),
                       .RequestId = id,
                       .Status = "cloud_saved",
                       .Name = QString("原创%1历史任务 %2").arg(m_drive.Name).arg(number, 2, 10, QChar('0')),
                       .FolderName = "原创验收保存位置",
                       .Items = List<ShareItem>::Empty(),
                       .DownloadItems = List<ShareItem>::Empty()};
    // The import and its cloud job share the request id, and JobId repeats the id of that job. The
    // three have to agree.
    return {.RequestId = id,
            .Owner = ShareFixture::User().Id,
            .BindingId = ShareFixture::Binding,
            .ShareId = "originalhistory" + drive + QString::number(number),
            .LocalRoot = m_folder.Path,
            .Download = false,
            .JobId = job.Id,
            .Status = "completed",
            .Message = "原创离线分页夹具；未提交网盘操作。",
            .Cloud = job};
}

void ShareReview::Adapt(LibraryWindow::Setup& setup)
{
    setup.AccountClient = m_service->Connect();
    setup.May.Import = true;
    setup.Imports.Folders[m_drive.Share().Provider] = Journal();
    setup.Imports.Time = &m_clock;
    // Wraps the earlier adjustment instead of replacing it, so the download folders set before
    // still apply, and two share reviews can each add their own drive. This drive's settings come
    // last and win.
    setup.AdjustSettings = [this, adjust = setup.AdjustSettings](AppSettings& settings) {
        adjust(settings);
        Configure(settings);
    };
}

void ShareReview::Configure(AppSettings& settings) const
{
    // The drive holds pointers to members of AppSettings, so the same four lines serve either
    // drive.
    settings.*m_drive.IsOn = true;
    settings.*m_drive.Owner = ShareFixture::User().Id;
    settings.*m_drive.Binding = ShareFixture::Binding;
    settings.*m_drive.Local = m_folder.Path;
}

void ShareReview::Follow(LibraryWindow& window)
{
    m_window = &window;
    // Follow must run before Import, Take or TellProgress, which use the window or the queue
    // without a check.
    m_queue = &window.Imports().Queue(m_drive.Share().Provider);
    m_queue->Advanced.Add(this, [this](const ImportTask& import) { TellProgress(import.Id); });
    window.Loaded += [&window] { window.State().User.SignIn(ShareFixture::Session, ShareFixture::User()); };
    OfferKeys(window, [this](const KeyPress& key) { return Take(key); });
    if (m_hasHistory)
        qApp->installEventFilter(this);
    // The import waits for a frame, so that the window has been drawn before the tasks are shown
    // over it.
    Spawn(&window, [this, &window]() -> Task<> {
        co_await Happened(&window, &window, window.FrameRendered);
        Import();
    });
}

void ShareReview::Import()
{
    const Deployment& deployment = m_window->State().AccountClient->Requests().Deployment();
    // Drives are compared by address, so the constructor must be given ImportDrive::Baidu or
    // ImportDrive::Quark itself and not a copy.
    const bool isBaidu = &m_drive == &ImportDrive::Baidu;
    m_window->Imports().Import("https://" + (isBaidu ? deployment.BaiduShareHost + "/s/1synthetic1234"
                                                     : deployment.QuarkShareHost + "/s/synthetic1234"));
    m_window->Imports().ShowTasks(m_drive.Share().Provider);
}

// F10 opens the settings for either drive, but F9 repeats the import only for Quark. False leaves
// the key to others.
bool ShareReview::Take(const KeyPress& key)
{
    if (key.Is(ReviewModifiers, Qt::Key_F10))
        m_window->State().SettingsWanted(SettingsTab::ShareLinks);
    else if (key.Is(ReviewModifiers, Qt::Key_F9) && &m_drive == &ImportDrive::Quark)
        Import();
    else
        return false;
    return true;
}

/// Tells how far an import is, as it is on the disk.
void ShareReview::TellProgress(const QString& import) const
{
    try {
        // Reads the saved import rather than the task in memory, so the progress file tells what
        // would survive a restart.
        const ShareImport kept = ShareImport::Load(m_drive.Share(), Journal() + "/" + import + ".json");
        ReviewFiles::TryPublish(m_folder.Path + "/acceptance.json",
                                WriteJson(ShareProgressState::Of(kept, *m_queue, *m_service)));
    } catch (const Exception&) { // the next one tells
    }
}

bool ShareReview::eventFilter(QObject* object, QEvent* event)
{
    // The tasks window is known by its object name, such as "baiduShares", which the cast below
    // relies on. Comparing with m_tasks keeps a window that is shown again from getting its
    // handlers twice.
    if (event->type() == QEvent::Show && object != m_tasks &&
        object->objectName() == m_drive.Share().Provider + "Shares")
        FollowTasks(static_cast<ImportTasksWindow&>(*object));
    return AreaReview::eventFilter(object, event);
}

void ShareReview::FollowTasks(ImportTasksWindow& window)
{
    m_tasks = &window;
    const auto tell = [this, &window] { TellHistory(window); };
    window.FrameRendered += tell;
    window.Closed += tell;
    m_queue->Changed.Add(&window, tell); // also while it is hidden
    // Copies the handler, which refers to the window, so it may only be called while that window
    // exists.
    OfferKeys(window, [=](const KeyPress& key) {
        const bool isWanted = key.Is(ReviewModifiers, Qt::Key_F12);
        if (isWanted)
            tell();
        return isWanted;
    });
}

void ShareReview::TellHistory(const ImportTasksWindow& window) const
{
    // The state is passed as a function, and so is put together only when Tell() calls for it.
    ReviewFiles::Tell(window, ReviewFiles::PathFor("share-history"),
                      [&] { return ReviewFiles::ToJson(ShareHistoryState::Of(window, *m_queue)); });
}

}
