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
    /// Of the imports' records, by the drive's provider. Those of others lie in the program's data folder.
    std::map<QString, QString> Folders = {};
    /// By which imports wait for the drives.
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

    /// The user has chosen where shares are saved.
    bool IsConfigured() const;
    bool IsOn() const;
    /// Takes new links.
    bool IsReady() const { return m_isLoaded && IsOn(); }
    /// Also while their session has expired. Imports into another drive of theirs stay where they are.
    bool CanContinue(const ImportTask& task) const;
    /// The user's, the oldest first.
    std::vector<const ImportTask*> Mine() const;
    /// Everybody's.
    int Count() const { return int(m_tasks.size()); }

    /// False when that is no news: the same is imported already, or was. Throws when the import can't be kept.
    Task<bool> Add(ShareDiscovery link);
    /// One that has stopped. The passcode may be empty.
    void Continue(const QString& id, const QString& passcode);
    /// After the settings have changed: pauses the import under way, or goes on.
    void Follow();
    /// Shows a notice that leads to the imports.
    void Tell(const QString& text, NotificationKind kind = {});

    /// The imports, or whether they are carried on.
    Event<> Changed;
    /// One of them has got on.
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
    /// False when the program ends.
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
    /// Between two tries, while others have their turn: until when, by the clock's uptime.
    std::map<QString, std::chrono::milliseconds> m_resting;
    std::optional<ImportTask> m_current;
    std::stop_source m_pause; // of the current one
    bool m_isLoaded = false;
    bool m_isWorking = false;
};

}
