#pragma once

#include "core/service/Documents.h"
#include "desktop/mainwindow/downloads/DownloadEntries.h"
#include "desktop/mainwindow/downloads/DownloadTask.h"
#include "desktop/panels/CouponQuestion.h"
#include "desktop/shell/UserAccess.h"

#include <QSet>

namespace Quillmere {

class DownloadTransfer;
class LibraryException;
struct MainWindowState;

/// Downloads that aren't those of the main window's user.
struct OtherDownloads
{
    UserAccess Access;
    std::function<QString()> Folder; // for the next one
    std::function<void()> Open;      // called when the user wants to see the file
};

/// Runs the main window's one download, and takes up the one that the last run of the program has left.
class DownloadController : public QObject
{
public:
    explicit DownloadController(MainWindowState& state, const std::optional<OtherDownloads>& others = {});

    /// What shows the task, for the window to place.
    DownloadEntries& Entries() { return m_entries; }
    /// The task, also for code that does the downloading in place of this object.
    DownloadTask& Current() { return m_task; }

    /// Downloads the document of a row.
    void DownloadRow(const DocumentSummary& document);
    /// The same with the document's details, as the service tells them.
    void Download(const DocumentDetail& document);
    /// Downloads a file from one of the user's drives, or a folder from the Quark drive.
    void DownloadFromDrive(const CloudFile& file);

    /// Gives up what was paused or has failed. Returns when that is deleted, or can't be.
    Task<> CancelWaiting();

    /// A download goes into this file from now on.
    Event<const DownloadRecord&> Begun;
    /// The row's download is being prepared, or no longer: it has begun, or can't.
    Event<const QUuid&, bool> Preparing;
    /// A file is complete, perhaps since the program's last run.
    Event<const DownloadRecord&> Saved;
    /// The user has opened the file at this place.
    Event<const QString&> Opened;
    /// Lets the user buy coupons; true when that was done. Ends when the download isn't `wanted` any more.
    std::function<Task<bool>(std::stop_token wanted)> BuyCoupons;
    /// The user wants to see what members may do.
    Event<> MembershipWanted;
    /// The user wants to earn downloads with documents of their own.
    Event<> SubmissionsWanted;

private:
    Task<> TakeUp(DownloadRecord left);
    /// Takes up what waits for the user who is here now. What waits for another is dropped.
    void MeetUser();
    void LeaveUser();
    void End();
    void Forget(const DownloadRecord& left);

    Task<> FetchRow(QUuid id);
    void Start(const DownloadRecord& wanted, const std::optional<DocumentDetail>& document);
    /// Refuses the download while there is one of another file, and tells the user what to do first.
    bool RefuseAnother(const DownloadRecord& wanted);
    void Retry();
    /// Returns the download with a new place on the disk.
    DownloadRecord Placed(const DownloadRecord& wanted) const;
    /// Whether the download can begin now. If not, shows the user why, or asks them to sign in: `again` is what to do
    /// once they have.
    bool CanStart(const DownloadRecord& wanted, std::function<void()> again);

    Task<> Run(DownloadRecord file, std::optional<DocumentDetail> document);
    /// Finds out where there is something to go on with. The task stays where it was when that fails.
    Task<> FindPlace(DownloadRecord wanted);
    /// Notes in the task how much a failure or a pause has left on the disk. Returns what is wrong with the folder, if
    /// anything.
    Task<QString> LookAtRest();
    std::shared_ptr<DownloadTransfer> TransferOf(std::optional<DocumentDetail> document);
    void Complete(const DownloadTransfer& transfer);
    Task<> TellComplete(DownloadRecord file);
    /// Ends the task after a failure, or after a pause. `trouble` is what is wrong with the folder, `user` who has
    /// begun the transfer.
    void Fail(const std::exception_ptr& error, const QString& trouble, const DownloadTransfer& transfer,
              const QString& user);
    /// Lets the user authorise the Quark drive, and goes on when they have.
    Task<> AskForQuark();
    void TellFailure(const QString& reason);
    void TellLimit(const LibraryException& refusal);

    void Cancel();
    /// Removes what is left of a cancelled task.
    Task<> Discard();
    /// Deletes the partial file and the download's record. Returns what to tell the user when that fails.
    Task<QString> CleanUp();

    Task<> OpenDownloaded(bool inFolder);

    std::shared_ptr<LibraryClient> Documents() const;

    MainWindowState& m_state;
    const std::optional<OtherDownloads> m_others;
    const UserAccess m_access; // for what belongs to the user
    const QString m_recordPath;
    DownloadTask m_task;
    std::optional<DownloadRecord> m_left; // by the last run, from a drive whose user hasn't been here yet
    bool m_awaitsUser = false;            // whose session has expired
    QString m_told;                       // in the status line, to the user of the moment
    QSet<QUuid> m_preparing;
    DownloadEntries m_entries;
};

}
