#pragma once

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/shell/UpdateBootstrap.h"

namespace Quillmere {

/// Tells the launcher that this version works; else it would go back to the one before. Tells the user when it did.
class StartConfirmation : public QObject
{
public:
    StartConfirmation(MainWindowState& state, const Launch& launch) : m_state(state), m_launch(launch) {}

    /// Only the first call counts.
    void Confirm();

private:
    Task<> Write();

    MainWindowState& m_state;
    const Launch m_launch;
    bool m_isConfirmed = false;
};

}
