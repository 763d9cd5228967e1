#pragma once

#include "base/RequestGate.h"
#include "desktop/panels/ListPlaceholder.h"
#include "desktop/views/cloud/CloudDrive.h"
#include "desktop/views/cloud/CloudNavigationState.h"
#include "desktop/views/cloud/FolderRenewal.h"

#include <map>

namespace Quillmere {

struct CloudContext;
class CloudFilesPanel;
enum class NotificationKind;

/// The folder that is shown, and whose it is.
struct CloudPlace
{
    QString User; // id
    const CloudDrive* Drive;
    QString Folder;

    bool operator==(const CloudPlace&) const = default;
};

/// Leads the user through their cloud drives: one folder at a time, or what a search in it finds, part by part. Each
/// drive keeps its place and its search while the other is shown.
class CloudBrowser : public QObject
{
public:
    static constexpr int LongestSearch = 30;

    explicit CloudBrowser(const CloudContext& context);

    CloudFilesPanel* Panel() const { return m_panel; }
    const CloudDrive& Drive() const { return *m_drive; }
    CloudPlace Place() const;
    const QString& SearchText() const { return Here().Text; }
    const ListItems<CloudFile>& Files() const { return m_files; }
    /// The way to the folder.
    const CloudNavigationState& Way() const { return Here().Place; }
    /// The way to where files can be put: the folder or, where that can't take any, the program's own.
    std::vector<CloudLocation> WayForUploads() const;
    /// Whether the user can change the folder, also when it couldn't be read.
    bool IsReady() const { return m_phase == Phase::Ready || m_phase == Phase::Renewing; }
    bool IsLoading() const { return m_phase == Phase::Loading || m_phase == Phase::Renewing; }
    /// Whether the user has to sign in first, or to authorise the drive.
    bool IsRefused() const { return m_phase == Phase::Refused; }
    bool IsActive() const { return m_isActive; }

    /// Only an active one asks the service for anything, and not before `Search`.
    void SetActive(bool isActive);

    void SelectDrive(const CloudDrive& drive);
    void Open(const CloudFile& folder);
    void Back();
    void Up();
    void Search(const QString& text);
    /// The same for a text that the user hasn't typed.
    void SearchFor(const QString& text);
    void Refresh();

    /// Reads the folder anew, for example after a change. What the user was told of that stays, and so do the rows
    /// until the new ones are here; `isQuiet`: also what is offered in their place.
    void Renew(bool isQuiet = false);
    /// Tells how something went: as a notice, and below the list until the user goes on.
    void Tell(const QString& text, NotificationKind kind);
    /// Tells how far something is, below the list.
    void TellProgress(const QString& text);

    /// Another text is searched for than the user typed.
    Event<> SearchTextChanged;
    /// `IsReady` or the drive may have changed.
    Event<> StateChanged;
    /// The user wants to authorise the shown drive, as the service requires.
    Event<> AuthorizationWanted;

private:
    enum class Phase {
        Idle,     // nothing is shown that could be changed
        Loading,  // the first part or another
        Renewing, // the list stands, and can be used, until the new one is here
        Ready,
        Refused, // until the user has signed in, or has authorised the drive
    };
    struct Listing
    {
        CloudPlace Place;
        QString Text; // that was searched for

        bool operator==(const Listing&) const = default;
    };
    struct Visit
    {
        CloudNavigationState Place = {};
        QString Text = "";
    };

    Visit& Here() { return m_visits[m_drive]; }
    const Visit& Here() const { return m_visits.at(m_drive); }
    void Enter(Phase phase);
    void TakeAccount();
    void Forget();
    void GoOn(bool hasMoved);

    void Clear();
    void LoadMore();
    int CountInUse() const;
    Task<> Load();
    bool Take(const CloudAnswer& answer);
    void Show(const CloudPage& page);
    void Replace(std::vector<CloudFile> files);
    void LearnFrom(const CloudPage& page);
    void ShowFailure(const std::exception_ptr& failure);

    ListPlaceholder::State SignInState() const;
    ListPlaceholder::State Nothing() const;
    QString Summary(const CloudPage& page) const;

    const CloudContext& m_context;
    ListItems<CloudFile> m_files{SelectionMode::Extended};
    CloudFilesPanel* const m_panel;

    const CloudDrive* m_drive = &CloudDrive::Baidu;
    std::map<const CloudDrive*, Visit> m_visits{{&CloudDrive::Baidu, {}}, {&CloudDrive::Quark, {}}};
    bool m_isActive = false;
    Phase m_phase = Phase::Idle;
    RequestGate m_requests;
    Listing m_shown;
    bool m_canUpload = false;
    CloudPart m_next;
    std::optional<FolderRenewal> m_renewal; // until the list has been read from its start
    bool m_wantsMore = false;
    QString m_nickname;
    QString m_message;
};

}
