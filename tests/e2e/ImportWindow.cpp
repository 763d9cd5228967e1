/*
 * Runs the import controller with an offscreen window until the import of one link ends or needs
 * its user. Settings come from the given folder, the account is signed in, and each advance of a
 * task may end the event loop with the exit code.
 */
#include "core/drives/ShareImportRecords.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/imports/ImportController.h"
#include "sampleservice/Connections.h"
#include "ui/Application.h"
#include "ui/Window.h"

#include <QApplication>
#include <QTimer>

using namespace Quillmere;

/// Imports what a share link holds, for tests that kill this and cut its connections: import-window SESSION DRIVE
/// FOLDER LINK. Fails when the import asks for its user.
int main(int count, char** arguments)
{
    // Must be set before QApplication is made, which chooses its platform then.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(count, arguments);
    PrepareUi(application);
    const QString session = arguments[1], provider = arguments[2], folder = arguments[3], link = arguments[4];
    const Deployment deployment = Deployment::OfBuild();
    Connections connections(deployment);
    Window frame({.Size = {1100, 700}});
    MainWindowState state{.Frame = frame,
                          .DataFolder = folder,
                          .AccountClient = std::make_shared<LibraryClient>(connections.Connect(), deployment),
                          .Settings = AppSettings::Load(AppSettings::Filename(folder)).Settings};
    ImportController imports(state);
    const ImportDrive& drive = imports.Queue(provider).Drive();
    // A folder whose settings already hold a binding is used as it is, so a later run can go on
    // with it.
    if ((state.Settings.*drive.Binding).isEmpty())
        state.ChangeSettings([&](AppSettings& settings) {
            settings.*drive.IsOn = settings.*drive.Downloads = true;
            settings.*drive.Owner = "user";
            settings.*drive.Binding = state.AccountClient->ImportsInto(provider).Context(session, {}).BindingId;
            settings.*drive.Local = folder;
        });
    imports.Queue(provider).Advanced += [](const ImportTask& task) {
        if (task.NeedsUser())
            qWarning().noquote() << task.Message;
        // Exits with 1 when the user is needed and 0 when the task is no longer open.
        if (task.NeedsUser() || !task.IsOpen())
            QCoreApplication::exit(task.NeedsUser());
    };
    // Follows the block above, which may have just set the owner.
    state.User.SignIn(session, {.Id = state.Settings.*drive.Owner});
    imports.Start();
    imports.Import(link);
    const int code = QApplication::exec();
    FinishTasks();
    return code;
}
