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
    /// Switches the imports off, or on, which needs a folder in the drive at first.
    void Toggle();
    /// Lets the user choose it, and switch the imports on with that.
    void ChooseFolder(bool switchesOn);
    /// The settings hold something new about the imports.
    void Follow();

private:
    Task<> Switch(bool isOn);
    /// Asks for whatever is missing: the user, their drive, the folder. `hasAsked`: for the drive.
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
