#include "desktop/mainwindow/MainWindowState.h"

#include "ui/Window.h"

namespace Quillmere {

ViewContext MainWindowState::ForViews()
{
    return {.Frame = Frame,
            .DataFolder = DataFolder,
            .SearchText = SearchText,
            .Work = Work,
            .Shell = Shell,
            .Notices = Notices};
}

CloudContext MainWindowState::ForDrives()
{
    return {.View = ForViews(),
            .Client = Drives.Client,
            .User = Drives.User,
            .Writes = Writes,
            .Patience = Patience,
            .Status = DrivesOfOthers ? ConnectedText : "",
            .AsTiles = Preferences.CloudTiles};
}

void MainWindowState::TellConnected()
{
    Status = ConnectedText;
    OffersReconnect = false;
}

bool MainWindowState::RequireFirst()
{
    const bool isFirst = First.IsThis();
    if (!isFirst)
        Notify(NotTheFirst);
    return isFirst;
}

QString MainWindowState::ReadSettings()
{
    const AppSettings::Loaded loaded = AppSettings::Load(AppSettings::Filename(DataFolder));
    Settings = loaded.Settings;
    for (const auto folder : AppSettings::Folders)
        Spawn(&Frame, FollowLinks(folder));
    return loaded.Message;
}

/// Notes in `Settings` where a folder really lies. Each folder has its own task: a disk that hangs, or wakes up late,
/// holds up no other.
Task<> MainWindowState::FollowLinks(QString AppSettings::* folder)
{
    QString given, followed;
    do {
        given = Settings.*folder;
        followed = co_await OnWorker(&Frame, &AppSettings::WithLinksFollowed, given);
    } while (Settings.*folder != given); // it was changed meanwhile
    Settings.*folder = followed;
}

void MainWindowState::ChangeSettings(const std::function<void(AppSettings&)>& change)
{
    First.IsThis(); // if another program was the first until now, this reads what it has changed
    AppSettings changed = Settings;
    change(changed);
    changed.Save(AppSettings::Filename(DataFolder));
    Settings = changed;
}

}
