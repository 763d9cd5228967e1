#include "base/Files.h"
#include "benches/UiTurns.h"
#include "core/pipelines/CloudTransferJournal.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/transfers/TransferController.h"
#include "tests/e2e/TlsSample.h"
#include "ui/Application.h"
#include "ui/Button.h"
#include "ui/ShownList.h"

#include <QApplication>
#include <QTemporaryDir>

using namespace Quillmere;

namespace {

constexpr int Runs = 3, FileCount = 100, LargeCount = 9'900;
const CurrentSession Session = [] { return "s"; };
using Client = std::shared_ptr<LibraryClient>;

/// A user before the program's window, as far as it uploads and transfers.
class User
{
public:
    explicit User(const Client& client)
        : m_state{.Frame = m_frame, .DataFolder = m_disk.path(), .AccountClient = client}, m_transfers(m_state)
    {
        m_state.Settings.DownloadDirectory = m_disk.path();
        m_state.User.SignIn("s", {.Id = "a"});
        m_transfers.Sent += [this](const CloudDrive&) { m_isSent = true; };
        m_frame.Show();
    }

    /// Returns the seconds from the last click until all is in the drive.
    double Upload(const QString& path)
    {
        m_transfers.Upload({path});
        Await("夸克网盘")->Press();
        return Send("开始上传");
    }
    double Transfer(const CloudFile& source)
    {
        m_transfers.Transfer(source);
        return Send("确认互传");
    }

    UiTurns Turns;

private:
    double Send(const QString& text)
    {
        Button* const button = Await(text);
        m_isSent = false;
        return Seconds([&] {
            button->Press();
            while (!m_isSent)
                Turns.Measure([] {});
        });
    }

    /// Waits for the button until it can be pressed.
    Button* Await(const QString& text)
    {
        Button* button = nullptr;
        while (!(button = Find(text)))
            Turns.Measure([] {});
        return button;
    }
    static Button* Find(const QString& text)
    {
        const QWidget* window = QApplication::activeWindow();
        for (const ShownElement& element : window ? ListShown(window) : std::vector<ShownElement>()) {
            auto* button = dynamic_cast<Button*>(element.Source);
            if (button && button->Text() == text && button->isEnabled())
                return button;
        }
        return nullptr;
    }

    const QTemporaryDir m_disk{QDir::currentPath() + "/desktop-transfer-bench-XXXXXX"};
    Window m_frame{{.Size = {1320, 800}}};
    MainWindowState m_state;
    TransferController m_transfers;
    bool m_isSent = false;
};

CloudFile FindInBaidu(const LibraryClient& client, const QString& name)
{
    for (const CloudFile& file : client.CloudFiles("s", "root", "", 0, {}).Items) {
        if (file.Name == name)
            return file;
    }
    throw Exception(ErrorKind::NotFound, name);
}

/// The folders for all runs. No two files are alike, as a drive takes what it knows without having it sent.
std::vector<Sample::SampleFile> Folders()
{
    std::vector<Sample::SampleFile> files;
    for (int run = 0; run < Runs; run++) {
        for (const char* name : {"window", "core"}) {
            for (int i = 0; i < FileCount; i++)
                files.push_back({QString("%1 %2/%3.bin").arg(name).arg(run).arg(i), 100'000});
        }
    }
    return files;
}

QString MakeFiles(const QString& folder)
{
    MakeFolder(folder);
    for (int i = 0; i < FileCount; i++)
        ReplaceFile(folder + QString("/%1.bin").arg(i), (folder + QString::number(i)).toUtf8().repeated(1500));
    return folder;
}

void UploadByCalls(const LibraryClient& client, const QString& folder)
{
    const QString name = QFileInfo(folder).fileName();
    const QString target = client.DriveOf("quark").MakeFolder("s", {.Name = name}, {});
    for (const QString& file : QDir(folder).entryList(QDir::Files))
        client.DriveOf("quark").Upload(Session, {.Path = folder + "/" + file, .ParentId = target}, {});
}

void TransferByCalls(const LibraryClient& client, const CloudTransferPlan& plan, const QString& folder)
{
    CloudTransferJournal journal{.Target = "root", .Plan = plan};
    client.TransferCloud(Session, journal, folder, {}, {});
}

// The best runs are those that the machine's other work has disturbed least.
void PrintBest(const char* name, const std::vector<double>& window, const std::vector<double>& core)
{
    std::printf("%s %.2f s\n", name, std::ranges::min(window));
    std::printf("%s_against_core %.2f times\n", name, std::ranges::min(window) / std::ranges::min(core));
}

void CompareWithCore()
{
    TlsSample sample({.Files = Folders()});
    const Client client = std::make_shared<LibraryClient>(CreateHttpClients(sample.Thread), sample.Settings);
    BindQuark(client->Requests(), "s");
    const QTemporaryDir disk(QDir::currentPath() + "/desktop-transfer-bench-XXXXXX");
    User user(client);
    std::vector<double> windowUploads, coreUploads, windowTransfers, coreTransfers;
    for (int run = 0; run < Runs; run++) {
        const QString number = QString::number(run);
        const QString ours = MakeFiles(disk.filePath("ours " + number));
        const QString theirs = MakeFiles(disk.filePath("theirs " + number));
        windowUploads.push_back(user.Upload(ours));
        coreUploads.push_back(Seconds([&] { UploadByCalls(*client, theirs); }));

        const CloudTransferPlan plan = client->PlanCloudTransfer(Session, FindInBaidu(*client, "core " + number), {});
        windowTransfers.push_back(user.Transfer(FindInBaidu(*client, "window " + number)));

        coreTransfers.push_back(Seconds([&] { TransferByCalls(*client, plan, disk.filePath("task")); }));
    }
    FinishTasks(); // they use the connection
    PrintBest("desktop_upload_100_files", windowUploads, coreUploads);
    PrintBest("desktop_transfer_100_files", windowTransfers, coreTransfers);
}

/// Shows a large transfer without a network between, so that the window hears of more at once than it ever will in use.
void FollowLargeTransfer()
{
    const auto service = std::make_shared<SampleService>(
        Deployment::OfBuild(),
        SampleOptions{.Drives = {.Files = Sample::ManyFiles("large", LargeCount)}, .Session = "s"});
    const Client client = std::make_shared<LibraryClient>(service->ConnectAll(), Deployment::OfBuild());
    BindQuark(client->Requests(), "s");
    User user(client);
    std::printf("desktop_transfer_9900_files %.2f s\n", user.Transfer(FindInBaidu(*client, "large")));
    user.Turns.PrintAs("desktop_transfer_9900_files");
}

}

/// Uploads and transfers between the drives over TLS on loopback, in the window and by the core alone, alternately. And
/// whether the window answers while a large transfer runs: no turn may take more than 16 ms.
int main(int count, char** arguments)
{
    QApplication application(count, arguments);
    PrepareUi(application);
    CompareWithCore();
    FollowLargeTransfer();
    FinishTasks();
}
