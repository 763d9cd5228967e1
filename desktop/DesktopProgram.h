#pragma once

#include "base/Deployment.h"
#include "core/service/ClientReporting.h"
#include "desktop/shell/UpdateBootstrap.h"
#include "platform/desktop/SessionEnd.h"
#include "sampleservice/Connections.h"
#include "ui/Event.h"

#include <QApplication>

namespace Quillmere {

class Window;

/// The desktop program's root object. It owns all that the windows share.
class DesktopProgram : public QApplication
{
public:
    /// `launch` comes without the installation's root.
    DesktopProgram(int& count, char** arguments, const Launch& launch);
    ~DesktopProgram() override;

    /// Returns when the main window has closed, or at once when the launcher takes over.
    int Run();

protected:
    bool notify(QObject* receiver, QEvent* event) override;

private:
    void MakeReporting();
    void KeepReports();
    int ShowWindow();
    void TellFailure(const std::exception_ptr& error);
    void End(int result);

    const QStringList m_arguments;
    const bool m_isTestRun;
    const bool m_sendsReports;
    const Launch m_launch;
    const Deployment m_deployment = Deployment::OfBuild();
    Connections m_connections{m_deployment};
    std::optional<ClientReporting> m_reporting;
    const SessionEnd m_session;
    Event<> m_failed;
    std::unique_ptr<Window> m_window;
};

}
