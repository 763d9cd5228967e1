/*
 * Tests the document library in a window against a sample service: lists, filters, searches, news,
 * additions, downloads and favorites. A recorder between client and service notes each request as
 * method and path, so a test acts through the window, waits for a text and compares what was sent
 * with what it expects. Faults queued on the service beforehand decide how the next matching
 * request goes. Taking the record also empties it, so a test takes it before an action to see the
 * requests of that action alone. The tests of the filter bar and of the favorite states need no
 * service.
 */
#include "desktop/mainwindow/catalogue/CatalogueWorkspace.h"

#include "base/ErrorSink.h"
#include "base/Text.h"
#include "desktop/mainwindow/Connection.h"
#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/catalogue/FilterBar.h"
#include "sampleservice/SampleService.h"
#include "tests/base/FakeHttpClient.h"
#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <QTest>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace Quillmere {
namespace {

/// The library in a window of its own, on the sample service.
class CatalogueWorkspaceTest : public testing::Test
{
protected:
    CatalogueWorkspaceTest()
    {
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        Frame.SetContent(Library.Root());
        Library.DownloadWanted += [this](const DocumentSummary& document) { Wanted << document.Title; };
        State.User.SignInWanted += [this] { SignInsWanted++; };
        Frame.PreviewKeyDown += [this](KeyPress& key) { Library.HandleKey(key); };
        Frame.Show();
    }

    // Library is declared after Frame and would be destroyed before it. The content is deleted
    // here, while Library, State and Link still exist.
    ~CatalogueWorkspaceTest() override { delete Frame.Content(); }

    // Each call makes a new connection to the same service, and all of these clients write to the
    // one record in Sent.
    std::shared_ptr<LibraryClient> CreateClient()
    {
        // The start offset cuts off the origin and the seven characters after it, which leaves
        // paths like "config/public". A shorter address would break the precondition of sliced.
        const auto recorder =
            std::make_shared<FakeHttpClient>([client = Service->Connect(), sent = Sent,
                                              start = Settings.ServiceOrigin.size() + 7](const HttpRequest& request) {
                // Requests may come from other threads, so the list is changed on the UI thread
                // alone. The entry is posted before the request is sent, so a request that fails
                // is noted too. The copied pointer keeps the list alive until the entry arrives.
                PostToUiThread([=] { *sent += request.Method + " " + request.Url.sliced(start); });
                const auto reply = client->Send(request, {});
                return FakeReply{reply->Status, ReadAll(*reply, {}), reply->Headers};
            });
        // The same recorder fills all four places, so no kind of request gets past the record.
        return std::make_shared<LibraryClient>(HttpClients{recorder, recorder, recorder, recorder}, Settings);
    }

    void Connect()
    {
        Library.Activate();
        AwaitText("共 300 条资料");
    }
    void SignIn()
    {
        State.User.SignIn("s", {.Id = "user"});
        Settle();
    }
    void OpenFavorites()
    {
        Library.Open("我的收藏", false);
        Settle();
    }

    // Waits for exactly one result, so the document's number must not match any other document.
    // When that result is already on display, the wait may end before the new answer is in.
    void SearchFor(int position)
    {
        State.SearchText = Document(position).DocumentNo;
        Library.Search();
        AwaitText("共 1 条资料");
    }

    QString Shown() const { return Describe(ListShown(&Frame)); }
    // A timeout is noted as a failure with everything on display, but the test goes on. Settling
    // afterwards lets work that is already queued finish before the next step.
    void Await(const std::function<bool()>& condition)
    {
        EXPECT_TRUE(WaitFor(condition)) << qPrintable(Shown());
        Settle();
    }
    // Looks for a part of what is shown. An empty text is part of anything, so the wait is over at
    // once.
    void AwaitText(const QString& text)
    {
        Await([&] { return Shown().contains(text); });
    }
    void AwaitNotice(const QString& text)
    {
        Await([&] { return State.Notices.Current().Text == text; });
    }

    // Looked up afresh on each call, as the page on display may have changed. It is null when no
    // grid is shown, and the tests use the result unchecked, so they wait for a page with a list
    // first.
    ListView* List() const
    {
        for (const ShownElement& element : ListShown(&Frame)) {
            if (element.Kind == ElementKind::GridView)
                return static_cast<ListView*>(element.Source);
        }
        return nullptr;
    }

    /// What was sent since the last call, in any order.
    QStringList TakeSent()
    {
        // Entries are posted to this thread, so they must be let in before the record is taken.
        Settle();
        return std::exchange(*Sent, {});
    }

    const DocumentDetail& Document(int position) const { return Service->Catalogue().Documents()[size_t(position)]; }

    // CreateClient already runs while State is being built, so Settings, Service and Sent have to
    // be declared before it.
    const Deployment Settings = Deployment::OfBuild();
    const std::shared_ptr<SampleService> Service =
        std::make_shared<SampleService>(Settings, SampleOptions{.Session = "s"});
    const std::shared_ptr<QStringList> Sent = std::make_shared<QStringList>();
    QStringList Wanted;
    int SignInsWanted = 0;

    Window Frame{{.Size = {960, 700}}};
    MainWindowState State{.Frame = Frame, .DataFolder = "", .AccountClient = CreateClient()};
    Connection Link{State, [this] { return CreateClient(); }};
    CatalogueWorkspace Library{State, Link};
};

TEST_F(CatalogueWorkspaceTest, ListsPageByPageAsTheUserScrolls)
{
    Connect();
    EXPECT_EQ(TakeSent(), QStringList({"GET config/public", "GET categories",
                                       "GET documents?q=&page=1&page_size=30&sort=updated"}));
    // The test counts 52 pixels to a row. 520 stays well short of the end of the first page at 30
    // * 52 = 1560, so no second page may be asked for.
    List()->ScrollTo(10 * 52);
    EXPECT_TRUE(TakeSent().isEmpty());

    Service->FailNext({.What = Fault::Kind::Disconnect, .Path = "documents"});
    List()->ScrollTo(30 * 52);
    AwaitText("加载更多资料失败 · 连接失败，请检查网络后重试。");
    EXPECT_TRUE(Shown().contains("共 300 条资料")) << "the list stays";
    // Scrolling away and back would be a reason to load again. The one request in the record must
    // be the one that failed.
    List()->ScrollTo(0);
    List()->ScrollTo(30 * 52);
    EXPECT_EQ(TakeSent().size(), 1) << "only the user tries again";
    Click(Frame, "重试");
    // Row 29 is the last of the first page. Once its bottom lies above the lower edge of the list,
    // something follows it, and without the loading text that can only be the second page.
    Await([this] { return List()->BoxOf(29).bottom() < List()->height() && !Shown().contains("加载更多"); });
    List()->ScrollTo(30 * 52);
    EXPECT_FALSE(List()->BoxOf(30).isEmpty());
    // One request for both the retry and the scrolling, as the page is already there when the list
    // gets to it.
    EXPECT_EQ(TakeSent(), QStringList("GET documents?q=&page=2&page_size=30&sort=updated"));
}

TEST_F(CatalogueWorkspaceTest, AsksForWhatTheUserChose)
{
    Connect();
    // A box is found by the text it shows at that moment. Once the order is ascending by date, the
    // order box has to be looked up as "发布日期升序". The lookup happens when the step runs, not when
    // the table is built.
    const auto choose = [this](const char* box, int index) {
        return [=, this] { static_cast<ComboBox*>(Find(Frame, box))->Select(index); };
    };
    const auto click = [this](const char* text) { return [=, this] { Click(Frame, text); }; };
    // Each step starts from the state the last one left, so their order matters: the third still
    // carries industry 201 from the second, and the reset then drops both filters.
    const struct
    {
        std::function<void()> Action;
        const char* Query;
        const char* Shows;
    } steps[] = {
        {choose("全部行业", 2), "sort=updated&industry_id=2", "重置筛选"},
        {choose("全部分类", 1), "sort=updated&industry_id=201", ""},
        {choose("全部状态", 2), "sort=updated&industry_id=201&document_status=upcoming", ""},
        {click("重置筛选"), "sort=updated", "全部行业"},
        {click("发布日期"), "sort=issued_asc", "发布日期升序"},
        {click("发布日期"), "sort=issued_desc", "发布日期降序"},
        {click("发布日期"), "sort=issued_asc", "发布日期升序"},
        {choose("发布日期升序", 1), "sort=downloads", "下载量排序"},
        {click("最近更新"), "sort=updated", "共 300 条资料 · 按资料最近更新时间排序。"},
        {click("热门资料"), "sort=downloads", "下载量排序"},
    };
    TakeSent();
    for (const auto& step : steps) {
        step.Action();
        // Some steps have no text to wait for, and waiting for an empty one ends at once. The
        // request itself is the sign that the step has taken effect.
        Await([this] { return !Sent->isEmpty(); });
        AwaitText(step.Shows);
        EXPECT_EQ(TakeSent(), QStringList(QString("GET documents?q=&page=1&page_size=30&") + step.Query));
    }
}

TEST(FilterBar, TakesNoChoiceForAll)
{
    Window window({.Size = {960, 60}}, new FilterBar);
    const auto& filters = static_cast<const FilterBar&>(*window.Content());
    window.Show();
    // Index -1 means that nothing is selected. Each box must then count as unfiltered, and the
    // order must fall back to "updated", rather than -1 being used as a position.
    for (const char* first : {"全部行业", "全部分类", "全部状态", "不限更新时间", "最近更新"})
        static_cast<ComboBox*>(Find(window, first))->Select(-1);
    EXPECT_EQ(filters.Filter(), DocumentFilter());
    EXPECT_EQ(filters.Order(), "updated");
}

TEST_F(CatalogueWorkspaceTest, ShowsOnlyTheNewestSearch)
{
    Connect();
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "documents", .Duration = 100ms});
    State.SearchText = "first";
    Library.Search();
    State.SearchText = Document(3).Title;
    Library.Search();
    EXPECT_TRUE(Shown().contains("正在检索…"));
    AwaitText("搜索结果");
    // The first search is held back for 100 ms. Waiting 150 gives its late answer time to arrive,
    // so the check below would see it replace the newer list.
    QTest::qWait(150);
    EXPECT_TRUE(Shown().contains(Document(3).Title)) << qPrintable(Shown());
}

TEST_F(CatalogueWorkspaceTest, LeavesTheSearchBoxToTheWorkspaceOnDisplay)
{
    Link.Start();
    State.SearchText = "of another workspace";
    Await([this] { return Link.IsMade(); });
    // The connection is made without the library on display, so the search text of another
    // workspace must not lead to a request for documents.
    EXPECT_EQ(TakeSent(), QStringList({"GET config/public", "GET categories"}));
    State.SearchText = QString();
    Connect();

    TakeSent();
    Library.SearchAll(Document(3).DocumentNo);
    AwaitText("共 1 条资料");
    EXPECT_EQ(State.SearchText.Get(), Document(3).DocumentNo);
    // SearchAll writes the search box as well, and that change of text must not start a second
    // search.
    EXPECT_EQ(TakeSent().size(), 1);
}

TEST_F(CatalogueWorkspaceTest, TellsWhyThereAreNoDocuments)
{
    Service->FailNext({.What = Fault::Kind::Disconnect, .Path = "config"});
    Library.Activate();
    EXPECT_TRUE(Shown().contains("正在连接…"));
    AwaitText("无法连接资料服务");
    Click(Frame, "重试");
    AwaitText("共 300 条资料");

    State.SearchText = "没有这样的资料";
    Library.Search();
    AwaitText("没有找到符合条件的资料");
    Service->FailNext({.What = Fault::Kind::Disconnect, .Path = "documents"});
    // Clearing the conditions empties the search box and asks for the list again, and this request
    // meets the fault queued above.
    Click(Frame, "清除全部条件");
    AwaitText("暂时无法加载资料");
    EXPECT_TRUE(Shown().contains("检索失败"));
    EXPECT_EQ(State.Status.Get(), "连接失败，请检查网络后重试。");
    EXPECT_TRUE(State.OffersReconnect);
    EXPECT_EQ(State.SearchText.Get(), "");
    Click(Frame, "重试");
    AwaitText("共 300 条资料");
    EXPECT_FALSE(State.OffersReconnect);
}

TEST_F(CatalogueWorkspaceTest, TellsNewsWithoutAConnection)
{
    // Without its configuration the connection fails. The news must load all the same, and the
    // second fault shows that it has a failure and a retry of its own.
    Service->FailNext({.What = Fault::Kind::Disconnect, .Path = "config"});
    Service->FailNext({.Path = "standard-updates"});
    Library.Activate();
    Click(Frame, "标准资讯");
    AwaitText("未能读取当前条件下的标准动态");
    Click(Frame, "重试");
    AwaitText("第 1 / 10 页");
    Click(Frame, "上一页"); // there is none
    TakeSent();

    Service->FailNext({.What = Fault::Kind::Silence, .Path = "standard-updates", .Duration = 200ms});
    Click(Frame, "下一页");
    Await([this] { return Sent->size() == 1; });
    EXPECT_TRUE(Shown().contains("正在读取标准动态…"));
    // The second page is still held back when the filter changes. The filter starts again at page
    // 1, and the older answer must not replace its result.
    static_cast<ComboBox*>(Find(Frame, "全部状态"))->Select(2);
    AwaitText("第 1 / 1 页");
    // Outlasts the 200 ms of silence, so the late page has had its chance to show up.
    QTest::qWait(250);
    EXPECT_TRUE(Shown().contains("第 1 / 1 页")) << "the page that nobody waits for any more came later";
    static_cast<ComboBox*>(Find(Frame, "全部日期"))->Select(1);
    // Waits until the request for the last 7 days is on record before the search follows, or the
    // sequence below might lack it.
    Await([this] { return Sent->size() == 3; });
    // The blanks around the text must not reach the service, as the last expected request shows.
    State.SearchText = " 没有这样的标准 ";
    Library.Search();
    AwaitText("没有符合条件的动态");
    // Percent-encoded addresses are plain ASCII, so Latin-1 loses nothing before they are decoded.
    // The choices add up from request to request, and each change goes back to page 1.
    EXPECT_EQ(QUrl::fromPercentEncoding(TakeSent().join('\n').toLatin1()),
              "GET standard-updates?q=&status=&days=0&page=2\n"
              "GET standard-updates?q=&status=即将实施&days=0&page=1\n"
              "GET standard-updates?q=&status=即将实施&days=7&page=1\n"
              "GET standard-updates?q=没有这样的标准&status=即将实施&days=7&page=1");
}

TEST_F(CatalogueWorkspaceTest, KeepsToTheRangeOfAdditions)
{
    Connect();
    TakeSent();
    Click(Frame, "资料上新");
    AwaitText("入库时间");
    AwaitText("共 ");
    EXPECT_EQ(TakeSent(), QStringList("GET catalog-additions?page=1&page_size=30"));

    Library.ShowAdditions({.After = "1"});
    AwaitText("共 288 条资料");
    List()->ScrollTo(30 * 52);
    Await([this] { return Sent->size() == 2; });
    const QStringList sent = TakeSent();
    EXPECT_EQ(sent[0], "GET catalog-additions?page=1&page_size=30&after=1");
    // The second page keeps the lower end of the range and adds an upper one that the first
    // request did not have, so both pages are cut from the same range.
    EXPECT_TRUE(sent[1].startsWith("GET catalog-additions?page=2&page_size=30&after=1&through="))
        << qPrintable(sent[1]);

    Service->FailNext({.Path = "catalog-additions"});
    Library.Refresh();
    AwaitText("暂时无法加载上新资料");
    EXPECT_FALSE(State.OffersReconnect);
    // A range that begins now has nothing in it yet, which must read differently from the failure
    // above.
    Library.ShowAdditions({.After = QString::number(SystemClock.Now().Ticks)});
    AwaitText("这段时间暂无新增可下载资料");
    Click(Frame, "全部资料");
    AwaitText("更新时间");
}

TEST_F(CatalogueWorkspaceTest, KeepsTheFilterWhenCategoriesAreRefreshed)
{
    Connect();
    static_cast<ComboBox*>(Find(Frame, "全部行业"))->Select(2);
    AwaitText("共 30 条资料");
    TakeSent();
    Library.Search();
    Await([this] { return !Sent->isEmpty(); });
    EXPECT_FALSE(TakeSent().contains("GET categories")) << "not again within minutes";

    Library.Refresh();
    // A refresh asks for the list and the categories, in either order, so the check below searches
    // both requests for the filter.
    Await([this] { return Sent->size() == 2; });
    EXPECT_TRUE(TakeSent().join(' ').contains("industry_id=2"));

    // The new categories no longer contain industry 2. The filter on it has to go, which brings
    // back all 300 documents.
    Service->FailNext({.What = Fault::Kind::Reply,
                       .Path = "categories",
                       .Status = 200,
                       .Json = R"({"industries": [{"id": 1, "name": "别的"}], "categories": []})"});
    // A refresh may pass without asking for categories, so it is repeated. The fault stays queued
    // until such a request meets it.
    Await([this] {
        Library.Refresh(); // asks for no categories while the last answer is on its way
        return Shown().contains("全部行业");
    });
    AwaitText("共 300 条资料");
}

TEST_F(CatalogueWorkspaceTest, OffersDownloadsThatCanBeHad)
{
    Connect();
    SearchFor(3);
    DoubleClick(Frame, "下载资料");
    // QTest keeps its own mouse time, so moving it sets the gap to the third click without any
    // waiting. Three clicks in all must ask for one download.
    QTest::lastMouseTimestamp += 100; // half a second after it
    QTest::mouseClick(Frame.windowHandle(), Qt::LeftButton, {}, Find(Frame, "下载资料")->BoxInWindow().center());
    Settle();
    EXPECT_EQ(Wanted, QStringList(Document(3).Title)) << "once";
    Library.ShowPreparing(Document(3).Id, true);
    // Neither a button that is preparing nor one that is switched off may ask for a download. The
    // count after both clicks covers the two cases.
    Click(Frame, "正在准备下载…");
    Library.ShowPreparing(Document(3).Id, false);
    State.DownloadEnabled = false;
    Click(Frame, "下载服务暂不可用");
    State.DownloadEnabled = true;
    EXPECT_EQ(Wanted.size(), 1);

    SearchFor(20); // there is no file yet
    QStringList missing;
    Library.UploadWanted += [&](const DocumentSummary& document) { missing += document.Title; };
    Click(Frame, "上传资料");
    State.SubmissionsEnabled = false;
    // Clicked while submissions are off, so the list below must still hold only the title from the
    // first click.
    Click(Frame, "投稿服务暂不可用");
    EXPECT_EQ(missing, QStringList(Document(20).Title));
    EXPECT_EQ(Wanted.size(), 1);
}

TEST_F(CatalogueWorkspaceTest, AddsAFavoriteAfterSigningIn)
{
    Connect();
    OpenFavorites();
    Click(Frame, "扫码登录");
    EXPECT_EQ(SignInsWanted, 1);
    Library.Open("全部资料", false);
    AwaitText("共 300 条资料");

    TakeSent();
    Click(Frame, "收藏资料");
    // Without a user the click only asks for a sign-in and sends nothing. The wish is kept, and it
    // is GrantWishes below that carries it out.
    EXPECT_EQ(SignInsWanted, 2);
    EXPECT_TRUE(TakeSent().isEmpty());
    SignIn();
    State.User.GrantWishes();
    Await([this] { return State.Notices.Current().Text == "已加入收藏"; });
    EXPECT_FALSE(State.Notices.Current().Action);
    EXPECT_TRUE(Find(Frame, "取消收藏"));
    const QStringList sent = TakeSent().filter("me/favorites/");
    EXPECT_TRUE(sent.size() == 1 && sent[0].startsWith("PUT"));
}

TEST_F(CatalogueWorkspaceTest, KnowsTheFavoritesOfEarlierRuns)
{
    const auto client = CreateClient();
    // One more than the 100 of a page, so the favorites are known in full only after a second
    // page.
    for (int i = 0; i < 101; i++)
        client->SetFavorite("s", Document(3 + i).Id, true, {});
    Connect();
    SearchFor(3);
    TakeSent();
    Service->FailNext({.Path = "favorites"});
    SignIn();
    Await([this] { return Sent->size() == 1; });
    // The failed load is not announced. The star just stays as it was.
    EXPECT_TRUE(Find(Frame, "收藏资料"));
    EXPECT_TRUE(State.Notices.Current().Text.isEmpty());

    Await([this] {
        Library.Search(); // which tries again
        // The search is repeated until the second page has been asked for, as one search may come
        // while an earlier attempt is still running.
        return !Sent->filter("GET me/favorites?q=&page=2&page_size=100&sort=favorites").isEmpty();
    });
    AwaitEnabled("取消收藏");
    TakeSent();
    SearchFor(3);
    // The one request is the search itself. Favorites that are known are not loaded again.
    EXPECT_EQ(TakeSent().size(), 1) << "once";
    Click(Frame, "取消收藏");
    AwaitNotice("已取消收藏");
    EXPECT_EQ(TakeSent(), QStringList("DELETE me/favorites/" + GuidText(Document(3).Id)));
}

TEST_F(CatalogueWorkspaceTest, DropsAClickWhenTheStarChangesUnderIt)
{
    CreateClient()->SetFavorite("s", Document(3).Id, true, {});
    Connect();
    SearchFor(3);
    Element* star = Find(Frame, "收藏资料");
    // Press and release are split so that the favorites arrive between them. The button then means
    // removal, which is not what the user pressed, so the release must do nothing.
    QTest::mousePress(star, Qt::LeftButton);
    SignIn();
    AwaitEnabled("取消收藏");
    QTest::mouseRelease(star, Qt::LeftButton);
    EXPECT_TRUE(TakeSent().filter("DELETE").isEmpty());
}

TEST_F(CatalogueWorkspaceTest, KeepsTheFavoritesOfUsersApart)
{
    CreateClient()->SetFavorite("s", Document(3).Id, true, {});
    Connect();
    SearchFor(3);
    // The first user's favorites are held back until the second has signed in. When they arrive,
    // they must not fill a star for the wrong user.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "favorites", .Duration = 100ms});
    SignIn();
    State.User.SignIn("t", {.Id = "another user"});
    QTest::qWait(150);
    EXPECT_TRUE(Find(Frame, "收藏资料"));
}

TEST_F(CatalogueWorkspaceTest, SavesFavoritesOnceAndUndoesRemovals)
{
    Connect();
    SignIn();
    SearchFor(3);
    TakeSent();
    // 50 ms of silence keep the button in its busy state long enough to be clicked again. That
    // click must not send a second PUT.
    Service->FailNext({.What = Fault::Kind::Silence, .Path = "favorites", .Duration = 50ms});
    Click(Frame, "收藏资料");
    Click(Frame, "正在更新收藏…");
    AwaitNotice("已加入收藏");
    const QString path = " me/favorites/" + GuidText(Document(3).Id);
    EXPECT_EQ(TakeSent().filter("PUT"), QStringList("PUT" + path));

    OpenFavorites();
    AwaitText("共 1 条资料");
    Click(Frame, Document(3).Title);
    Press(Qt::Key_Delete);
    AwaitNotice("已取消收藏");
    AwaitText("还没有收藏资料");
    // Copied before the undo, as the next notice takes the place of this one. Its guard tells
    // whether the undo still fits the state: true after the removal, false once the document is a
    // favorite again.
    const Notification removal = State.Notices.Current();
    EXPECT_TRUE(removal.Guard());
    State.Notices.Act();
    AwaitNotice("已加入收藏");
    AwaitText("共 1 条资料");
    EXPECT_FALSE(removal.Guard()) << "it has changed since";

    Service->FailNext({.Path = "favorites"});
    Click(Frame, "取消收藏");
    AwaitNotice("连接失败，请检查网络后重试。");
}

TEST_F(CatalogueWorkspaceTest, LeavesTheKeyboardWithTheList)
{
    // Works the button from the keyboard. The buttons pressed here go away with what they do, and
    // the focus must then move to the list instead of getting lost.
    const auto press = [this](const char* button) {
        static_cast<Button*>(Find(Frame, button))->FocusVisibly();
        Press(Qt::Key_Space);
    };
    for (const int position : {3, 4})
        CreateClient()->SetFavorite("s", Document(position).Id, true, {});
    Connect();
    SignIn();
    OpenFavorites();
    AwaitText("共 2 条资料");
    press("取消收藏");
    AwaitText("共 1 条资料");
    EXPECT_TRUE(List()->hasFocus());
    press("取消收藏");
    AwaitText("还没有收藏资料");
    EXPECT_TRUE(List()->hasFocus());
    press("浏览资料");
    AwaitText("共 300 条资料");
    EXPECT_TRUE(List()->hasFocus());

    // One fault for the refresh and one for the first retry. After the second failure the focus
    // must be on a retry button again, so that the space bar alone is enough.
    for (int i = 0; i < 2; i++)
        Service->FailNext({.Path = "documents"});
    Library.Refresh();
    AwaitText("暂时无法加载资料");
    press("重试");
    AwaitText("暂时无法加载资料");
    Press(Qt::Key_Space); // where the focus is
    AwaitText("共 300 条资料");
    EXPECT_TRUE(List()->hasFocus());

    Service->FailNext({.Path = "standard-updates"});
    Click(Frame, "标准资讯");
    AwaitText("未能读取当前条件下的标准动态");
    press("重试");
    AwaitText("第 1 / 10 页");
    EXPECT_TRUE(List()->hasFocus());
}

TEST_F(CatalogueWorkspaceTest, KeepsTheWishOfAnExpiredSession)
{
    Connect();
    SignIn();
    // The slash at the end limits the fault to requests for a single document. The list,
    // "me/favorites?q=", doesn't match it.
    const Fault expired{.What = Fault::Kind::Reply, .Path = "favorites/", .Status = 401, .Code = "UNAUTHORIZED"};
    // The refusal must both ask for a sign-in and sign the user out. After the new sign-in,
    // GrantWishes repeats what the user wanted without another click.
    const auto signInAgain = [this](int times) {
        Await([=, this] { return SignInsWanted == times; });
        EXPECT_FALSE(State.User.IsSignedIn());
        SignIn();
        State.User.GrantWishes();
    };
    SearchFor(3);
    Service->FailNext(expired); // when the state is asked for
    Click(Frame, "收藏资料");
    signInAgain(1);
    AwaitNotice("已加入收藏");

    OpenFavorites();
    AwaitText("共 1 条资料");
    Service->FailNext(expired); // when it is changed
    Click(Frame, "取消收藏");
    Await([this] { return SignInsWanted == 2; });
    EXPECT_TRUE(Shown().contains("共 1 条资料")) << "the list stays";
    signInAgain(2);
    AwaitNotice("已取消收藏");
    AwaitText("还没有收藏资料");
}

// A list is taken in with the time at which it was asked for. What was asked for before a write
// ended may show the state before that write, so it is dropped both during the write and after it.
// Here the write ends with false, the two older lists change nothing, and only one asked for
// afterwards sets true.
TEST(FavoriteStates, DropsWhatWasListedBeforeAWriteEnded)
{
    const QUuid id = QUuid::createUuid();
    FavoriteStates states;
    const int before = states.Now();
    states.BeginWrite(id);
    const int meanwhile = states.Now();
    states.TakeListed(id, meanwhile);
    EXPECT_EQ(states.Find(id), std::nullopt);
    states.EndWrite(id, false);
    states.TakeListed(id, before);
    states.TakeListed(id, meanwhile);
    EXPECT_EQ(states.Find(id), false);
    states.TakeListed(id, states.Now());
    EXPECT_EQ(states.Find(id), true);
}

}
}
