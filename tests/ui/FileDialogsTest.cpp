/*
 * Tests of the file and folder dialogs, chiefly that closing one never waits for a drive that
 * hangs. The fixture starts a picker as a coroutine, which stores its answer when the dialog ends,
 * while the test acts on the dialog as the active modal widget. An empty answer means that the
 * user cancelled, and no answer means that the dialog is still open. Some tests need the right to
 * mount and are skipped without it.
 */
#include "tests/platform/HangingDrive.h"
#include "tests/ui/Hands.h"
#include "ui/Prompts.h"

#include <QApplication>
#include <QDialog>
#include <QDir>
#include <QFileDialog>
#include <QLineEdit>
#include <QTemporaryDir>
#include <QTimer>

namespace Quillmere {

class FileDialogs : public testing::Test
{
protected:
    // The windows have to be shown before the picker starts, as the dialog belongs to m_owner.
    // Settle at the end lets the dialog appear, so that callers find it through
    // activeModalWidget().
    void Open()
    {
        QDir::setCurrent(m_folder.path());
        m_main.Show();
        m_owner.Show();
        Spawn(&m_owner, [this]() -> Task<> { m_answer = co_await PickFolder(&m_owner, "选择下载文件夹"); });
        Settle();
    }

    static void LookInto(const QString& folder)
    {
        qobject_cast<QFileDialog*>(QApplication::activeModalWidget())->setDirectory(folder);
        QTest::qWait(200); // as long as reading it takes
    }

    /// Closes the dialog while the drive hangs. It is deleted once that has ended.
    void CloseBeside(HangingDrive& drive)
    {
        // The guarded pointer turns null when the dialog is deleted, which tells a hidden dialog
        // from one that is gone. The answer must be there right after Escape, while the dialog
        // itself lives on until the drive has ended.
        const QPointer dialog(QApplication::activeModalWidget());
        Press(Qt::Key_Escape); // which hangs, too, where the dialog is deleted here
        EXPECT_EQ(m_answer, "");
        EXPECT_TRUE(dialog && dialog->isHidden());
        drive.End();
        EXPECT_TRUE(WaitFor([&] { return !dialog; }));
    }

    // Members are destroyed in reverse order: m_owner goes before m_main, which it names as its
    // owner, and the folder is removed last.
    const QTemporaryDir m_folder;
    Window m_main{{.Title = "主窗口", .Size = {600, 400}}};
    Window m_owner{{.Title = "窗口", .Size = {500, 300}, .Owner = &m_main}};
    std::optional<QString> m_answer;
};

TEST_F(FileDialogs, CloseAtOnceBesideADriveThatHangs)
{
    // The mount point must exist before the drive is put on it, and both come before Open so that
    // the dialog starts out beside a drive that already hangs.
    QDir(m_folder.path()).mkdir("drive");
    HangingDrive drive(m_folder.filePath("drive"));
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";
    Open();
    CloseBeside(drive);
}

TEST_F(FileDialogs, CloseAtOnceAfterALookBesideADriveThatHangs)
{
    QDir(m_folder.path()).mkpath("各盘/drive");
    HangingDrive drive(m_folder.filePath("各盘/drive"));
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";
    Open();
    // Goes down into the folder that holds the drive and back up, so the dialog has listed the
    // drive's entry without entering the drive.
    for (const QString& folder : {m_folder.path(), m_folder.filePath("各盘"), m_folder.path()})
        LookInto(folder);
    CloseBeside(drive);
}

TEST_F(FileDialogs, CloseAtOnceInADriveThatHasBegunToHang)
{
    QDir(m_folder.path()).mkdir("drive");
    Open();
    const QPointer dialog(QApplication::activeModalWidget());
    // Here the folder is read while it is still an ordinary one, and the drive is mounted over it
    // afterwards. The dialog can therefore be deleted without waiting for the drive to end.
    LookInto(m_folder.filePath("drive"));
    const HangingDrive drive(m_folder.filePath("drive"));
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";
    Press(Qt::Key_Escape);
    EXPECT_EQ(m_answer, "");
    EXPECT_TRUE(WaitFor([&] { return !dialog; })) << "all was read before";
}

TEST_F(FileDialogs, LeaveNothingBehindThatWatchesFolders)
{
    m_owner.Show();
    // The three pickers run one after the other, each starting when the one before has been
    // cancelled. The answer is set last and ends the loop below.
    Spawn(&m_owner, [this]() -> Task<> {
        const QString filter = "Excel 工作簿 (*.xlsx)";
        co_await PickFile(&m_owner, "导入", filter);
        co_await PickFiles(&m_owner, "上传");
        co_await PickNewFile(&m_owner, "保存", "模板.xlsx", filter);
        m_answer = "";
    });
    while (!m_answer) {
        Settle();
        const QPointer dialog(QApplication::activeModalWidget());
        // Leaves the test if no dialog has come, where the loop would otherwise go on for ever.
        ASSERT_TRUE(dialog);
        Press(Qt::Key_Escape);
        ASSERT_TRUE(WaitFor([&] { return !dialog; }));
    }
}

TEST_F(FileDialogs, TakeTheFolderThatIsTyped)
{
    const QString folder = m_folder.filePath("2024/标准/电气");
    QDir().mkpath(folder);
    Open();
    // Qt's own file dialog gives its line edit this object name; a native dialog would have no
    // such child.
    auto* const name = QApplication::activeModalWidget()->findChild<QLineEdit*>("fileNameEdit");
    for (const QChar character : folder) {
        name->clearFocus(); // as it happens while the list of completions opens
        // Sent straight to the line edit, because it has no focus at this point and a key sent to
        // the window would not reach it.
        QTest::sendKeyEvent(QTest::Click, name, Qt::Key_unknown, QString(character), {});
    }
    name->setFocus();
    Press(Qt::Key_Return);
    EXPECT_EQ(m_answer, folder);
}

TEST_F(FileDialogs, GiveTheKeyboardBack)
{
    QDir(m_folder.path()).mkdir("2024");
    Open();
    const QWidget* const dialog = QApplication::activeModalWidget();
    Type(m_folder.filePath("202"));
    ASSERT_TRUE(WaitFor([] { return QApplication::activePopupWidget(); })) << "the list of completions";
    EXPECT_EQ(QApplication::activePopupWidget()->parentWidget(), dialog) << "which Wayland needs to place it";
    bool isListOpen = true;
    // Runs while the dialog is ending. It notes whether the completion list is still open and then
    // activates the main window, so m_owner is active at the end only if the keyboard is handed
    // back to it afterwards.
    QObject::connect(static_cast<const QDialog*>(dialog), &QDialog::finished, &m_main, [&] {
        isListOpen = QApplication::activePopupWidget();
        m_main.activateWindow(); // as some desktops do
    });
    Type("4");
    Press(Qt::Key_Return);
    EXPECT_EQ(m_answer, m_folder.filePath("2024"));
    EXPECT_FALSE(isListOpen) << "no window learns that it has the keyboard";
    EXPECT_TRUE(m_owner.isActiveWindow());
}

TEST_F(FileDialogs, EndWhileQtAsksSomethingInThem)
{
    Open();
    QWidget* const dialog = QApplication::activeModalWidget();
    Type("没有");
    // Return makes Qt open a message inside the dialog and wait there, so the close has to come
    // from a timer that fires during that wait. With the dialog as its context, the timer is
    // dropped if the dialog is deleted first.
    QTimer::singleShot(100, dialog, &QWidget::close);
    Press(Qt::Key_Return); // there is no such folder; returns when that has been read
    EXPECT_EQ(m_answer, "");
}

}
