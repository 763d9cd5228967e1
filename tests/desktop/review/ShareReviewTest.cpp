/*
 * Runs the program inside the test process with switches for imports of share links, and judges it
 * by the JSON files that it writes. A test starts a driver, waits on a file until a state is
 * reached, and then presses keys or clicks at coordinates read from that file. The fixture points
 * TMPDIR at a folder of its own, in which the tests find the progress file and the settings. Its
 * destructor drops the driver first and then expects that no import folder is left.
 */
#include "base/Deployment.h"
#include "desktop/review/UiReviewProbe.h"
#include "tests/desktop/review/ReviewDriver.h"
#include "tests/ui/Hands.h"
#include "ui/ComboBox.h"

#include <QApplication>
#include <QClipboard>
#include <QDir>
#include <QFileInfo>
#include <QJsonArray>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

constexpr Qt::KeyboardModifiers CtrlShift = Qt::ControlModifier | Qt::ShiftModifier;

std::function<bool(const QJsonObject&)> Is(const char* key, const QJsonValue& value)
{
    return [=](const QJsonObject& state) { return state[key] == value; };
}

/// The main window on a fixture for the imports into one drive.
class ShareReview : public testing::Test
{
protected:
    // Qt takes its temporary path from TMPDIR on Unix, so this has to be set before a driver
    // starts. m_temporary is a member and exists by then.
    ShareReview() { qputenv("TMPDIR", m_temporary.path().toUtf8()); }
    ~ShareReview() override
    {
        // The folders go with the driver's window, so it must be gone before they are counted. In
        // a test with a driver of its own this pointer is null and the reset does nothing.
        m_driver.reset();
        EXPECT_EQ(Folders(), QStringList());
        qunsetenv("TMPDIR");
    }

    ReviewDriver& Start(const QStringList& switches)
    {
        m_driver = std::make_unique<ReviewDriver>(QStringList{"--ui-test"} + switches);
        return *m_driver;
    }
    QStringList Folders() const { return QDir(m_temporary.path()).entryList({"tarvane-share-ui-*"}); }
    // The path depends on a folder that exists only once the program runs, so ask for it after
    // Start. Without a folder, value(0) is empty and the path names a file that is not there.
    QString Progress() const { return m_temporary.filePath(Folders().value(0) + "/acceptance.json"); }
    QString Settings() const
    {
        // The program runs in this process, so its process id is the test's own.
        return m_temporary.filePath(QString("tarvane-settings/%1/settings.json").arg(QApplication::applicationPid()));
    }

private:
    const QTemporaryDir m_temporary;
    std::unique_ptr<ReviewDriver> m_driver;
};

TEST_F(ShareReview, FollowsALinkIntoTheDrive)
{
    ReviewDriver& driver = Start({"--ui-test-baidu-shares", "--ui-test-account"});
    driver.Await(Is("status", "completed"), Progress());
    EXPECT_EQ(driver.Keys("", Progress()).join(' '),
              "status:text message:text starts:number observations:number downloads:number jobs:number "
              "completed_files:number destination:text");
    // One reading serves all the checks below, so they speak of the same moment.
    const QJsonObject progress = driver.Read(Progress());
    EXPECT_EQ(progress["message"], "已完成：已转存到百度。");
    EXPECT_EQ(progress["starts"], 1);
    EXPECT_EQ(progress["observations"], 5);
    EXPECT_EQ(progress["downloads"], 0);
    EXPECT_EQ(progress["jobs"], 1);
    EXPECT_TRUE(progress["destination"].toString().contains("/" + Folders().value(0) + "/百度分享_"));
    driver.Await([](const QJsonObject& state) {
        return state["shareProcessingTasks"] == 1 && state["baiduShareUi"]["texts"].toArray().contains("已完成");
    });
    EXPECT_FALSE(driver.Read().contains("quarkShareUi"));
}

TEST_F(ShareReview, BringsAFileOntoTheDiskWhenTheUserWantsThat)
{
    ReviewDriver& driver = Start({"--ui-test-quark-shares"});
    driver.Await(Is("status", "completed"), Progress());
    driver.Press(Qt::Key_Escape); // closes the list of imports
    driver.Press(Qt::Key_F10, CtrlShift);
    driver.Await(Is("settingsOpen", true));
    EXPECT_GT(driver.Read()["shareRecognitionToggleX"].toDouble(), 0);
    const_cast<ComboBox*>(FindAll<ComboBox>(*FindElement(driver.Shown(), "settingsContent")).front())->Select(1);
    // The choice must have reached the settings file before the next import starts.
    driver.Await(Is("QuarkClipboardDownload", true), Settings());
    driver.Press(Qt::Key_F9, CtrlShift); // also while the settings are open
    // The first import has already left "completed" in the file. Only the second job tells that
    // the wait is for the new one.
    driver.Await([](const QJsonObject& progress) { return progress["status"] == "completed" && progress["jobs"] == 2; },
                 Progress());
    const QJsonObject progress = driver.Read(Progress());
    // Two jobs but one download: the first import ran before the setting was changed and brought
    // nothing onto the disk.
    EXPECT_EQ(progress["downloads"], 1);
    EXPECT_EQ(progress["completed_files"], 1);
    EXPECT_EQ(QFileInfo(progress["destination"].toString() + "/原创验证资料.txt").size(), 8192);
}

TEST_F(ShareReview, RecognisesLinksWithoutTakingThemIn)
{
    ReviewDriver driver({"--ui-readonly-review", "--ui-share-recognition-review"});
    driver.Await(Is("settingsOpen", true));
    QApplication::clipboard()->setText("https://" + Deployment::OfBuild().BaiduShareHost + "/s/1synthetic1234");
    // Only after the link has been noticed does a count of zero tasks mean anything.
    driver.Await(Is("shareDiscoveryCount", 1));
    EXPECT_EQ(driver.Read()["shareProcessingTasks"], 0);
}

TEST_F(ShareReview, CountsTheClicksOfWhoHasReadItsFile)
{
    ReviewDriver& driver = Start({"--ui-test-baidu-shares"});
    for (const char* text : {"暂停自动处理", "继续自动处理", "暂停自动处理"}) { // one button, within a second
        QJsonValue button;
        // Waiting for the next text shows that the click before has been taken in, since the same
        // button changes its text each time.
        driver.Await([&](const QJsonObject& state) {
            for (const QJsonValue& one : state["baiduShareUi"]["buttons"].toArray())
                button = one["text"] == text ? one : button;
            return button.isObject();
        });
        driver.ClickAt(button["x"].toDouble(), button["y"].toDouble());
    }
}

TEST_F(ShareReview, TurnsTheHistory)
{
    const QString file = "share-history";
    ReviewDriver& driver = Start({"--ui-test-baidu-shares", "--ui-test-share-history"});
    driver.Await(Is("total", 23), file);
    EXPECT_EQ(driver.Keys("", file).join(' '),
              "mode:text selected:text provider:text processId:number handle:number closed:boolean width:number "
              "height:number dpi:number pageNumber:number pageSize:number pageCount:number total:number "
              "renderedCount:number rowIds:array scroll:number runningCount:number previous:object next:object "
              "running:object");
    EXPECT_EQ(driver.Keys("/next", file).join(' '),
              "text:text enabled:boolean visible:boolean left:number top:number right:number bottom:number "
              "width:number height:number x:number y:number");
    for (int i = 0; i < 2; i++) {
        const QJsonValue next = driver.Read(file)["next"];
        driver.ClickAt(next["x"].toDouble(), next["y"].toDouble());
    }
    driver.Await(Is("pageNumber", 3), file);
    const QJsonObject last = driver.Read(file);
    EXPECT_EQ(last["pageCount"], 3);
    // 23 entries on three pages leave 3 for the last one, after two pages of 10, with the highest
    // id first.
    EXPECT_EQ(last["rowIds"].toArray(),
              QJsonArray({"b0000000000000000000000000000003", "b0000000000000000000000000000002",
                          "b0000000000000000000000000000001"}));
    EXPECT_FALSE(last["next"]["enabled"].toBool());
    driver.Press(Qt::Key_Escape);
    driver.Await(Is("closed", true), file);
}

}
}
