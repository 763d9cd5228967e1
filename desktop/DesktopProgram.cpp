#include "desktop/DesktopProgram.h"

#include "base/ErrorSink.h"
#include "base/Version.h"
#include "desktop/mainwindow/LibraryWindow.h"
#include "desktop/review/ReviewWindows.h"
#include "desktop/shell/ProgramServices.h"
#include "desktop/shell/UserMessages.h"
#include "platform/CoreFiles.h"
#include "platform/ProcessEnd.h"
#include "ui/Application.h"
#include "ui/Tasks.h"

#include <QDir>
#include <QMessageBox>

#include <cstdlib>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

LibraryWindow::Setup LibrarySetup(const ProgramServices& services)
{
    const bool isSmokeTest = services.Arguments.contains("--smoke-test");
    const bool usesHome = !isSmokeTest && !IsReviewWithoutHome(services.Arguments);
    return {.CreateClient =
                [&network = services.Network, deployment = services.Deployment] {
                    return std::make_shared<LibraryClient>(network.Connect(), deployment);
                },
            .DataFolder = usesHome ? services.Network.DataFolder() : QString(),
            .Session = services.Session,
            .SessionChanged = [&reporting = services.Reporting](const QString& token) { reporting.SetSession(token); },
            .Start = isSmokeTest ? Launch() : services.Start,
            .Updates = {services.Deployment, services.Network.Connect().FileServers},
            .HasTray = !isSmokeTest,
            .HasNews = !isSmokeTest,
            .IsSmokeTest = isSmokeTest};
}

std::unique_ptr<Window> CreateMainWindow(const ProgramServices& services)
{
    const LibraryWindow::Setup setup = LibrarySetup(services);
    std::unique_ptr<Window> window = CreateReviewWindow(services.Arguments, setup, SystemClock,
                                                        [&network = services.Network] { return network.Connect(); });
    if (!window)
        window = std::make_unique<LibraryWindow>(setup);
    if (auto* library = dynamic_cast<LibraryWindow*>(window.get()))
        services.Failed.Add(library, [library] { library->TellFailure(); });
    return window;
}

/// Adds the installation that the program lies in. What the launcher has said concerns only an installed program.
Launch Complete(Launch launch)
{
    launch.Root = UpdateBootstrap::InstallationRoot(QCoreApplication::applicationDirPath());
    return launch.Root.isEmpty() ? Launch() : launch;
}

void ReportAndAbort()
{
    if (const std::exception_ptr error = std::current_exception())
        ReportError(error, "unhandled");
    std::abort();
}

}

DesktopProgram::DesktopProgram(int& count, char** arguments, const Launch& launch)
    : QApplication(count, arguments),
      m_arguments(QApplication::arguments().sliced(1)),
      m_isTestRun(IsTestRun(m_arguments)),
      m_sendsReports(!m_isTestRun && !IsPreview()),
      m_launch(Complete(launch))
{
    // A window hidden in the tray is none that has closed.
    setQuitOnLastWindowClosed(false);
}

DesktopProgram::~DesktopProgram()
{
    SetErrorSink({});
}

int DesktopProgram::Run()
{
    std::set_terminate(ReportAndAbort);
    int result = EXIT_FAILURE;
    try {
        PrepareUi(*this);
        MakeReporting();
        if (UpdateBootstrap::RedirectToLauncher(m_arguments, m_launch))
            return 0;
        ForbidCoreFiles(); // not earlier: the launcher would pass it on to the programs that it starts
        result = ShowWindow();
    } catch (...) {
        TellFailure(std::current_exception());
    }
    End(result);
    return result;
}

/// Makes what reports failures. When reports are sent, it is the first to need the program's data folder.
void DesktopProgram::MakeReporting()
{
    try {
        m_reporting.emplace(RequestFrame(m_connections.ConnectToService(5s), m_deployment),
                            m_sendsReports ? m_connections.DataFolder() + "/Reporting" : QString(), ProgramVersion);
    } catch (const Exception& error) {
        throw Exception::ForUser(error.Kind(),
                                 "无法保存程序数据，请检查磁盘剩余空间和文件夹的访问权限。\n" + error.Message());
    }
    if (m_sendsReports)
        KeepReports();
}

void DesktopProgram::KeepReports()
{
    try {
        SetErrorSink([this](const std::exception_ptr& error, const char* module, bool isUnhandled) {
            m_reporting->Report(error, module, isUnhandled);
            if (m_connections.IsSample()) // whoever develops the program wants to know
                PrintError(error, module, isUnhandled);
            if (isUnhandled)
                PostToUiThread([this] { m_failed(); });
        });
        m_reporting->Configure(true, true);
    } catch (const Exception&) { // the program works without it
    }
}

int DesktopProgram::ShowWindow()
{
    m_window =
        CreateMainWindow({m_arguments, m_launch, m_deployment, m_connections, *m_reporting, m_session, m_failed});
    QDir::setCurrent(QDir::homePath()); // where file dialogs begin; paths in arguments have been read
    m_window->Closed += [] { exit(); };
    if (m_sendsReports)
        m_window->FrameRendered += [this] { m_reporting->Start(); }; // nobody waits for the window any more
    m_window->Show();
    const int result = exec();
    m_window->Close(); // at the end of the session, when it was hidden
    return result;
}

void DesktopProgram::TellFailure(const std::exception_ptr& error)
{
    if (m_reporting && m_sendsReports) {
        m_reporting->Report(error, "startup", true); // whatever it is
        m_reporting->Start();
    }
    const QString message = UserMessages::For(error, "startup");
    if (m_isTestRun)
        return;
    QMessageBox box(QMessageBox::Critical, "Tarvane", message);
    connect(&box, &QMessageBox::finished, [] { quit(); });
    box.show();
    exec();
}

void DesktopProgram::End(int result)
{
    for (QWidget* window : topLevelWidgets())
        window->hide();
    if (!FinishTasks())
        LeaveHangingThreads(result);
    m_window.reset();
}

/// Reports errors that come of an event: none must cross Qt's event loop.
bool DesktopProgram::notify(QObject* receiver, QEvent* event)
{
    try {
        return QApplication::notify(receiver, event);
    } catch (...) {
        ReportError(std::current_exception(), "dispatcher");
        return false;
    }
}

}
