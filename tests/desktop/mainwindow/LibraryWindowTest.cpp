#include "desktop/mainwindow/LibraryWindow.h"

#include "base/Digest.h"
#include "base/Files.h"
#include "platform/desktop/SessionEnd.h"
#include "sampleservice/SampleService.h"
#include "tests/ui/Hands.h"

#include <QApplication>
#include <QDir>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

using namespace std::chrono_literals;

/// A user before the program, which can be started again and again.
class LibraryWindowTest : public testing::Test
{
protected:
    LibraryWindowTest()
    {
        AppSettings settings;
        settings.DownloadDirectory = Folder.filePath("下载");
        settings.Save(AppSettings::Filename(Folder.path()));
        Start();
    }

    void Start()
    {
        Program.reset();
        Program = std::make_unique<LibraryWindow>(LibraryWindow::Setup{
            .CreateClient =
                [this] { return std::make_shared<LibraryClient>(Service->ConnectAll(), Deployment::OfBuild()); },
            .DataFolder = Folder.path(),
            .Session = Session});
        KeyPress early{Qt::Key_F5, {}};
        Program->Loaded += [&] { Program->PreviewKeyDown(early); };
        Program->Show();
        Program->resize(1320, 800); // the screen of the tests is smaller
        Await("共 300 条资料");
    }

    /// Waits until the text stands in the window that the user has before them.
    void Await(const QString& text)
    {
        const auto shown = [] {
            const QWidget* window = QApplication::activeWindow();
            return window ? Describe(ListShown(window)) : QString();
        };
        ASSERT_TRUE(QTest::qWaitFor([&] { return shown().contains(text); })) << qPrintable(text + "\n" + shown());
        Settle();
    }
    void ClickOn(const QString& text) { Click(*QApplication::activeWindow(), text); }

    QStringList Files() const { return QDir(Folder.filePath("下载")).entryList(QDir::Files); }
    const DocumentDetail& Document(const QString& title) const
    {
        return *std::ranges::find(Service->Catalogue().Documents(), title, &DocumentDetail::Title);
    }
    void ExpectSaved(const QString& file, const DocumentDetail& document) const
    {
        EXPECT_EQ(Digest::Of(Digest::Sha256, ReadFile(Folder.filePath("下载/" + file))).toHex(),
                  document.Versions[0].Sha256.toLatin1());
    }

    const QTemporaryDir Folder;
    const SessionEnd Session;
    const std::shared_ptr<SampleService> Service = std::make_shared<SampleService>(Deployment::OfBuild());
    std::unique_ptr<LibraryWindow> Program;
};

TEST_F(LibraryWindowTest, LeadsFromTheSearchToTheDocument)
{
    // With the mouse. The first document found costs a coupon, which the user doesn't want to spend at first.
    Type("混凝土");
    ClickOn("搜索");
    Await("搜索结果");
    ClickOn("下载资料");
    Await("登录Tarvane");
    Type("lin@example.com");
    Press(Qt::Key_Tab);
    Type("secret123");
    ClickOn("登录");
    Await("本次用券");
    ClickOn("取消");
    Await("lin");
    const auto isPreparing = [this] { return Describe(ListShown(Program.get())).contains("正在准备"); };
    ASSERT_TRUE(QTest::qWaitFor([&] { return !isPreparing(); }));
    EXPECT_EQ(Files(), QStringList());
    ClickOn("下载资料");
    Await("本次用券");
    ClickOn("确认用券");
    Await("下载完成");
    ASSERT_EQ(Files().size(), 1);
    ExpectSaved(Files()[0], Document("钢管混凝土拱桥技术规范"));

    // With the keyboard. It comes to a halt, and the user goes on with it another day.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "/file/", .Duration = 1h, .After = 1'000});
    Press(Qt::Key_F, Qt::ControlModifier);
    Type("清水混凝土饰面试验");
    Press(Qt::Key_Return);
    Await("共 1 条资料");
    Press(Qt::Key_Down);
    Press(Qt::Key_Tab);
    Press(Qt::Key_Tab);
    Press(Qt::Key_Return);
    Await("正在下载");
    Program->Close();
    Await("下载任务仍在运行，请等待完成，或暂停任务后再退出。");
    EXPECT_FALSE(Program->IsClosed());
    Press(Qt::Key_Tab);
    Press(Qt::Key_Return);
    Await("已暂停");
    Press(Qt::Key_Escape);
    Program->Close();
    EXPECT_TRUE(Program->IsClosed());

    Start();
    Await("已暂停");
    Await("lin");
    ClickOn("下载任务");
    ClickOn("继续下载");
    Await("下载完成");
    ASSERT_EQ(Files().size(), 2);
    ExpectSaved(Files()[1], Document("清水混凝土饰面试验方法"));
}

TEST_F(LibraryWindowTest, RemembersHowItWasLeft)
{
    const QString file = WindowPreferences::Filename(Folder.path());
    Program->Close();
    WindowPreferences left = WindowPreferences::Load(file);
    EXPECT_EQ(left.Width, 1320);
    EXPECT_FALSE(left.CollapsedNavigation);

    Start();
    ClickOn("收起导航");
    Program->showMaximized();
    Settle();
    Program->Close();
    left.CollapsedNavigation = true;
    EXPECT_EQ(WindowPreferences::Load(file), left) << "only size and place are those of the normal window";
}

}
}
