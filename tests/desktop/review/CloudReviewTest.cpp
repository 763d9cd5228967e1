/*
 * Takes the cloud view of the main window through its tasks: signing in, entering folders, loading
 * further parts, downloading, binding a Quark drive and starting a transfer. The driver reads the
 * view's state and the tests click at the coordinates in it, so no position of a button is fixed
 * here. Each step waits for the state it leads to before the next one begins. The last test starts
 * two runs in turn to see that the view mode is remembered.
 */
#include "desktop/views/cloud/CloudCommands.h"
#include "tests/desktop/review/ReviewDriver.h"
#include "tests/ui/Hands.h"
#include "ui/Prompts.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

QJsonObject Cloud(const QJsonObject& state)
{
    return state["cloud"].toObject();
}

/// The main window on its fixture for the cloud drives.
class CloudReviewTest : public testing::Test
{
protected:
    // The window has to show its first prompt before a test reads coordinates or clicks.
    CloudReviewTest() { Driver.Await(Is("title", "请先登录Tarvane并完成百度网盘授权。")); }

    // Holds only when the view is not loading. Without that, a value left from the previous folder
    // could end a wait too early. The key is kept as a pointer, so pass a literal.
    static std::function<bool(const QJsonObject&)> Is(const char* key, const QJsonValue& value)
    {
        return
            [=](const QJsonObject& state) { return Cloud(state)[key] == value && !Cloud(state)["loading"].toBool(); };
    }

    // The place is the first part of a pair of keys: "action" reads "actionX" and "actionY".
    void ClickOn(const QString& place)
    {
        const QJsonObject cloud = Cloud(Driver.Read());
        Driver.ClickAt(cloud[place + "X"].toDouble(), cloud[place + "Y"].toDouble());
    }
    void SignIn()
    {
        // The action button does what the page currently asks for. It signs in here and after an
        // expired authorization, and it starts the binding on the Quark page.
        ClickOn("action");
        Driver.Await(Is("count", 10));
    }
    /// Enters a folder, or downloads a file.
    void Open(int row)
    {
        const QJsonObject cloud = Cloud(Driver.Read());
        // Aims at the middle of the row: with row 3, three and a half row heights below the
        // header. Scrolling is not taken into account, so the row must be in view in an unscrolled
        // table.
        Driver.ClickAt(cloud["tableX"].toDouble() + 40, cloud["tableY"].toDouble() + cloud["headerHeight"].toDouble() +
                                                            cloud["rowHeight"].toDouble() * (row + 0.5));
        Driver.Press(Qt::Key_Return);
    }
    void Search(const char* text)
    {
        Driver.Press(Qt::Key_F, Qt::ControlModifier);
        // Selects the text of the last search, so that typing replaces it.
        Driver.Press(Qt::Key_A, Qt::ControlModifier);
        Type(text);
        Driver.Press(Qt::Key_Return);
    }

    ReviewDriver Driver{{"--ui-test", "--ui-test-cloud"}};
};

TEST_F(CloudReviewTest, TellsEveryKeyInItsOrder)
{
    // Compares only the end of the main state, which leaves other parts free to add keys before
    // it.
    EXPECT_TRUE(Driver.Keys("").join(' ').endsWith(
        "cloud:object cloudFixtureRequests:number cloudFixtureCompleted:number cloudFixtureBlocked:number "
        "cloudCredentialViolations:number cloudDownloadRequests:number cloudDownloadState:text connection:text"));
    EXPECT_EQ(Driver.Keys("/cloud").join(' '),
              "quarkAuthStatus:null quarkAuthQrVisible:boolean quarkAuthRefreshEnabled:boolean provider:text "
              "baiduProviderX:number baiduProviderY:number quarkProviderX:number quarkProviderY:number folder:text "
              "parent:null query:text active:boolean loading:boolean reauthorize:boolean loggedIn:boolean count:number "
              "history:number empty:boolean title:text status:text more:boolean moreText:text shortDates:boolean "
              "tableX:number tableY:number tableHeight:number rowHeight:number headerHeight:number scroll:number "
              "tableFocused:boolean nameCells:number nameStemLimit:number selected:null selectedIds:array "
              "viewMode:text toolbar:array tiles:array backX:number backY:number upX:number upY:number moreX:number "
              "moreY:number actionX:number actionY:number breadcrumbs:array breadcrumbButtons:array rows:array");
    EXPECT_EQ(Driver.Keys("/cloud/toolbar/0").join(' '),
              "id:text icon:text tooltip:text enabled:boolean x:number y:number width:number height:number");

    // Rows and tiles have no first entry to compare until a folder is shown.
    SignIn();
    EXPECT_EQ(Driver.Read()["connection"], "● 本地 UI 验收 · 未连接服务器");
    // The fifth button of the toolbar switches to tiles. AreCarriedFromRunToRun uses the same
    // index, so a change of the toolbar's order touches both.
    const QJsonObject tile = Cloud(Driver.Read())["toolbar"].toArray()[4].toObject();
    Driver.ClickAt(tile["x"].toDouble(), tile["y"].toDouble());
    Driver.Await(Is("viewMode", "tile"));
    EXPECT_EQ(Driver.Keys("/cloud/tiles/0").join(' '),
              "id:text name:text selected:boolean x:number y:number width:number height:number");
    EXPECT_EQ(Driver.Keys("/cloud/rows/0").join(' '),
              "index:number id:text name:text directory:boolean icon:text suffix:text size:number");
    EXPECT_EQ(Driver.Keys("/cloud/breadcrumbs/0").join(' '), "id:text name:text");
    EXPECT_EQ(Driver.Keys("/cloud/breadcrumbButtons/0").join(' '), "enabled:boolean name:text x:number y:number");
}

TEST_F(CloudReviewTest, APartThatFailsComesTheSecondTime)
{
    SignIn();
    Open(3);
    Driver.Await(Is("count", 100));
    ClickOn("more");
    // The failed part changes the button's text and keeps the 100 rows. Clicking again fetches the
    // same part, giving 200, and the last one brings 40 more.
    Driver.Await(Is("moreText", "重试"));
    ClickOn("more");
    Driver.Await(Is("count", 200));
    ClickOn("more");
    Driver.Await(Is("count", 240));
    const QJsonObject state = Driver.Read(), cloud = Cloud(state);
    EXPECT_EQ(cloud["rows"].toArray()[239].toObject()["name"], "压力资料_240_原创工程长名称.pdf");
    EXPECT_FALSE(cloud["more"].toBool());
    // Loading more parts is no navigation: only entering the folder counts in the history.
    EXPECT_EQ(cloud["history"].toInt(), 1);
    // The steps above ask for five lists: the root, the folder's first part, the one that failed,
    // its retry, and the last.
    EXPECT_EQ(state["cloudFixtureCompleted"].toInt(), 5);
    EXPECT_EQ(state["cloudFixtureBlocked"].toInt(), 0);
}

TEST_F(CloudReviewTest, AnExpiredAuthorisationLeadsToANewSession)
{
    SignIn();
    for (int i = 0; i < 2; i++) { // it happens in each session
        Search("授权失效");
        Driver.Await(Is("reauthorize", true));
        EXPECT_EQ(Cloud(Driver.Read())["title"], "请重新登录");
        // Signing in waits for the ten entries of the root, so it also shows that the view has
        // left the search.
        SignIn();
        EXPECT_EQ(Cloud(Driver.Read())["query"], "");
    }
}

TEST_F(CloudReviewTest, DownloadsWithTheDrivesSession)
{
    SignIn();
    Open(6);
    // The download runs on after Return. The phase, path and counters below are then taken from a
    // single state, so they belong together.
    Driver.Await([](const QJsonObject& state) { return state["cloudDownloadState"] == "completed"; });
    const QJsonObject state = Driver.Read(), download = state["download"].toObject();
    EXPECT_EQ(download["phase"], "Completed");
    EXPECT_EQ(QFileInfo(download["completedPath"].toString()).size(), 1024);
    EXPECT_TRUE(download["completedPath"].toString().endsWith("/original-cloud-download/05_工程数量统计.xlsx"));
    EXPECT_EQ(state["cloudDownloadRequests"].toInt(), 1);
    EXPECT_EQ(state["cloudCredentialViolations"].toInt(), 0);
}

TEST_F(CloudReviewTest, ShowsTheCodeThatBindsAQuarkDrive)
{
    SignIn();
    ClickOn("quarkProvider");
    // The action button has another meaning on this page, so it may be clicked only after the
    // title has changed.
    Driver.Await(Is("title", "绑定或重新授权夸克"));
    ClickOn("action");
    Driver.Await(Is("quarkAuthStatus", "等待扫码并确认授权"));
    EXPECT_TRUE(Cloud(Driver.Read())["quarkAuthQrVisible"].toBool());
    EXPECT_TRUE(Cloud(Driver.Read())["quarkAuthRefreshEnabled"].toBool());
}

TEST_F(CloudReviewTest, TellsOfATransferIntoTheOtherDrive)
{
    // Keys that stand at the front whether the transfer window is open or not. Closed, it tells
    // neither queue nor positions.
    const QString always = "open:boolean pendingRequests:number automaticChecks:number ftpLayout:boolean ";
    EXPECT_EQ(Driver.Keys("/localUpload").join(' '), always + "status:null location:null buttons:array");
    SignIn();
    const QJsonObject cloud = Cloud(Driver.Read());
    Driver.ClickAt(cloud["tableX"].toDouble() + 40, cloud["tableY"].toDouble() + 48);
    // Answers the context menu in place of the user. It must be there before the key that opens
    // the menu, or the menu would wait for a choice.
    PresetAnswers menu;
    menu.Menus = {int(CloudCommand::Transfer)};
    Driver.Press(Qt::Key_F10, Qt::ShiftModifier);
    // The queue is part of the state only while the transfer window is open, so this waits for the
    // window as well as for its eight entries.
    Driver.Await([](const QJsonObject& state) { return state["localUpload"]["queueCount"] == 8; });
    EXPECT_EQ(Driver.Read()["cloudContextMenuRequests"].toInt(), 1);
    EXPECT_EQ(Driver.Keys("/localUpload").join(' '),
              always + "sourceCount:number targetCount:number queueCount:number completedItems:number "
                       "completionText:text sourceX:number sourceY:number sourceWidth:number sourceHeight:number "
                       "targetX:number targetY:number targetWidth:number targetHeight:number queueX:number "
                       "queueY:number queueWidth:number queueHeight:number status:text location:text buttons:array");
    EXPECT_EQ(Driver.Keys("/localUpload/buttons/0").join(' '), "name:text enabled:boolean x:number y:number");
}

TEST(CloudReviewPreferences, AreCarriedFromRunToRun)
{
    const QTemporaryDir folder;
    // Both runs must find the same file, so the variable stays set until the second has been
    // built. The folder is new, hence the first run begins with the list.
    qputenv("TARVANE_CLOUD_VIEW_TEST_PREFERENCES", folder.filePath("window.json").toUtf8());
    // Unlike Is, this ignores loading. Nobody signs in here, and the view mode can be changed
    // without that.
    const auto mode = [](const char* wanted) {
        return [=](const QJsonObject& state) { return Cloud(state)["viewMode"] == wanted; };
    };
    {
        ReviewDriver first({"--ui-test", "--ui-test-cloud"});
        first.Await(mode("list"));
        const QJsonObject tile = Cloud(first.Read())["toolbar"].toArray()[4].toObject();
        first.ClickAt(tile["x"].toDouble(), tile["y"].toDouble());
        first.Await(mode("tile"));
        first.Shown().Close();
    }
    ReviewDriver second({"--ui-test", "--ui-test-cloud"});
    qunsetenv("TARVANE_CLOUD_VIEW_TEST_PREFERENCES");
    second.Await(mode("tile"));
}

}
}
