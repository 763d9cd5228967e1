/*
 * Runs the local files view in a real window over a temporary folder, and checks both what is on
 * show and what has become of the files on disk. The fixture writes the files and points the trash
 * into the same folder, Run builds the program's part around the view, and PresetAnswers replies
 * to file choosers and menus while it is in scope. Work on the disk is answered later, so a test
 * has to wait for a text or a condition before it relies on the result; some act early on purpose.
 * File names, clipboard and notices are compared as the user would meet them.
 */
#include "desktop/views/local/LocalLibraryView.h"

#include "base/ErrorSink.h"
#include "base/Files.h"
#include "desktop/shell/Activities.h"
#include "desktop/shell/NotificationHost.h"
#include "desktop/views/local/LocalFileGrid.h"
#include "desktop/views/local/LocalFilesPanel.h"
#include "platform/FileLock.h"
#include "platform/desktop/Clipboard.h"
#include "tests/platform/desktop/FakeOpener.h"
#include "tests/platform/desktop/FakeService.h"
#include "tests/ui/Hands.h"
#include "ui/Panels.h"

#include <QApplication>
#include <QDir>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace Quillmere {
namespace {

/// A user with a folder "资料", and the program's list of their files.
class LocalFilesTest : public testing::Test
{
protected:
    // Errors that reach the sink are dropped, as many tests cause them on purpose. The variable
    // has to be set before a Run exists, or deleted files would go to the real trash of whoever
    // runs the tests.
    LocalFilesTest()
    {
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        qputenv("XDG_DATA_HOME", Home.filePath("data").toUtf8()); // where the trash is
        Write("资料/报告.docx");
        Write("资料/标准/GB 50204.pdf");
    }
    ~LocalFilesTest() override
    {
        // The program ends while XDG_DATA_HOME still points into the temporary folder, and before
        // that folder is removed with the members.
        Program.reset();
        qunsetenv("XDG_DATA_HOME");
    }

    struct Run
    {
        explicit Run(const QString& home)
            : Files({.Frame = Frame,
                     .DataFolder = home + "/program",
                     .SearchText = SearchText,
                     .Work = Work,
                     .Shell = Shell,
                     .Notices = Notices})
        {
            Frame.SetContent(Files.Root());
            // The view sees each key before the element that has the focus, which is how its
            // shortcuts work wherever the focus is.
            Frame.PreviewKeyDown += [this](KeyPress& key) { Files.HandleKey(key); };
            Frame.Show();
            Files.Activate();
            Settle();
        }
        ~Run()
        {
            Frame.Close();
            // The content goes while the view and all that it refers to still exist, as members
            // are destroyed only after this body.
            delete Frame.Content();
        }

        // The order matters: Files is given references to the others, so it has to be constructed
        // last and destroyed first. Work needs Frame, and Shell needs Copied, in the same way.
        Window Frame{{.Size = {1100, 700}}};
        Observable<QString> SearchText;
        Activities Work{Frame};
        Clipboard Copied;
        LocalShell Shell{Copied};
        NotificationHost Notices;
        LocalLibraryView Files;
    };

    QString Write(const QString& name, const QByteArray& content = "1")
    {
        MakeFolderOf(Path(name));
        ReplaceFile(Path(name), content);
        return Path(name);
    }
    // Links in the path of the temporary folder are resolved, so that the result can be compared
    // as text with the paths that the program reports.
    QString Path(const QString& name) const { return QDir(Home.path()).canonicalPath() + '/' + name; }
    QStringList In(const QString& folder) const
    {
        // QDir sorts by name unless told otherwise, so the expected lists have to be written in
        // that order.
        return QDir(Path(folder)).entryList(QDir::AllEntries | QDir::NoDotAndDotDot);
    }

    void Start() { Program = std::make_unique<Run>(Home.path()); }
    void StartWithFolder()
    {
        Start();
        PresetAnswers answers;
        answers.Files = {{Path("资料")}};
        ClickShown("添加本地文件夹");
        AwaitShown("报告");
    }
    void Open(const QString& name)
    {
        DoubleClick(Program->Frame, name);
        Settle();
    }
    /// Chooses a command from the menu at the row of that name.
    void Choose(const QString& name, FileCommand command)
    {
        // The preset answer must still be there when the menu opens, so Settle is called before it
        // goes out of scope.
        PresetAnswers answers;
        answers.Menus = {int(command)};
        const Element* row = Find(Program->Frame, name);
        ASSERT_TRUE(row);
        QTest::mouseClick(Program->Frame.windowHandle(), Qt::RightButton, {}, row->BoxInWindow().center());
        Settle();
    }

    const QTemporaryDir Home;
    std::unique_ptr<Run> Program;
};

TEST_F(LocalFilesTest, ShowTheMenuOfTheFileThatWasPressed)
{
    StartWithFolder();
    QWindow* const window = Program->Frame.windowHandle();
    const auto place = [&](const char* name) { return Find(Program->Frame, name)->BoxInWindow().center(); };
    PresetAnswers answers;
    // One answer for each of the two menus. Both copy the path, so the clipboard tells which file
    // a menu was about.
    answers.Menus = {int(FileCommand::CopyPath), int(FileCommand::CopyPath)};
    QTest::mousePress(window, Qt::RightButton, {}, place("标准"));
    QTest::mouseRelease(window, Qt::RightButton, {}, place("报告")); // the hand has slipped
    EXPECT_TRUE(WaitFor([&] { return Program->Shell.ReadText().endsWith("标准"); }));
    QTest::mouseRelease(window, Qt::RightButton, {}, place("报告")); // the press has closed another menu
    EXPECT_TRUE(WaitFor([&] { return Program->Shell.ReadText().endsWith("报告.docx"); }));
}

TEST_F(LocalFilesTest, FindFilesByPathAndTag)
{
    StartWithFolder();
    Choose("报告", FileCommand::EditNotes);
    AwaitShown("标签与备注");
    Type("急件");
    ClickShown("保存");
    AwaitShown("全部文件");
    ClickShown("全部文件");
    AwaitShown("GB 50204");
    // Each row has the text, what it must find and what must have gone from the list. The first
    // matches part of a name whatever its case, the second only the tag given above, and the third
    // nothing.
    for (const auto& [text, found, other] : {std::tuple("gb 502", "GB 50204", "报告"),
                                             {"急件", "报告", "GB 50204"},
                                             {"没有", "没有找到符合条件的文件", "报告"}}) {
        Program->SearchText = text;
        Program->Files.Search();
        AwaitShown(found);
        EXPECT_TRUE(WaitFor([&] { return !Describe(ListShown(&Program->Frame)).contains(other); })) << text;
    }
    ClickShown("全部文件");
    ClickShown("资料");
    AwaitShown("标准");
    EXPECT_EQ(Program->SearchText.Get(), "") << "the search was left behind";
    EXPECT_FALSE(Describe(ListShown(&Program->Frame)).contains("所在文件夹"));
    Program->SearchText = "gb";
    Program->Files.Search();
    AwaitShown("资料 / 标准"); // of two files with one name, the one that is meant can be told
}

TEST_F(LocalFilesTest, KeepTheirContentWhateverTheUserDoesByKey)
{
    StartWithFolder();
    // Folders come before files, so End selects 报告.docx and not 标准.
    Press(Qt::Key_End);
    Press(Qt::Key_C, Qt::ControlModifier);
    AwaitShown("已复制 1 项。");
    Press(Qt::Key_V, Qt::ControlModifier);
    AwaitShown("存在同名项目");
    ClickShown("保留两者");
    AwaitShown("已将 1 项粘贴到目标文件夹。");
    AwaitShown("当前显示 3 项 · 已选 1 项");
    EXPECT_EQ(In("资料"), QStringList({"报告 - 副本.docx", "报告.docx", "标准"}));

    // Pasting has selected the copy, so F2 is about that one, and 报告.docx keeps its name.
    Press(Qt::Key_F2);
    AwaitShown("重命名");
    // A slash can't be part of a file name. The dialog stays open with the text in it, which is
    // why Ctrl+A comes before the next attempt.
    Type("a/b");
    Press(Qt::Key_Return);
    AwaitShown("请输入有效的文件名。");
    Press(Qt::Key_A, Qt::ControlModifier);
    Type("清单.docx");
    Press(Qt::Key_Return);
    AwaitShown("已重命名。");
    EXPECT_EQ(In("资料"), QStringList({"报告.docx", "标准", "清单.docx"})) << "the copy wasn't selected";

    Press(Qt::Key_N, Qt::ControlModifier | Qt::ShiftModifier);
    AwaitShown("在当前目录创建文件夹。");
    Press(Qt::Key_Return);
    AwaitShown("当前显示 4 项 · 已选 1 项");
    Press(Qt::Key_Return); // opens the new one
    AwaitShown("此文件夹为空");
    Press(Qt::Key_Backspace);
    AwaitShown("清单");
    EXPECT_EQ(Program->Files.Browser().Entries().SelectedItems().at(0).File.Name(), "新建文件夹")
        << "where one came from";

    Press(Qt::Key_End);
    Press(Qt::Key_Delete);
    AwaitShown("将“清单.docx”移到回收站？");
    // The question is about the file that was selected when it was asked. A list read anew behind
    // the dialog must not change what is deleted.
    Program->Files.Refresh(); // whatever happens to the list meanwhile
    // Moves the focus to the button that confirms, so that Return then agrees to the deletion.
    Press(Qt::Key_Backtab);
    Press(Qt::Key_Return);
    AwaitShown("已将 1 项移到回收站。");
    EXPECT_FALSE(In("资料").contains("清单.docx"));
    EXPECT_EQ(In("data/Trash/files"), QStringList("清单.docx"));
    // Of the 4 entries 3 are left, and the selection has passed to a neighbour. So the next Delete
    // has something to ask about without another click.
    AwaitShown("当前显示 3 项 · 已选 1 项");
    Press(Qt::Key_Delete);
    AwaitShown("将“报告.docx”移到回收站？"); // the next one
}

TEST_F(LocalFilesTest, AreMeantByKeysAlsoBeforeTheDiskAnswers)
{
    StartWithFolder();
    Click(Program->Frame, "标准");
    const auto press = [this](Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { // hardly an answer comes in between
        QTest::keyClick(Program->Frame.windowHandle(), key, modifiers);
    };
    press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(Program->Shell.ReadFiles().Paths, QStringList(Path("资料/标准")));
    // Return opens 标准, but its list may not be there when the next keys arrive. Ctrl+X must not
    // fall back on the rows of the folder above, where Down would have led to 报告.docx.
    press(Qt::Key_Return);
    press(Qt::Key_Down);
    press(Qt::Key_X, Qt::ControlModifier);
    EXPECT_FALSE(Program->Shell.ReadFiles().Paths.contains(Path("资料/报告.docx"))) << "it lies in the folder above";
}

TEST_F(LocalFilesTest, AreAllMeantInALargeFolder)
{
    // With GB 50204.pdf the folder has 601 entries, more than the 500 that are listed at first.
    // These files hold five bytes and the PDF one, which makes it the first when sorted by size.
    for (int i = 0; i < 600; i++)
        std::ofstream(Path(QString("资料/标准/%1.txt").arg(i, 3, 10, QChar('0'))).toStdString()) << "large";
    StartWithFolder();
    Open("标准");
    AwaitShown("当前显示 500 项");
    AwaitShown("已显示部分结果，可加载更多或缩小搜索范围。");
    ClickShown("加载更多");
    AwaitShown("当前显示 601 项");
    EXPECT_FALSE(Describe(ListShown(&Program->Frame)).contains("加载更多"));
    ClickShown("上一级");
    AwaitShown("报告");
    Open("标准");
    AwaitShown("当前显示 500 项");
    Program->Files.Refresh(); // its answer comes later
    // Only 500 rows are on show and a refresh is under way, yet Ctrl+A means the whole folder: 601
    // items are cut, not 500.
    Press(Qt::Key_A, Qt::ControlModifier);
    ASSERT_TRUE(WaitFor([&] { return !Program->Files.Browser().IsListing(); }));
    Press(Qt::Key_X, Qt::ControlModifier);
    AwaitShown("已剪切 601 项，请选择目标文件夹后粘贴。");

    // Sorting by size needs every entry, as the smallest may be among those not yet listed. So all
    // 601 are shown at once, also when the folder is opened again.
    ClickShown("文件大小");
    AwaitShown("GB 50204"); // the smallest
    Press(Qt::Key_Backspace);
    AwaitShown("报告");
    Open("标准");
    AwaitShown("当前显示 601 项"); // as it is still sorted
    AwaitShown("GB 50204");
}

TEST_F(LocalFilesTest, MoveThroughTheClipboard)
{
    // A file of the same name is in the target, so the paste has to ask what to do.
    Write("资料/标准/报告.docx", "other");
    StartWithFolder();
    Choose("报告", FileCommand::Cut);
    AwaitShown("已剪切 1 项，请选择目标文件夹后粘贴。");
    Choose("标准", FileCommand::Paste);
    ClickShown("跳过同名");
    AwaitShown("没有需要粘贴的项目。");
    EXPECT_TRUE(Program->Copied.HasFiles()) << "they are still to be moved";
    // One of the two has a free name and is moved. The other is skipped and stays on the clipboard
    // as cut, so that a later paste can finish the move once the obstacle is gone.
    Program->Shell.CopyFiles({Write("资料/清单.xlsx"), Path("资料/报告.docx")}, true);
    Choose("标准", FileCommand::Paste);
    ClickShown("跳过同名");
    AwaitShown("已将 1 项粘贴到目标文件夹。");
    QFile::remove(Path("资料/标准/报告.docx"));
    Choose("标准", FileCommand::Paste); // what is left
    EXPECT_TRUE(WaitFor([&] { return !Program->Copied.HasFiles(); }));
    EXPECT_EQ(In("资料"), QStringList("标准"));

    // The folder is pasted into itself, which is refused before anything is copied: the message
    // counts 0 items.
    Choose("标准", FileCommand::Copy);
    AwaitShown("已复制 1 项。");
    Choose("标准", FileCommand::Paste);
    AwaitShown("已确认完成 0 项，其余项目未确认完成。请核对目标文件夹。不能将文件夹粘贴到自身内部。");
}

/// What is pasted goes into a folder that the user has selected or just made, but not into one that only the program
/// has selected.
TEST_F(LocalFilesTest, ArePastedWhereTheUserMeans)
{
    StartWithFolder();
    const auto paste = [this](const QString& name) {
        PresetAnswers answers;
        answers.Menus = {int(FileCommand::Paste)};
        // Write returns the path of a.txt in a new folder beside 资料, and path() cuts off the
        // file's name, so the folder itself is what gets copied.
        Program->Shell.CopyFiles({QFileInfo(Write(name + "/a.txt")).path()}, false);
        // Opens the menu by the keyboard, so it is about the present selection. A right click
        // would select a row and spoil what is tested.
        Press(Qt::Key_F10, Qt::ShiftModifier);
        AwaitShown("已将 1 项粘贴到目标文件夹。");
        EXPECT_TRUE(WaitFor([&] { return !Program->Files.Browser().IsListing(); }));
        Program->Files.Refresh();
    };
    Open("标准");
    AwaitShown("GB 50204");
    Press(Qt::Key_Backspace);
    AwaitShown("报告");
    paste("一"); // the folder that the user comes from is selected
    paste("二"); // and now what was pasted
    EXPECT_EQ(In("资料"), QStringList({"一", "二", "报告.docx", "标准"}));
    // 二 was selected before too, but by the program after the paste. The click makes it the user's
    // choice, and so 三 goes into it and not beside it.
    Click(Program->Frame, "二");
    paste("三");
    EXPECT_EQ(In("资料/二"), QStringList({"a.txt", "三"}));
    Press(Qt::Key_N, Qt::ControlModifier | Qt::ShiftModifier);
    AwaitShown("在当前目录创建文件夹。");
    Press(Qt::Key_Return);
    AwaitShown("已创建文件夹。");
    EXPECT_TRUE(WaitFor([&] { return !Program->Files.Browser().IsListing(); }));
    paste("四");
    EXPECT_EQ(In("资料/新建文件夹"), QStringList("四"));
}

TEST_F(LocalFilesTest, ShowLongWorkAndLetItBeCancelled)
{
    StartWithFolder();
    const LocalLibraryStore store(Path("program/LocalLibrary"));
    const_cast<LocalLibraryStore&>(store).Update(Path("资料/报告.docx"), [](auto& about) { about.Tags = "a"; });
    Choose("报告", FileCommand::Copy);
    AwaitShown("已复制 1 项。");
    // As long as the test holds this lock the paste can't finish, so the progress window, the
    // refusal of a second paste and the cancelling can be looked at without a race.
    std::optional<FileLock> busy(Path("program/LocalLibrary/library.json.lock")); // the paste waits for it
    Choose("标准", FileCommand::Paste);
    // Gives the visible progress window, or null if there is none. The list of windows is kept in
    // a variable because the iterator that is found points into it.
    const auto working = [] {
        const auto windows = QApplication::topLevelWidgets();
        const auto found = std::ranges::find_if(
            windows, [](const QWidget* window) { return window->isVisible() && window->windowTitle() == "文件操作"; });
        return found == windows.end() ? nullptr : *found;
    };
    ASSERT_TRUE(WaitFor([&] { return working() != nullptr; }));
    Choose("标准", FileCommand::Paste);
    EXPECT_EQ(Program->Notices.Current().Text, "请先完成或取消当前文件操作。");
    EXPECT_TRUE(Program->Work.RefusingExit());
    Click(*working(), "取消");
    // The program may exit as soon as the work is cancelled, though the paste is still waiting for
    // the lock. Its final message comes only after the lock is released.
    EXPECT_FALSE(Program->Work.RefusingExit());
    busy.reset();
    EXPECT_TRUE(WaitFor([&] {
        return Program->Notices.Current().Text == "操作已取消。已确认完成 0 项；已完成的修改会保留。请核对目标文件夹。";
    }));
    EXPECT_EQ(In("资料/标准"), QStringList("GB 50204.pdf"));
    EXPECT_TRUE(WaitFor([&] { return !working(); }));
}

TEST_F(LocalFilesTest, AreListedAsOpenedAlsoWhenTheyHaveGone)
{
    FakeOpener opener;
    opener.Install();
    StartWithFolder();
    Program->Files.Open("最近打开", true);
    AwaitShown("暂无最近打开的文件");
    Press(Qt::Key_Left, Qt::AltModifier);
    AwaitShown("报告");
    Open("报告");
    EXPECT_TRUE(WaitFor([&] { return opener.Opened() == Path("资料/报告.docx"); }));
    // The time of opening is recorded some while after the file was opened. Each try reads it with
    // a new store, so nothing kept from an earlier try can hide the change.
    EXPECT_TRUE(WaitFor([&] {
        return LocalLibraryStore(Path("program/LocalLibrary"))
            .Metadata(Path("资料/报告.docx"))
            .LastOpenedUtc.has_value();
    }));
    QFile::remove(Path("资料/报告.docx"));
    Program->Files.Open("最近打开", true);
    AwaitShown("不可用");
    Open("报告");
    AwaitShown("原文件当前无法访问，可能已移动、删除，或所在磁盘暂时不可用。");
    Write("资料/报告.docx");
    Program->Files.Refresh();
    EXPECT_TRUE(WaitFor([&] { return !Program->Files.Browser().IsListing(); }));
    // That the file is back, and the list read again, doesn't take the message away. Only opening
    // the file with success does.
    EXPECT_TRUE(Program->Notices.IsShown());
    Open("报告");
    EXPECT_TRUE(WaitFor([&] { return !Program->Notices.IsShown(); })) << "it has opened now";
}

TEST_F(LocalFilesTest, ReachTheDesktopAndTheRestOfTheProgram)
{
    const auto accept = [](auto&) { return QVariantList(); };
    // These take the bus names of the file manager and the desktop portal, so the calls end here
    // and can be examined without opening anything on the desktop.
    FakeService manager("org.freedesktop.FileManager1", "/org/freedesktop/FileManager1",
                        {{"ShowItems", accept}, {"ShowItemProperties", accept}});
    FakeService portal("org.freedesktop.portal.Desktop", "/org/freedesktop/portal/desktop", {{"OpenFile", accept}});
    StartWithFolder();
    QStringList uploaded, submitted;
    Program->Files.Actions().UploadRequested += [&](const QStringList& paths) { uploaded = paths; };
    Program->Files.Actions().SubmitSelectedRequested += [&](const QStringList& paths) { submitted = paths; };
    const QStringList file(Path("资料/报告.docx"));

    for (const auto& [command, method] :
         {std::pair(FileCommand::Reveal, "ShowItems"), {FileCommand::Properties, "ShowItemProperties"}}) {
        Choose("报告", command);
        EXPECT_TRUE(WaitFor([&] { return !manager.Calls.empty() && manager.Calls.back().member() == method; }));
        // The file manager is given a URL and not a path, with characters outside ASCII
        // percent-encoded: 资 becomes %E8%B5%84.
        EXPECT_EQ(manager.Calls.back().arguments()[0].toStringList(),
                  QStringList(QUrl::fromLocalFile(file[0]).toString(QUrl::FullyEncoded)));
    }
    Choose("报告", FileCommand::OpenWith);
    EXPECT_TRUE(WaitFor([&] { return !portal.Calls.empty(); }));
    Choose("报告", FileCommand::CopyPath);
    EXPECT_EQ(Program->Copied.Text(), file[0]);
    Choose("报告", FileCommand::Upload);
    EXPECT_TRUE(WaitFor([&] { return uploaded == file; }));
    // Selects the folder 标准 as well, so that the submission has something to leave out.
    Press(Qt::Key_A, Qt::ControlModifier);
    Choose("报告", FileCommand::Submit);
    EXPECT_EQ(submitted, file) << "folders can't be submitted";
}

TEST_F(LocalFilesTest, AreMissedWithAReason)
{
    // The name isn't valid UTF-8 and would not survive a QString, so it is put together as bytes
    // and handled by std::filesystem.
    const std::string old = Path("资料/老/").toStdString() + "\xb1\xea\xd7\xbc.txt"; // GBK
    MakeFolder(Path("资料/老"));
    std::filesystem::copy_file(Path("资料/报告.docx").toStdString(), old);
    StartWithFolder();
    // The folder is moved away behind the program's back while its row is still on show, so
    // opening it has to fail with a reason.
    std::filesystem::rename(Path("资料/老").toStdString(), Path("别处").toStdString());
    Open("老");
    AwaitShown("文件夹不存在或已移动，或所在磁盘暂时不可用。");
    std::filesystem::rename(Path("别处").toStdString(), Path("资料/老").toStdString());
    Program->Files.Refresh();
    AwaitShown("另有 1 项的名称无法识别。");
    // The only file can't be listed, but the folder must not be called empty: the user might
    // delete it as such.
    EXPECT_FALSE(Describe(ListShown(&Program->Frame)).contains("此文件夹为空"));

    std::filesystem::rename(Path("资料").toStdString(), Path("资料2").toStdString());
    Program->Files.Refresh();
    AwaitShown("文件夹不存在或已移动，或所在磁盘暂时不可用。");

    // The first run has to end before its record is overwritten, so that the next one starts from
    // the broken text and nothing replaces it meanwhile.
    Program.reset();
    const QString record = Path("program/LocalLibrary/library.json");
    ReplaceFile(record, "{ broken");
    Start();
    AwaitShown("本地资料暂时无法读取");
    // A record that can't be read is left as it is, byte for byte. Writing a new one over it would
    // destroy what might still be recovered.
    EXPECT_EQ(ReadFile(record), "{ broken");
    Press(Qt::Key_Delete);
    // Counts what it removes: the folder and the file in it make 2. The Delete key before it has
    // therefore touched nothing.
    EXPECT_EQ(std::filesystem::remove_all(Path("资料2/老").toStdString()), 2u) << "the file was still there";
}

TEST_F(LocalFilesTest, StayWhenTheirFolderIsRemoved)
{
    StartWithFolder();
    Open("标准");
    AwaitShown("GB 50204");
    Choose("GB 50204", FileCommand::ManageFolders);
    ClickShown("从Tarvane移除");
    AwaitShown("还没有添加文件夹。");
    ClickShown("关闭");
    AwaitShown("尚未添加本地文件夹");
    // Removing a folder from the program only takes it off the list; 报告.docx and 标准 are still on
    // the disk.
    EXPECT_EQ(In("资料").size(), 2);
}

TEST(FileCommands, OffersOnlyWhatSomebodyTakes)
{
    // Gives the texts of the enabled entries that have a command, without the shortcut that
    // follows a tab in the text.
    const auto texts = [](const FileMenuState& state, const QString& folder = {}) {
        const LocalEntry file{.File = {.Path = "/a.pdf"}};
        QStringList result;
        for (const MenuItem& item : MenuFor({.Entries = {file}, .Folder = folder}, state))
            if (item.IsEnabled && item.Id != 0)
                result += item.Text.section('\t', 0, 0);
        return result;
    };
    const QStringList usual = texts({});
    EXPECT_FALSE(usual.contains("粘贴")) << "there is no folder to paste into";
    EXPECT_FALSE(usual.contains("上传到网盘…"));
    EXPECT_TRUE(texts({.CanUpload = true}).contains("上传到网盘…"));
    EXPECT_TRUE(texts({.CanSubmit = true}).contains("投稿所选文件…"));
    EXPECT_FALSE(texts({}, "/").contains("新建文件夹"));
    // A file that only the program has selected counts as no selection, so the menu offers what
    // concerns the open folder.
    EXPECT_TRUE(texts({.IsSuggested = true}, "/").contains("新建文件夹")) << "the user hasn't selected the file";
}

}
}
