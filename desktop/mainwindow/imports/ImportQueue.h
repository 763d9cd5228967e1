#pragma once

#include "base/Clock.h"
#include "core/drives/ShareLinks.h"
#include "desktop/mainwindow/imports/ImportDrive.h"
#include "desktop/mainwindow/imports/ImportTask.h"
#include "ui/Tasks.h"

#include <deque>
#include <set>

namespace Quillmere {

class ImportRun;
enum class NotificationKind;
class Patience;
struct MainWindowState;

struct ImportsSetup
{
    /// Where the imports' records lie, by the drive's provider. For other drives: in the program's data folder.
    std::map<QString, QString> Folders = {};
    /// The clock by which imports wait for the drives.
    const Clock* Time = &SystemClock;
};

/// The imports of share links into one of the user's drives. One after the other is carried on, as long as the user
/// wants that: they have switched it on, and are signed in with the drive for which they did so.
class ImportQueue : public QObject
{
public:
    ImportQueue(MainWindowState& state, const ImportDrive& drive, const ImportsSetup& setup);

    const ImportDrive& Drive() const { return m_drive; }

    /// Reads the imports of earlier runs of the program.
    Task<> Load();

    /// Whether the user has chosen where shares are saved.
    bool IsConfigured() const;
    bool IsOn() const;
    /// Whether new links are taken.
    bool IsReady() const { return m_isLoaded && IsOn(); }
    /// Whether the imports are on, and this one is the user's and goes into the drive for which they were set up. Also
    /// while the session has expired.
    bool CanContinue(const ImportTask& task) const;
    /// The user's own imports, the oldest first.
    std::vector<const ImportTask*> Mine() const;
    /// How many imports there are, of all users.
    int Count() const { return int(m_tasks.size()); }

    /// Adds an import. If the same one is there already, this at most brings it a passcode. False when the link changes
    /// nothing. Throws when the import can't be saved.
    Task<bool> Add(ShareDiscovery link);
    /// Continues an import that has stopped. The passcode may be empty.
    void Continue(const QString& id, const QString& passcode);
    /// Pauses the import under way if it can't continue any more, and carries on others that can. To be called when
    /// that may have changed.
    void Follow();
    /// Shows a notice that leads to the imports.
    void Tell(const QString& text, NotificationKind kind = {});

    /// The imports have changed, or whether they are carried on.
    Event<> Changed;
    /// One of the imports has changed: its status, its progress or what it tells the user.
    Event<const ImportTask&> Advanced;
    /// New files are in the drive.
    Event<> Saved;
    /// The user wants to see the imports.
    Event<> TasksWanted;

private:
    template <class Value>
    const Value& Setting(Value AppSettings::* setting) const;
    ShareImport ImportOf(const ShareDiscovery& link) const;

    Task<> Requeue(QString id, QString passcode);
    Task<> Work();
    const ImportTask* Next() const;
    /// Carries an import on. False when the program ends.
    Task<bool> Run(ImportTask task);
    std::shared_ptr<ImportRun> MakeRun(const ImportTask& task, const CurrentSession& session);
    bool Conclude(const ImportRun& run, const QString& session);
    void SwitchOff();
    Task<> Rest(QString id, std::chrono::milliseconds pause);
    void Take(const ImportTask& task);

    MainWindowState& m_state;
    const ImportDrive& m_drive;
    const Clock& m_clock;
    const QString m_folder; // of the records
    std::deque<ImportTask> m_tasks;
    std::map<QString, QString> m_passcodes; // of the imports with these ids, until the service has them
    std::set<QString> m_beingSaved;
    std::map<QString, std::shared_ptr<Patience>> m_tries; // of the imports with these ids, until they end
    /// Until when imports rest between two tries, while others have their turn; by the clock's uptime.
    std::map<QString, std::chrono::milliseconds> m_resting;
    std::optional<ImportTask> m_current;
    std::stop_source m_pause; // of the current one
    bool m_isLoaded = false;
    bool m_isWorking = false;
};

}
