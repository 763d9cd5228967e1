/*
 * Drives the transfer view inside a real window and checks the text it shows, first while a source
 * and a target are chosen and then while a transfer runs. The fixture builds the view with its
 * controls, puts it in a frame and keeps a small plan that both tests bind. Tests call the view
 * directly as its owner would, or click in the frame, and read the result back through Shown or
 * States, which settle the window first. Progress and results name items by their index in the
 * plan.
 */
#include "desktop/views/transfers/CloudTransferWorkspace.h"
#include "core/pipelines/CloudTransferJournal.h"

#include "tests/ui/Hands.h"
#include "ui/Kit.h"
#include "ui/Window.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

// A negative size, the default, makes a folder of 0 bytes; a size of 0 or more makes a file. The
// parent is the index of an item in the same plan, or -1 at the top.
CloudTransferItem Item(int parent, const QString& name, qint64 size = -1)
{
    return {parent, CloudFile{.Name = name, .IsDirectory = size < 0, .SizeBytes = std::max<qint64>(size, 0)}};
}

class CloudTransferWorkspaceTest : public testing::Test
{
protected:
    CloudTransferWorkspaceTest()
    {
        Frame.Show();
        Settle();
    }

    QString Shown()
    {
        Settle();
        return Describe(ListShown(&Frame));
    }
    /// What the queue tells of each item of the plan.
    QString States()
    {
        Settle();
        QStringList texts, found;
        for (const ShownElement& element : ListShown(&Frame)) {
            if (!element.Text.isEmpty())
                texts += element.Text;
        }
        // The list of shown texts is flat, so a state is found by its place: the path at index n,
        // the size at n + 1, the state at n + 2. The last match is taken because a path may also
        // stand elsewhere in the window. A new column between path and state would shift this.
        for (const char* path : {"工程", "工程/图", "工程/图/一.pdf", "工程/二.pdf"})
            found += texts[texts.lastIndexOf(path) + 2]; // behind the size
        return found.join(' ');
    }
    // Files and Total repeat the two files and 3,000 bytes of Plan and must change with it.
    void Report(int item, const QString& phase, int completed = 0, qint64 bytes = 0, qint64 total = 0)
    {
        View->Progress({.Phase = phase,
                        .Filename = "x",
                        .Completed = completed,
                        .Files = 2,
                        .Total = 3'000,
                        .ItemIndex = item,
                        .PhaseBytes = bytes,
                        .PhaseTotal = total});
    }

    // Declared before Frame because members are initialized in this order and Frame is given this
    // pointer.
    CloudTransferWorkspace* const View = new CloudTransferWorkspace({.Source = "百度网盘",
                                                                     .Target = "夸克网盘",
                                                                     .UploadRoot = new Button("上传根目录"),
                                                                     .TargetPlace = new TextBlock("根目录"),
                                                                     .TargetUp = new Button("目标上级"),
                                                                     .FolderName = new TextBox,
                                                                     .NewFolder = new Button("新建"),
                                                                     .LoadMore = new Button("加载更多"),
                                                                     .Detail = new TextBlock("一\n二\n三"),
                                                                     .Cache = new TextBlock("缓存"),
                                                                     .CacheAction = new Button("清理"),
                                                                     .Abandon = new Button("放弃"),
                                                                     .Cancel = new Button("取消"),
                                                                     .Confirm = new Button("确认互传"),
                                                                     .Hide = new Button("隐藏"),
                                                                     .Close = new Button("关闭")});
    Window Frame{{.Size = {1000, 760}}, View};
    // Indexes 0 to 3 are 工程, 工程/图, 工程/图/一.pdf and 工程/二.pdf. The tests use these numbers, so the
    // order matters.
    const CloudTransferPlan Plan{
        .Items = {Item(-1, "工程"), Item(0, "图"), Item(1, "一.pdf", 1'000), Item(0, "二.pdf", 2'000)},
        .TotalBytes = 3'000};
};

TEST_F(CloudTransferWorkspaceTest, LeadsThroughTheSourceAndTheTarget)
{
    EXPECT_TRUE(Shown().contains("正在统计来源…"));
    View->BindPlan({.Items = {Item(-1, "一.pdf", 1'000)}, .TotalBytes = 1'000});
    EXPECT_TRUE(Shown().contains("右键选中的项目"));
    View->BindPlan(Plan, {2});
    // The count leaves out the two folders, and 3,000 / 1,024 gives 2.9 KB.
    EXPECT_TRUE(Shown().contains("传输范围：工程 · 2 个文件 · 2.9 KB")) << qPrintable(Shown());
    // The two entries are 图 and 二.pdf: the view lists what is inside 工程, not the single top
    // folder.
    EXPECT_TRUE(Shown().contains("2 项 · 双击文件夹浏览，传输范围保持不变"));
    EXPECT_TRUE(Shown().contains("工程/图/一.pdf"));
    EXPECT_TRUE(Shown().contains("已完成"));
    DoubleClick(Frame, "▸  图");
    EXPECT_TRUE(Shown().contains("    一.pdf"));
    Click(Frame, "上一级");
    EXPECT_TRUE(Shown().contains("    二.pdf"));

    QString opened;
    View->TargetOpened += [&](const CloudFile& folder) {
        // Copied before the call below, which replaces the target list from inside the view's own
        // event.
        opened = folder.Name;
        View->Targets({{.Name = "空"}}, false);
    };
    View->Targets({{.Name = "甲", .IsDirectory = true}}, false);
    // With true the folders are added to those shown, so 甲 and 乙 make 2; false would start a new
    // list.
    View->Targets({{.Name = "乙", .IsDirectory = true}}, true);
    EXPECT_TRUE(Shown().contains("2 项 · 双击文件夹进入"));
    DoubleClick(Frame, "▸  乙");
    EXPECT_EQ(opened, "乙");
}

TEST_F(CloudTransferWorkspaceTest, TellsHowFarEachItemIs)
{
    View->BindPlan(Plan);
    EXPECT_EQ(States(), "等待开始 等待开始 等待开始 等待开始");
    Report(0, "创建目录");
    EXPECT_EQ(States(), "创建目录 等待开始 等待开始 等待开始");
    Report(1, "创建目录");
    View->WaitingForVerification();
    EXPECT_EQ(States(), "已完成 等待确认 · 自动核验 等待开始 等待开始") << "nobody knows whether the folder was made";
    Report(1, "创建目录");
    // Progress on item 2 settles the doubt about folder 1, which now counts as made.
    Report(2, "下载到本地", 0, 500, 1'000);
    EXPECT_EQ(States(), "已完成 已完成 下载到本地 等待开始");
    EXPECT_TRUE(Shown().contains("下载到本地 · x  500 B / 1000 B")) << qPrintable(Shown());
    Report(2, "文件互传完成", 1);
    EXPECT_EQ(States(), "已完成 已完成 已完成 等待开始");
    // Of the indexes 0 and 2 just the file counts towards 1/2 and its 1000 B; 0 is a folder.
    View->Finish(false, {.Completed = {0, 2}});
    EXPECT_TRUE(Shown().contains("已完成 1/2 · 1000 B / 2.9 KB")) << qPrintable(Shown());
    View->Finish(false, {.CurrentIndex = 2, .Completed = {0, 1}});
    // Item 2 isn't in the completed set given above, so moving on to item 3 must not mark it as
    // done.
    Report(3, "下载到本地");
    EXPECT_EQ(States(), "已完成 已完成 等待开始 下载到本地") << "its source file has gone";
    View->Finish(true, {.Completed = {0, 1, 3}, .Missing = {2}});
    EXPECT_EQ(States(), "已完成 已完成 源文件已删除或替换 已完成");
    EXPECT_TRUE(Shown().contains("互传完成"));
}

}
}
