#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/transfers/TransferController.h"
#include "sampleservice/Connections.h"
#include "ui/Application.h"
#include "ui/Button.h"
#include "ui/ShownList.h"

#include <QApplication>
#include <QTimer>

using namespace Quillmere;

namespace {

CloudFile Find(const LibraryClient& client, const QString& session, const QString& provider, const QString& name)
{
    const auto read = ReaderOf(client.DriveOf(provider), [=] { return session; }, {"", ""}, {});
    for (const CloudFile& file : read("root", 1, "").Items) {
        if (file.Name == name)
            return file;
    }
    throw Exception(ErrorKind::NotFound, name);
}

/// Presses the first of these buttons that reacts, as a user does who wants to have it done.
void PressOneOf(const QWidget* window, const QStringList& texts)
{
    const std::vector<ShownElement> shown = window ? ListShown(window) : std::vector<ShownElement>();
    for (const QString& text : texts) {
        for (const ShownElement& element : shown) {
            auto* button = dynamic_cast<Button*>(element.Source);
            if (button && button->Text() == text && button->isEnabled())
                return button->Press();
        }
    }
}

}

/// Copies the folder "项目" into the user's other drive in the program's window, for tests that kill it, or gives that
/// up: transfer-window SESSION DRIVE FOLDER [give-up]. With "patient" in its place, the user never tries again.
int main(int count, char** arguments)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(count, arguments);
    PrepareUi(application);
    const QString session = arguments[1], provider = arguments[2], folder = arguments[3];
    const Deployment deployment = Deployment::OfBuild();
    Connections connections(deployment);
    const auto client = std::make_shared<LibraryClient>(connections.Connect(), deployment);
    Window frame({.Size = {1100, 700}});
    MainWindowState state{.Frame = frame, .DataFolder = folder, .AccountClient = client};
    state.Settings.DownloadDirectory = folder;
    TransferController transfers(state);
    transfers.Sent += [](const CloudDrive&) { QCoreApplication::exit(); };
    const QString wish = count > 4 ? arguments[4] : "";
    QStringList buttons{"继续未完成项目（先核验）", "确认互传", "进入Tarvane上传目录"};
    if (wish == "give-up")
        buttons = {"放弃未完成任务并清理缓存"};
    else if (wish.isEmpty())
        buttons += "重试未完成项目（先核验）";
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [&] {
        try {
            if (!state.User.IsSignedIn())
                state.User.SignIn(session, client->Me(session, {}));
            if (transfers.HasTransfer())
                transfers.ShowTransfer();
            else
                transfers.Transfer(Find(*client, session, provider, "项目"));
        } catch (const Exception&) { // offline; the next time it works
        }
        const QWidget* window = QApplication::activeWindow();
        PressOneOf(window, buttons);
        if (window && Describe(ListShown(window)).contains("已清理本地任务及缓存。"))
            QCoreApplication::exit();
    });
    user.start(50);
    frame.Show();
    QApplication::exec();
    FinishTasks();
    return 0;
}
