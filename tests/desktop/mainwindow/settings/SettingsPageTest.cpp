/*
 * Checks the settings page in the running program: how it covers the workspace, where the keyboard
 * goes, and that choices outlast a restart or go back if they can't be saved. These tests find
 * controls by their visible text and click or press keys as a user would. The last two tests do
 * without the program and put the page, or a single setting, into a plain window with a state of
 * its own.
 */
#include "desktop/mainwindow/settings/SettingsPage.h"

#include "base/Files.h"
#include "core/local/LocalLibraryStore.h"
#include "desktop/mainwindow/Sidebar.h"
#include "desktop/mainwindow/settings/GeneralSettings.h"
#include "tests/desktop/mainwindow/ProgramTest.h"
#include "ui/ComboBox.h"
#include "ui/Prompts.h"

#include <QDir>

namespace Quillmere {
namespace {

class SettingsPageTest : public ProgramTest
{
protected:
    void OpenSettings() { ClickOn("设置"); }
    QString Shown() const { return Describe(ListShown(Program.get())); }

    /// Saving fails from now on.
    void BlockFolder()
    {
        // A file in place of the data folder makes it impossible to write to any path below it.
        ASSERT_TRUE(QDir(Folder.path()).removeRecursively());
        ReplaceFile(Folder.path(), "in the way");
    }
    void ExpectRefusal()
    {
        // The notice is closed again, so that the next refusal can't be mistaken for this one.
        Await("操作失败，请检查文件夹是否可访问及是否有写入权限。");
        ClickOn("关闭提示");
    }
};

TEST_F(SettingsPageTest, CoversTheWorkspaceUntilTheUserLeaves)
{
    Type("混凝土");
    Press(Qt::Key_Return);
    Await("搜索结果");
    OpenSettings();
    EXPECT_FALSE(Shown().contains("搜索")) << "nothing of the workspace is there";
    EXPECT_FALSE(Shown().contains("已连接")) << "nor what is said beside its title";
    // Neither of these keys may disturb the covered workspace: after Escape the earlier results
    // are still there.
    Press(Qt::Key_F5);
    Press(Qt::Key_F, Qt::ControlModifier);
    Press(Qt::Key_Escape);
    Await("搜索结果");

    OpenSettings();
    ClickOn("我的收藏");
    Await("登录后查看收藏");
    EXPECT_FALSE(Shown().contains("应用偏好"));
}

TEST_F(SettingsPageTest, TakesTheKeyboardIntoTheTabThatIsWanted)
{
    Program->State().SettingsWanted(SettingsTab::Privacy);
    EXPECT_TRUE(Find(*Program, "隐私与安全")->HasFocus());
}

TEST_F(SettingsPageTest, KeepsWhatWasSet)
{
    const QString folder = Folder.filePath("资料 2");
    // Answers the question for a folder in advance, so that the click on the button below gets
    // this one.
    PresetAnswers answers;
    answers.Files = {{folder}};
    OpenSettings();
    ClickOn("默认展开侧边栏");
    EXPECT_FALSE(Shown().contains("我的收藏")) << "narrow at once";
    // The box is found by the text of its current choice. Once another is selected that text is
    // gone, which the check after the restart relies on.
    dynamic_cast<ComboBox*>(Find(*Program, "全部行业"))->Select(1);
    Settle();
    ClickOn("下载位置");
    ClickOn("更改位置");
    Await(folder);
    // After closing and starting again, the values can only come from what was saved.
    Program->Close();

    Start();
    EXPECT_FALSE(Shown().contains("我的收藏"));
    EXPECT_FALSE(Shown().contains("全部行业")) << "only one industry's documents are listed";
    OpenSettings();
    ClickOn("下载位置");
    Await(folder);
}

TEST_F(SettingsPageTest, StaysWhereItWasWhenAFolderIsRemoved)
{
    // The folders are added while no program runs, so that the next start finds all nine in the
    // library.
    Program->Close();
    LocalLibraryStore library(Folder.filePath("LocalLibrary"));
    for (int i = 1; i <= 9; i++) {
        MakeFolder(Folder.filePath(QString::number(i)));
        library.AddRoot(Folder.filePath(QString::number(i)));
    }
    Start();
    OpenSettings();
    ClickOn("本地文件夹");
    Await(Folder.filePath("9"));
    // Folder 5 stands just above the one to be removed, so its place in the window changes if the
    // list scrolls.
    const auto place = [this] { return Find(*Program, Folder.filePath("5"))->BoxInWindow(); };
    std::vector<Element*> removers;
    for (const ShownElement& element : ListShown(Program.get())) {
        if (element.Kind == ElementKind::Button && element.Text == "从Tarvane移除")
            removers.push_back(element.Source);
    }
    // Index 5 is the sixth button and so belongs to folder 6. It needs the focus because Space
    // presses the focused button, and it vanishes with its row, so the focus has to move on to the
    // tab.
    static_cast<Button*>(removers.at(5))->FocusVisibly();
    Settle();
    const QRect before = place();
    Press(Qt::Key_Space);
    ASSERT_TRUE(WaitFor([this] { return !Shown().contains(Folder.filePath("6")); }));
    Settle();
    EXPECT_EQ(place(), before);
    EXPECT_TRUE(Find(*Program, "本地文件夹")->HasFocus());
}

TEST_F(SettingsPageTest, GoesBackToWhatIsSaved)
{
    OpenSettings();
    BlockFolder();
    auto* sidebar = dynamic_cast<CheckBox*>(Find(*Program, "默认展开侧边栏"));
    Click(sidebar);
    ExpectRefusal();
    EXPECT_TRUE(sidebar->IsChecked());

    // The pointer is kept because the box can't be found by this text while another industry is
    // selected.
    auto* industry = dynamic_cast<ComboBox*>(Find(*Program, "全部行业"));
    industry->Select(1);
    ExpectRefusal();
    EXPECT_EQ(industry->SelectedIndex(), 0);

    // The chosen folder itself is usable. Only saving the choice fails, so the page must show the
    // former download folder again.
    const QTemporaryDir another;
    PresetAnswers answers;
    answers.Files = {{another.path()}};
    ClickOn("下载位置");
    ClickOn("更改位置");
    ExpectRefusal();
    Await(Folder.filePath("下载"));
}

TEST(SettingsPage, StaysClosedWhileFilesAreWorkedOn)
{
    Window frame({.Size = {300, 200}});
    MainWindowState state{.Frame = frame, .DataFolder = "", .AccountClient = {}};
    bool isCopying = true;
    // The page asks this entry when it is opened. While the work runs, Open leaves the page closed
    // and puts the refusal into the notices; the captured flag lets the test end the work.
    state.Work.Add({.IsRunning = [&] { return isCopying; }, .SettingsRefusal = "请先完成或取消当前文件操作。"});
    Sidebar sidebar({});
    const Workspaces workspaces(state, sidebar);
    SettingsPage page(state, workspaces);
    frame.SetContent(new Border({}, page.Place()));
    page.Open();
    EXPECT_FALSE(page.IsOpen());
    EXPECT_EQ(state.Notices.Current().Text, "请先完成或取消当前文件操作。");
    isCopying = false;
    page.Open();
    EXPECT_TRUE(page.IsOpen());
    // The elements are deleted by hand while the page, the sidebar and the state they belong to
    // still exist.
    delete frame.Content();
    delete workspaces.Places();
}

TEST(StartPageSetting, TakesEffectAtTheNextStart)
{
    const QTemporaryDir folder;
    Window frame({.Size = {300, 200}});
    MainWindowState state{.Frame = frame, .DataFolder = folder.filePath("data"), .AccountClient = {}};
    // Starts from another value than the click will choose, so that the 2 read from the file must
    // come from the click.
    state.Settings.StartupPage = 1;
    frame.SetContent(new StartPageSetting(state));
    frame.Show();
    Settle();
    Click(frame, "本地文件");
    EXPECT_EQ(AppSettings::Load(AppSettings::Filename(state.DataFolder)).Settings.StartupPage, 2);

    // Now saving fails, so the button has to return to the choice made before, which is the one
    // last saved, and a notice tells of it.
    ASSERT_TRUE(QDir(state.DataFolder).removeRecursively());
    ReplaceFile(state.DataFolder, "in the way");
    Click(frame, "恢复上次使用的位置");
    EXPECT_TRUE(dynamic_cast<RadioButton*>(Find(frame, "本地文件"))->IsChecked());
    EXPECT_TRUE(state.Notices.IsShown());
    delete frame.Content();
}

}
}
