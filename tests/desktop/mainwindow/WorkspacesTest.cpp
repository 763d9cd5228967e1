#include "desktop/mainwindow/Workspaces.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/Sidebar.h"
#include "tests/ui/Hands.h"
#include "ui/Panels.h"
#include "ui/TextBlock.h"
#include "ui/Window.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

class PlainWorkspace : public Workspace
{
public:
    explicit PlainWorkspace(const QString& title) : m_root(new TextBlock("in " + title)), m_title(title) {}

    Element* Root() override { return m_root; }
    QString Title() const override { return m_title; }
    QString Entry() const override { return m_title; }
    void Open(const QString& entry, bool isReturning) override { Log += isReturning ? "return to " + entry : entry; }
    QString SearchHint() const override { return m_title; }
    void Search() override {}
    void Activate() override { Log += "activate"; }
    void Deactivate() override { Log += "deactivate"; }

    QStringList Log;

private:
    TextBlock* const m_root;
    const QString m_title;
};

class WorkspacesTest : public testing::Test
{
protected:
    WorkspacesTest()
    {
        Frame.SetContent(new Columns("136,*", {Navigation, Places.Places()}));
        Frame.Show();
    }
    ~WorkspacesTest() override { delete Frame.Content(); }

    PlainWorkspace* Add(const QStringList& entries)
    {
        auto workspace = std::make_unique<PlainWorkspace>(entries[0]);
        PlainWorkspace* const added = workspace.get();
        Places.Add(std::move(workspace), entries);
        return added;
    }
    QString Shown() const { return Describe(ListShown(&Frame)); }

    Window Frame{{.Size = {900, 600}}};
    MainWindowState State{.Frame = Frame, .DataFolder = {}, .AccountClient = {}};
    Sidebar* const Navigation = new Sidebar([] {});
    Workspaces Places{State, *Navigation};
};

TEST_F(WorkspacesTest, BeginWithTheNearestThatExists)
{
    constexpr AppSettings::Workspace library{}, files{.Local = true}, drives{.Local = true, .Cloud = true};
    const auto first = [this](AppSettings::Workspace wanted) {
        Places.ChooseFirst(wanted);
        return Places.Shown().Title();
    };
    Add({"全部资料", "我的收藏"});
    EXPECT_EQ(first(drives), "全部资料");
    EXPECT_EQ(Places.Kind(), library);
    Add({"本地文件", "已下载文件"});
    EXPECT_EQ(first(drives), "本地文件");
    EXPECT_EQ(Places.Kind(), files);
    Add({"我的网盘"});
    EXPECT_EQ(first(drives), "我的网盘");
    EXPECT_EQ(Places.Kind(), drives);
    EXPECT_EQ(first(files), "本地文件");
    EXPECT_EQ(first(library), "全部资料");
}

TEST_F(WorkspacesTest, EntriesKeepTheirOrder)
{
    Add({"我的网盘"});
    Add({"已下载文件", "本地文件"});
    Add({"用户分享"});
    Add({"我的收藏", "全部资料"});
    Navigation->Apply(false, "全部资料");
    Settle();
    qsizetype last = -1;
    for (const char* label : {"资料库", "我的收藏", "用户分享", "我的文件", "本地文件", "我的网盘", "已下载文件"}) {
        const qsizetype place = Shown().indexOf(label);
        EXPECT_GT(place, last) << label << " in\n" << qPrintable(Shown());
        last = place;
    }
}

TEST_F(WorkspacesTest, LeadFromOneToAnother)
{
    PlainWorkspace* const library = Add({"全部资料", "我的收藏"});
    PlainWorkspace* const files = Add({"本地文件"});
    int searchBoxWanted = 0;
    Places.SearchBoxWanted += [&] { searchBoxWanted++; };
    Places.ChooseFirst({.Local = true});
    EXPECT_FALSE(Shown().contains("in 本地文件"));
    Places.Start();
    Settle();
    EXPECT_TRUE(Shown().contains("in 本地文件"));
    State.SearchText = "图纸";
    library->SearchBoxWanted();
    EXPECT_EQ(searchBoxWanted, 0);
    files->SearchBoxWanted();
    EXPECT_EQ(searchBoxWanted, 1);

    Click(Frame, "我的收藏");
    EXPECT_FALSE(Shown().contains("in 本地文件"));
    EXPECT_EQ(State.SearchText.Get(), "");
    Click(Frame, "资料库");
    Click(Frame, "本地文件");
    EXPECT_EQ(State.SearchText.Get(), "图纸");
    EXPECT_EQ(library->Log, QStringList({"activate", "return to 我的收藏", "全部资料", "deactivate"}));
    EXPECT_EQ(files->Log, QStringList({"activate", "deactivate", "activate", "return to 本地文件"}));
}

}
}
