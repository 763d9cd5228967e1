#pragma once

#include "desktop/mainwindow/imports/ImportQueue.h"

namespace Quillmere {

class ImportFolderDialog;
class ImportTasksWindow;
class LinkRecognition;

/// How the user sets up the imports into one of their drives and sees what becomes of them.
class DriveImports : public QObject
{
public:
    DriveImports(MainWindowState& state, ImportQueue& queue, LinkRecognition& links);

    ImportQueue& Queue() const { return m_queue; }

    void ShowTasks();
    /// Switches the imports off or on. Where they aren't set up for this user, lets them choose a folder in their drive
    /// first.
    void Toggle();
    /// Lets the user choose the folder in their drive that shares are saved into. With `switchesOn`, their choice also
    /// switches the imports on.
    void ChooseFolder(bool switchesOn);
    /// Does what the settings say. To be called after the imports were switched on or off, or their folder in the drive
    /// was chosen.
    void Follow();

private:
    Task<> Switch(bool isOn);
    /// Asks for whatever is missing: the user, their drive, the folder. With `hasAsked`, it doesn't ask for the drive
    /// again.
    void SetUp(bool hasAsked);
    Task<> SetUpDrive(bool hasAsked);
    Task<> Connect();

    MainWindowState& m_state;
    ImportQueue& m_queue;
    LinkRecognition& m_links;
    QPointer<ImportTasksWindow> m_tasks;
    QPointer<ImportFolderDialog> m_folder;
    bool m_isSettingUp = false;
    bool m_returnsToTasks = false; // from where the user began to set it up
};

}
