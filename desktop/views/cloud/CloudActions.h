#pragma once

#include "desktop/panels/account/QuarkAccount.h"
#include "desktop/views/cloud/BaiduDestinationDialog.h"
#include "desktop/views/cloud/CloudCommands.h"
#include "desktop/views/cloud/QuarkUploader.h"

namespace Quillmere {

struct CloudContext;
struct RemoteWriteOptions;

/// What users do with their cloud drives. An action is about those files for which its menu was opened.
class CloudActions : public QObject
{
public:
    CloudActions(const CloudContext& context, CloudBrowser& browser);

    void Run(CloudCommand command, const CloudChoice& choice);
    /// Enters a folder, or downloads a file.
    void Open(const CloudFile& file);

    bool IsOffered(CloudCommand command) const;
    QuarkUploader& Uploads() { return m_uploads; }

    // What others in the program do. As long as nobody takes an event, its command isn't offered.

    /// The user wants to download a file, or a folder of the Quark drive with all that it holds.
    Event<const CloudFile&> DownloadRequested;
    /// The user wants links to files and folders of the Baidu drive.
    Event<const std::vector<CloudFile>&> SharingRequested;
    /// Whether the user has begun to make such links. To go on, they choose no files.
    std::function<bool()> HasSharing = [] { return false; };
    /// The user wants to put local files into the Baidu drive. Carries their paths and the way to the folder there.
    Event<const QStringList&, const std::vector<CloudLocation>&> UploadRequested;
    /// The user wants to copy a file or folder into the other drive.
    Event<const CloudFile&> TransferRequested;
    Event<> TransferTasksRequested;
    /// Whether there is a transfer to go back to.
    std::function<bool()> HasTransfer = [] { return false; };
    Event<const std::vector<CloudFile>&> SubmissionRequested;
    /// The user wants to see the imports of share links into the shown drive.
    Event<const CloudDrive&> ShareTasksRequested;

    /// The user should type into the search box now.
    Event<> SearchRequested;

private:
    void Rename(const CloudFile& file) { EnterName(file); }
    void Move(const CloudFile& file) { ChooseDestination(file, BaiduDestinationDialog::Action::Move); }
    void Copy(const CloudFile& file) { ChooseDestination(file, BaiduDestinationDialog::Action::Copy); }
    void Delete(const CloudFile& file);
    void Search(const CloudFile& file);
    void Download(const CloudFile& file) { DownloadRequested(file); }
    void Transfer(const CloudFile& file) { TransferRequested(file); }

    void Refresh() { m_browser.Refresh(); }
    void Upload() { Spawn(this, ChooseUploads()); }
    void NewFolder() { EnterName({}); }
    void ShowTransferTasks() { TransferTasksRequested(); }
    void ShowShareTasks() { ShareTasksRequested(m_browser.Drive()); }
    void ShowAccount() { Spawn(this, QuarkAccountDialog(Frame(), Quark())); }
    void ShowTasks();
    void CancelUpload() { m_uploads.Cancel(); }

    /// Lets the user rename the file or, without one, make a folder.
    void EnterName(const std::optional<CloudFile>& file);
    void ChooseDestination(const CloudFile& file, BaiduDestinationDialog::Action action);
    Task<> ChooseUploads();
    void Authorize();

    /// What all questions about changes have in common.
    RemoteWriteOptions Question(const CloudDrive& drive, const QString& title, const QString& description);
    /// Reads the folder again, if the drive is still shown.
    std::function<void()> RenewalOf(const CloudDrive& drive);
    QuarkServices Quark();
    Window* Frame() const;

    const CloudContext& m_context;
    CloudBrowser& m_browser;
    QuarkUploader m_uploads{m_context, m_browser};
    const std::shared_ptr<OpenRequests> m_requests = std::make_shared<OpenRequests>();
};

}
