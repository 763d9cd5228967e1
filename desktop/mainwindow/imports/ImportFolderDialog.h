#pragma once

#include "desktop/mainwindow/imports/ImportDrive.h"
#include "desktop/shell/UserSession.h"
#include "desktop/views/cloud/DriveFolders.h"
#include "ui/Window.h"

namespace Quillmere {

struct MainWindowState;
struct ShareContext;

/// Lets the user choose the folder of their drive into which shares are saved, and keeps that in the settings.
class ImportFolderDialog : public Window
{
public:
    /// With `switchesOn`, shares are saved by themselves from then on.
    ImportFolderDialog(MainWindowState& state, const ImportDrive& drive, bool switchesOn);

    /// The settings have changed.
    Event<> Chosen;

private:
    DriveFolders::Reader MakeReader() const;
    Element* MakeBody();
    void Render();
    void TellFailure(const std::exception_ptr& failure);
    Task<> Confirm();
    void Keep(AppSettings& settings) const;

    MainWindowState& m_state;
    const ImportDrive& m_drive;
    const bool m_switchesOn;
    const UserSession m_session;
    const QString m_user;                          // by id
    const std::shared_ptr<ShareContext> m_context; // read before the first folder
    DriveFolders m_folders;
    bool m_isConfirming = false;

    TextBlock* const m_status;
    Button* const m_confirm;
};

}
