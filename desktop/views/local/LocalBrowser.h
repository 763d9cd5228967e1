#pragma once

#include "base/RequestGate.h"
#include "desktop/panels/ListPlaceholder.h"
#include "desktop/views/local/LocalListing.h"
#include "ui/ListItems.h"

#include <QSet>
#include <QTimer>

namespace Quillmere {

class LocalFilesPanel;
enum class NotificationKind;
struct ViewContext;

/// Leads the user through their own files: from place to place, and to what is there.
class LocalBrowser : public QObject
{
public:
    /// `addFolder` lets the user begin. Each listing waits for `delay`.
    LocalBrowser(const ViewContext& context, LocalLibrary& library, std::function<void()> addFolder,
                 std::chrono::milliseconds delay = {});

    LocalFilesPanel* Panel() const { return m_view; }
    const LocalPlace& Place() const { return m_query.Place; }
    ListItems<LocalEntry>& Entries() { return m_entries; }
    const ListItems<LocalEntry>& Entries() const { return m_entries; }
    /// What is selected, but nothing of the place before, which is still seen for a moment.
    std::vector<LocalEntry> Selected() const
    {
        return m_shown == m_query.Place ? m_entries.SelectedItems() : std::vector<LocalEntry>();
    }
    const QString& SearchText() const { return m_query.Text; }
    /// How often files have been looked for.
    int Listings() const { return m_requests.Generation(); }
    bool IsListing() const { return m_lastListed != m_requests.Generation(); }

    /// Leads the user to a place. A search is over then.
    void Navigate(const LocalPlace& place);
    void Back();
    void Up();
    /// Searches the files. The first call also begins: until then nothing is read.
    void Search(const QString& text);
    void Refresh();

    /// Adds to the list what it has left out of the open folder: for users who sort it, or mean all that is there.
    void ShowRest();

    /// Files that are to be selected.
    struct Wanted
    {
        QSet<QString> Paths;
        bool AreChosen; // by the user, who has made or named them
    };
    /// Reads the list anew, as the files have changed. What is selected stays so, or those that are wanted are, if any
    /// is there. What the user was told of it stays, too.
    void Renew(const Wanted& wanted = {});
    /// Lets the next `Renew` select the row after those that are selected now, as these have been recycled.
    void SelectNext() { m_selectsNext = true; }
    /// Tells how something went: as a notice, and below the list until the user goes on.
    void Tell(const QString& text, NotificationKind kind, const QString& about = "local");
    /// Takes back what the user was last told about this: it isn't true any more.
    void TakeBack(const QString& about);

    Event<> Moved;

private:
    void GoTo(const LocalPlace& place);
    void TakeFolders();
    void LoadMore();

    Task<> List();
    void Show(LocalListing listing, const LocalQuery& query);
    void SelectWanted();
    std::vector<int> NextRow() const;
    void Clear(const ListPlaceholder::State& reason);
    void ShowFailure(const std::exception_ptr& error);
    void ShowCount();
    void ShowStatus();
    QString Remarks() const;
    ListPlaceholder::State Nothing(const LocalQuery& query) const;

    const ViewContext& m_context;
    LocalLibrary& m_library;
    const std::function<void()> m_addFolder;
    const std::chrono::milliseconds m_delay;
    LocalListings m_listings{m_library};
    ListItems<LocalEntry> m_entries{SelectionMode::Extended};
    LocalFilesPanel* const m_view;

    LocalQuery m_query;
    std::vector<LocalPlace> m_history;
    bool m_hasBegun = false;
    RequestGate m_requests;
    int m_lastListed = 0;
    std::optional<LocalPlace> m_shown; // whose files are in the list
    bool m_awaitsRest = false;
    std::vector<LocalEntry> m_rest; // of the shown folder
    int m_unreadableNames = 0;
    QString m_message;
    QString m_messageAbout;
    Wanted m_wanted = {};
    bool m_selectsNext = false;
    QTimer m_patience; // with what stands in the list, while other files are read
};

}
