/*
 * Checks the main window in its review runs, mostly through the JSON file in which it tells its
 * state, and the read-only catalogue that stands behind one of these runs. A test starts a
 * ReviewDriver with the switches of a run, waits until the file shows that data has arrived, and
 * then clicks at positions taken from the file. Anything the window needs from outside, such as
 * the notice service, an environment variable or a folder, is set up before the driver. The last
 * two tests look at shown elements and at files on disk instead.
 */
#include "base/Errors.h"
#include "base/Files.h"
#include "core/LibraryClient.h"
#include "core/local/LocalLibraryStore.h"
#include "desktop/mainwindow/LibraryWindow.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/library/ReadOnlyCatalogue.h"
#include "sampleservice/SampleService.h"
#include "tests/base/Failure.h"
#include "tests/desktop/review/ReviewDriver.h"
#include "tests/platform/desktop/FakeNoticeService.h"
#include "tests/ui/Hands.h"

#include <QCoreApplication>
#include <QDir>
#include <QJsonArray>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

/// An entry of the navigation or another list of the file.
void Open(ReviewDriver& driver, const QString& title, const char* list = "navigation")
{
    // The entries are read from the file at the moment of the call, so the click follows the
    // present layout. A missing title is recorded as a failure without any click, and the test
    // goes on.
    for (const QJsonValue& entry : driver.Read()[list].toArray()) {
        if (entry["title"] == title)
            return driver.ClickAt(entry["x"].toDouble(), entry["y"].toDouble());
    }
    ADD_FAILURE() << "no " << qPrintable(title);
}

// A condition for Await that compares one key at the top level. A key that is not there reads as
// undefined and so does not equal an expected text, number or boolean.
auto Is(const char* key, const QJsonValue& value)
{
    return [=](const QJsonObject& state) { return state[key] == value; };
}

/// All keys of the main window's file. What stands in brackets is there only under the condition named first.
constexpr char AllKeys[] =
    "processId:number handle:number selected:null row:number page:number total:number loadedCount:number "
    "hasMore:boolean loadingMore:boolean moreFailed:boolean width:number height:number dpi:number "
    "userSharesOpen:boolean workspaceSearchVisible:boolean standardUpdatesOpen:boolean catalogTabs:array "
    "[shares userSharesUi:object] [news standardUpdatesUi:object] scroll:number searchFocused:boolean "
    "submissionEntryX:number submissionEntryY:number collapseX:number collapseY:number taskEntryX:number "
    "taskEntryY:number tableFocused:boolean tasks:boolean searchX:number searchY:number retryConnection:boolean "
    "query:text composing:boolean lastKey:text lastSearch:text clearSearchX:number clearSearchVisible:boolean "
    "resetFiltersVisible:boolean trayAvailable:boolean "
    "[tray trayIconHandle:number trayIconWidth:number trayIconHeight:number] "
    "resetFiltersX:number resetFiltersY:number publicKeyword:text localKeyword:text cloudKeyword:text activeNav:text "
    "selectedNavigationCount:number accountVisible:boolean searchPlaceholder:text collapsed:boolean "
    "sidebarLeft:number sidebarRight:number sidebarWidth:number workspaceLeft:number workspaceWidth:number "
    "sidebarAccountBottom:number navigation:array cloudContextMenuRequests:number settingsOpen:boolean "
    "shareRecognitionEnabled:boolean shareDiscoveryCount:number shareRecognitionToggleX:number "
    "shareRecognitionToggleY:number shareProcessingTasks:number "
    "[settings settingsContent:object settingsTabs:array] [local localUi:object] "
    "[submissions submissionUi:object] settingsFoldersAvailable:boolean "
    "settingsFolderCount:number localMode:boolean cloudMode:boolean tableX:number tableY:number tableHeight:number "
    "tableWidth:number tableHeaderHeight:number topbarHeight:number connectionRequestsStarted:number "
    "readOnlyReview:boolean catalogGetRequests:number rejectedRequests:number failedResponses:number "
    "downloadEnabled:boolean [workspace rowDownloadTooltip:text updatedFilter:object] favoriteEnabled:boolean "
    "[real catalogRows:array] [workspace phase3c:object] account:object download:object localUpload:object "
    "[additions catalogAdditionsNoticeVisible:boolean catalogAdditionsNoticeSubmitted:boolean "
    "catalogAdditionsMessage:text catalogAdditionsSnapshot:boolean catalogAdditionsNoticeQueryCount:number "
    "catalogAdditionsNoticeTotal:number catalogAdditionsCursor:text catalogAdditionsDay:text "
    "catalogAdditionsPinned:boolean catalogAdditionsRow:null] local:object cloud:object connection:text";

// Turns the list above into the keys expected under the given conditions, in the form that
// ReviewDriver::Keys joins them.
QString KeysUnder(const QStringList& conditions)
{
    QStringList keys;
    bool isThere = true;
    for (QString key : QString(AllKeys).split(' ')) {
        // Must be asked before the bracket is removed below.
        const bool isEnd = key.endsWith(']');
        // With "[news standardUpdatesUi:object]", the first word sets whether the group counts and
        // is itself never a key. Without "news" among the conditions, the next word is skipped.
        if (key.startsWith('['))
            isThere = conditions.contains(key.sliced(1));
        else if (isThere)
            keys += key.remove(']');
        // A closing bracket ends the group, so the keys after it count again whether the group was
        // taken or not.
        isThere = isThere || isEnd;
    }
    return keys.join(' ');
}

// One run of the window: the switches it starts with, the groups of keys expected then, and the
// place to open first, looked up by its title in the named list.
struct KeyCase
{
    const char* Name;
    QStringList Switches;
    QStringList Conditions;
    const char* Place = "";
    const char* List = "navigation";
};

// Lets gtest name the case in its messages instead of printing the bytes of the struct.
void PrintTo(const KeyCase& one, std::ostream* stream)
{
    *stream << one.Name;
}

class LibraryKeys : public testing::TestWithParam<KeyCase>
{};

TEST_P(LibraryKeys, AreAllThereInTheirOrder)
{
    // Declared before the driver, so that it is there when the window starts and is destroyed
    // after it.
    FakeNoticeService desktop;
    const KeyCase& one = GetParam();
    ReviewDriver driver(one.Switches);
    driver.Await([](const QJsonObject& state) { return state["loadedCount"].toInt() > 0; });
    // The notice is submitted some time after the start, and its keys are compared below, so that
    // has to be over first.
    if (one.Conditions.contains("additions"))
        driver.Await(Is("catalogAdditionsNoticeSubmitted", true));
    if (*one.Place)
        Open(driver, one.Place, one.List);
    // The condition ignores the state it is given and reads the keys anew, because opening a place
    // changes the file with some delay.
    driver.Await([&](const QJsonObject&) { return driver.Keys("").join(' ') == KeysUnder(one.Conditions); });
    // A timeout in Await does not end the test, so this comparison still runs and shows both lists
    // of keys side by side.
    EXPECT_EQ(driver.Keys("").join(' '), KeysUnder(one.Conditions));
}

// The names become parts of the test names, so they must be unique and consist of letters and
// digits.
INSTANTIATE_TEST_SUITE_P(
    All, LibraryKeys,
    testing::Values(KeyCase{"Library", {"--ui-test"}, {}}, KeyCase{"Shares", {"--ui-test"}, {"shares"}, "用户分享"},
                    KeyCase{"News", {"--ui-test"}, {"news"}, "标准资讯", "catalogTabs"},
                    KeyCase{"Settings", {"--ui-test"}, {"settings"}, "设置"},
                    KeyCase{"Local", {"--ui-test"}, {"local"}, "本地文件"},
                    KeyCase{"Workspace", {"--ui-test", "--ui-test-workspace"}, {"workspace"}},
                    KeyCase{"Submissions",
                            {"--ui-test", "--ui-test-workspace", "--ui-test-account", "--ui-test-badge=user"},
                            {"workspace", "submissions"},
                            "我的投稿"},
                    KeyCase{"Real", {"--ui-readonly-review"}, {"real"}},
                    KeyCase{"Additions", {"--ui-test-catalog-additions"}, {"additions", "tray"}}),
    [](const auto& info) { return std::string(info.param.Name); });

TEST(LibraryReview, TellsWhatADriverDoes)
{
    ReviewDriver driver({"--ui-test"});
    driver.Shown().resize(1320, 800); // the screen of the tests is smaller
    driver.Await(Is("loadedCount", 30));
    driver.Await(Is("collapsed", false));
    EXPECT_EQ(driver.Keys("/navigation/0").join(' '),
              "title:text x:number y:number iconWidth:number iconHeight:number left:number right:number width:number "
              "height:number labelLeft:number labelRight:number labelWidth:number labelVisible:boolean tooltip:null");

    // These positions serve for the table, the search box and the collapse button below, so the
    // window must have its final size before they are read.
    const QJsonObject start = driver.Read();
    // Lands 94 below the top of the table, in its second row. Rows count from 0 but the ids from
    // 1, so row 1 has the id that begins with 00000002.
    driver.ClickAt(start["tableX"].toDouble() + 20, start["tableY"].toDouble() + 32 + 52 + 10);
    driver.Await(Is("row", 1));
    EXPECT_EQ(driver.Read()["selected"], "00000002-0000-0000-0000-000000000000");
    // Reaching the end of the table loads the next page: 30 more rows make 60, and the page
    // becomes 2.
    driver.Press(Qt::Key_End);
    driver.Await(Is("loadedCount", 60));
    EXPECT_EQ(driver.Read()["page"], 2);

    driver.ClickAt(start["searchX"].toDouble(), start["searchY"].toDouble());
    // The sample catalogue answers this text with a network error, which is what brings up the
    // offer to connect again.
    Type("UIOFFLINE");
    driver.Press(Qt::Key_Return);
    driver.Await(Is("retryConnection", true));
    const QJsonObject failed = driver.Read();
    EXPECT_EQ(failed["lastSearch"], failed["query"]);
    EXPECT_EQ(failed["lastKey"], QString::number(Qt::Key_Return) + ":True:False");
    EXPECT_EQ(failed["clearSearchVisible"], true);

    driver.ClickAt(start["collapseX"].toDouble(), start["collapseY"].toDouble());
    driver.Press(Qt::Key_F2);
    // This value is the reference for the end of the test, where another key must leave it
    // unchanged.
    driver.Await(Is("lastKey", "17:False:False"));
    Open(driver, "设置");
    driver.Await(Is("settingsOpen", true));
    EXPECT_EQ(driver.Keys("/settingsTabs/0").join(' '), "title:text selected:boolean x:number y:number");
    Open(driver, "下载位置", "settingsTabs");
    // The opened tab is the third in the list, hence index 2.
    driver.Await([](const QJsonObject& state) { return state["settingsTabs"][2]["selected"].toBool(); });
    driver.Press(Qt::Key_F3);
    EXPECT_EQ(driver.Read()["lastKey"], "17:False:False") << "the settings got it";
}

TEST(LibraryReview, ReadsNothingButTheRealCatalogue)
{
    ReviewDriver driver({"--ui-readonly-review"});
    driver.Await(Is("loadedCount", 30));
    EXPECT_EQ(driver.Shown().windowTitle(), "Tarvane · HTTPS 只读检查");
    // Starting takes three requests. The count is the base for the next step, where F5 must add
    // exactly one.
    EXPECT_EQ(driver.Read()["catalogGetRequests"], 3);
    driver.Press(Qt::Key_F5);
    driver.Await(Is("catalogGetRequests", 4)); // the search alone
    // Neither entry may be entered in this run: the checks below find the first place still
    // active. No request is rejected either, so the window itself holds these clicks back before
    // anything is sent.
    Open(driver, "我的收藏");
    Open(driver, "本地文件");
    driver.Press(Qt::Key_F12);
    const QJsonObject state = driver.Read();
    EXPECT_EQ(state["activeNav"], "全部资料");
    EXPECT_EQ(state["localMode"], false);
    EXPECT_EQ(state["rejectedRequests"], 0);
    EXPECT_EQ(state["failedResponses"], 0);
    EXPECT_EQ(state["connection"], "HTTPS · 生产目录只读检查（未登录）");
}

// Wraps a sample service and counts how calls fare: a read goes through, while a call that needs a
// session, or one for the additions, ends with an argument error.
TEST(ReadOnlyCatalogue, LetsOnlyAnonymousReadingThrough)
{
    const auto service = std::make_shared<SampleService>(Deployment::OfBuild());
    // The copied pointer keeps the service alive as long as the catalogue can still connect.
    const ReadOnlyCatalogue catalogue([=] { return service->ConnectAll(); });
    const std::shared_ptr<LibraryClient> client = catalogue.Connect();
    const QUuid document = service->Catalogue().Documents()[0].Id;
    EXPECT_EQ(client->Detail(document, {}).Id, document);
    EXPECT_EQ(Failure([&] { client->Detail(QUuid::createUuid(), {}); }), ErrorKind::Service);
    // The unknown id counts twice, as passed and as failed: it was an allowed request that the
    // service could not fulfil.
    EXPECT_EQ(catalogue.Requests().Passed, 2);
    EXPECT_EQ(catalogue.Requests().Failed, 1);
    EXPECT_EQ(Failure([&] { client->Favorite("session", document, {}); }), ErrorKind::Argument);
    EXPECT_EQ(Failure([&] { client->CatalogAdditions("", "", 1, 1, {}); }), ErrorKind::Argument);
    EXPECT_EQ(Failure([&] { client->LogOut("session", {}); }), ErrorKind::Argument);
    EXPECT_EQ(catalogue.Requests().Refused, 3);
    // Still 2 after three refusals, so a refused call does not count as passed.
    EXPECT_EQ(catalogue.Requests().Passed, 2);
}

TEST(LocalFilesReview, TellsOfFoldersAndFiles)
{
    // Stands before the driver, so the folder is deleted after the window that shows it is gone.
    const QTemporaryDir folder;
    MakeFolder(folder.filePath("标准"));
    ReplaceFile(folder.filePath("标准/混凝土.pdf"), "1");
    ReviewDriver driver({"--ui-test"});
    driver.Await(Is("settingsFoldersAvailable", true));
    // The window runs inside the test's own process, so the process id in the path of its record
    // is the one of the test.
    const QString record = QDir::tempPath() + "/tarvane-ui-v3/" + QString::number(QCoreApplication::applicationPid());
    // Adds the folder to the record directly, without the window's dialogs, and before the place
    // that lists the folders is opened.
    LocalLibraryStore(record).AddRoot(folder.path());
    Open(driver, "本地文件");
    driver.Await(Is("settingsFolderCount", 1));
    // Reads the file anew on each call, so two calls may tell of different moments.
    const auto local = [&] { return driver.Read()["local"].toObject(); };
    driver.Await([](const QJsonObject& state) { return !state["local"]["roots"].toArray().isEmpty(); });
    const QJsonValue root = local()["roots"][0];
    driver.ClickAt(root["x"].toDouble(), root["y"].toDouble());
    // Both values are asked of the same state; asked one after the other, they could come from
    // before and after the loading.
    driver.Await([](const QJsonObject& state) { return state["local"]["scope"] == 3 && state["local"]["count"] == 1; });
    EXPECT_EQ(driver.Keys("/local").join(' '),
              "menuX:number menuY:number folder:text query:text scope:number count:number busy:boolean message:text "
              "selectedCount:number tableX:number tableY:number tableWidth:number tableHeight:number "
              "nameStemLimit:number nameCellsTracked:number nameCellsCreated:number nameCellsAlive:number "
              "nameCellsAttached:number loading:boolean loadRevision:number scroll:number rowHeight:number "
              "headerHeight:number tableFocused:boolean sortColumn:number sortDirection:text columns:array rows:array "
              "selectedNames:array roots:array breadcrumbs:array breadcrumbRight:number breadcrumbParts:array");
    EXPECT_EQ(driver.Keys("/local/rows/0").join(' '),
              "index:number name:text path:text directory:boolean available:boolean icon:text suffix:text "
              "selected:boolean");
    EXPECT_EQ(driver.Keys("/local/breadcrumbParts/0").join(' '),
              "kind:text name:text enabled:boolean x:number y:number right:number");
    EXPECT_EQ(driver.Read()["activeNav"], "目录");
    EXPECT_EQ(local()["breadcrumbs"].toArray().size(), 2);

    driver.Press(Qt::Key_F12, Qt::ControlModifier | Qt::ShiftModifier);
    // Read before the number of created cells: cells made between the two readings can then only
    // raise the second number, and the comparison holds.
    const int alive = local()["nameCellsAlive"].toInt();
    EXPECT_GT(alive, 0);
    EXPECT_GE(local()["nameCellsCreated"].toInt(), alive);
}

TEST(LibraryReview, TellsOfNewDocuments)
{
    FakeNoticeService desktop;
    ReviewDriver driver({"--ui-test-catalog-additions"});
    // The message and the cursor belong to the notice, so they are read after it has become
    // visible.
    driver.Await(Is("catalogAdditionsNoticeVisible", true));
    const QJsonObject told = driver.Read();
    EXPECT_TRUE(told["catalogAdditionsMessage"].toString().contains(" · 新增 28 份可下载资料\n"));
    EXPECT_EQ(told["catalogAdditionsCursor"], "sample-through");
    EXPECT_EQ(told["catalogAdditionsPinned"], false);
    Open(driver, "资料上新", "catalogTabs");
    driver.Await(Is("catalogAdditionsRow", "建筑工程资料编制与归档指引（UI 验收资料）"));
    // It was false before the tab was opened, so opening the new documents is what pins them.
    EXPECT_EQ(driver.Read()["catalogAdditionsPinned"], true);
}

TEST(LibraryReview, TakesItsDownloadFoldersFromTheEnvironment)
{
    qputenv("TARVANE_UI_REVIEW_ROOT", "/review");
    ReviewDriver driver({"--ui-test"});
    // The variable has to be set while the window is created. It is removed at once, or later
    // tests in this process would take their folders from it, too.
    qunsetenv("TARVANE_UI_REVIEW_ROOT");
    Open(driver, "设置");
    Open(driver, "下载位置", "settingsTabs");
    driver.Await([](const QJsonObject& state) {
        return state["settingsContent"]["texts"].toArray().contains("/review/Downloads/Tarvane");
    });
}

TEST(UsualRun, ChangesOnlyWhatItsSwitchNames)
{
    const QString file = ReviewFiles::PathFor("ui");
    // A file left by an earlier window would make the last check fail, although this run writes
    // none.
    QFile::remove(file);
    qputenv("TARVANE_DEV_PREVIEW", "1");
    ReviewDriver driver({"--ui-user-shares-review"});
    qunsetenv("TARVANE_DEV_PREVIEW");
    EXPECT_EQ(driver.Shown().windowTitle(), "Tarvane · 您身边的资料库（开发预览）");
    // Waits for something shown, since this run keeps no file for Await to read. By then the
    // window is up, which gives the check below its meaning.
    AwaitShown("上传分享");
    EXPECT_FALSE(QFile::exists(file));
}

TEST(UsualRun, KeepsReviewedSubmissionsApart)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("标准.pdf");
    ReplaceFile(file, "%PDF-1.4");
    ReviewDriver driver({"--ui-submission-review"});
    // The cast to a reference throws if the switches lead to another kind of window.
    auto& window = dynamic_cast<LibraryWindow&>(driver.Shown());
    // The sign-in comes first, as a submission belongs to a user.
    window.State().User.SignIn("session", {.Id = "1", .Username = "lin"});
    window.LocalFiles().Actions().SubmitSelectedRequested({file});
    QDir queues(QCoreApplication::applicationDirPath() + "/submission-ui-review/" +
                QString::number(QCoreApplication::applicationPid()));
    // The queue is written some time after the request, so its file is awaited. A timeout does not
    // end the test, and the folder is removed in that case as well.
    EXPECT_TRUE(WaitFor([&] { return !queues.entryList({"*.json"}).isEmpty(); }));
    // The folder lies beside the program and not in the temporary one, so the test has to clear it
    // itself.
    queues.removeRecursively();
}

}
}
