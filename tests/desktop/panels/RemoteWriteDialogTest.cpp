/*
 * Follows a write to a remote drive through its dialog: the name is checked, the write is sent
 * once, and its end is shown or, if the connection is lost, has to be cleared up before it may be
 * repeated. The fixture plays the remote side: Write records what was sent and then waits until
 * End wakes it, so a test can close dialogs, press keys or switch users meanwhile. Writes is
 * shared by the dialogs of a test, which is how a later one learns of an earlier one's write.
 */
#include "desktop/panels/RemoteWriteDialog.h"

#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "desktop/shell/Account.h"
#include "tests/ui/Hands.h"
#include "ui/Button.h"
#include "ui/TextInput.h"

#include <QApplication>
#include <QInputMethodEvent>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

class RemoteWriteDialogTest : public testing::Test
{
protected:
    RemoteWriteDialogTest()
    {
        // Some tests lose a write on purpose; its error is swallowed here.
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
        User.SignIn("s", {.Id = "user"});
        Owner.Show();
    }

    /// The dialog for a new folder, or without a name the one that deletes a file.
    Window* Open(const QString& name)
    {
        // Null, not merely empty, chooses the deletion.
        const bool isDelete = name.isNull();
        Field = isDelete ? nullptr : new TextBox({.Height = 34, .Placeholder = "名称"});
        if (Field)
            Field->SetText(name);
        const bool isOpen = DialogFrame::Remote(
            &Owner, Writes,
            {.Title = isDelete ? "删除项目" : "新建文件夹",
             .Description = "说明",
             .NameField = Field,
             .ConfirmText = "确认",
             .User = User,
             .Write = [this](QString entered, QString requestId) { return Write(entered, requestId); },
             .After = [this]() -> Task<> {
                 Refreshes++;
                 co_return;
             },
             .Notify = [this](QString text) { Notified = text; },
             .KeyFor = [user = User.User()->Id](
                           QString entered) { return RemoteWriteKey::NameEdit(user, "baidu", false, "root", entered); },
             .Verify = [this](QString) -> Task<DialogStatus> { co_return Verified; }});
        Settle();
        // Null if the dialog was refused because the same write is open or still running.
        return isOpen ? static_cast<Window*>(QApplication::activeWindow()) : nullptr;
    }

    Task<RemoteWriteResult> Write(QString name, QString requestId)
    {
        Sent << name;
        RequestIds << requestId;
        Finish = {};
        // Keeps the means to wake this write. A later write replaces it, so End finishes the
        // latest one.
        co_await Happened(qApp, &Owner, [this](QObject*, Wakeup wake) { Finish = wake; });
        // Read after the wait, so a test can still decide the outcome while the write runs.
        if (IsLost)
            throw Exception(ErrorKind::Network, "lost");
        co_return {DialogStatus::Completed, "操作成功：文件夹已创建。"};
    }

    void End()
    {
        Finish();
        Settle();
    }

    // False also if there is no such element.
    static bool CanPress(const Window& window, const QString& text)
    {
        const Element* element = Find(window, text);
        return element && element->isEnabled();
    }
    static QString Shown(const Window& window) { return Describe(ListShown(&window)); }

    RemoteWrites Writes;
    Window Owner{{.Size = {900, 600}}, new Button("主窗口")};
    // Belongs to the dialog opened last, and is null for a deletion.
    TextBox* Field = nullptr;
    Account User;
    bool IsLost = false;
    DialogStatus Verified = DialogStatus::Unknown;
    QStringList Sent;
    QStringList RequestIds;
    int Refreshes = 0;
    QString Notified;
    Wakeup Finish;
};

TEST_F(RemoteWriteDialogTest, SendsOnceAndShowsTheResult)
{
    Window* dialog = Open("标准.v2");
    Type("新");
    EXPECT_EQ(Field->Text(), "新.v2") << "the extension isn't selected";
    Press(Qt::Key_Return);
    // The first Enter has sent the write, which now waits for End; the second must not send
    // another.
    Press(Qt::Key_Return);
    EXPECT_EQ(Sent, QStringList("新.v2"));
    EXPECT_TRUE(Find(*dialog, "正在处理…"));
    End();
    EXPECT_TRUE(Find(*dialog, "操作成功：文件夹已创建。"));
    EXPECT_FALSE(CanPress(*dialog, "确认"));
    EXPECT_EQ(Refreshes, 1);
    Press(Qt::Key_Return);
    EXPECT_TRUE(Owner.isActiveWindow()) << "the next Enter closes it";
}

TEST_F(RemoteWriteDialogTest, RefusesANameBeforeAnythingIsSent)
{
    Window* dialog = Open("a/b");
    Click(*dialog, "确认");
    EXPECT_TRUE(Find(*dialog, "请输入有效的文件名。"));
    EXPECT_TRUE(Find(*dialog, "a/b")->States() & State::Invalid);
    EXPECT_TRUE(Sent.isEmpty());
    Field->SetText("ab");
    Settle();
    EXPECT_FALSE(Shown(*dialog).contains("请输入有效的文件名。"));

    QInputMethodEvent composing("biaozhun", {});
    // Text that is still being composed. The event goes to the focus proxy, the widget that really
    // takes the input.
    QCoreApplication::sendEvent(Field->focusProxy(), &composing);
    Press(Qt::Key_Return);
    Press(Qt::Key_Escape);
    EXPECT_TRUE(Sent.isEmpty());
    EXPECT_TRUE(dialog->isVisible()) << "the keys belong to the input method";
}

TEST_F(RemoteWriteDialogTest, WithoutAFieldEnterCancels)
{
    const Window* dialog = Open({});
    EXPECT_TRUE(Find(*dialog, "取消")->States() & State::Focused) << "the user sees what Enter presses";
    Press(Qt::Key_Return);
    EXPECT_TRUE(Sent.isEmpty());
    EXPECT_TRUE(Owner.isActiveWindow());
}

TEST_F(RemoteWriteDialogTest, AClosedDialogsWriteBlocksItsRepetition)
{
    // The write stays unfinished from here to End. Until then the same key is refused twice: first
    // because its dialog is open, then, after Escape, because closing it didn't stop the write.
    Click(*Open("图纸"), "确认");
    EXPECT_FALSE(Open("图纸"));
    EXPECT_TRUE(Notified.startsWith("相同操作的窗口已打开"));
    Press(Qt::Key_Escape);
    EXPECT_FALSE(Open("图纸")) << "its write still runs";
    IsLost = true;
    End();
    EXPECT_EQ(Refreshes, 0);

    Window* dialog = Open("图纸");
    // The lost write may have reached the drive, so the new dialog starts with its request ID and
    // lets nothing be sent.
    EXPECT_TRUE(Find(*dialog, "诊断信息 · 请求 ID：" + RequestIds[0]));
    EXPECT_FALSE(CanPress(*dialog, "确认"));
    EXPECT_FALSE(CanPress(*dialog, "允许开始新操作"));
    Field->SetText("图纸 2");
    EXPECT_TRUE(CanPress(*dialog, "确认")) << "another folder is another write";
    Field->SetText("图纸");

    // Verified is still Unknown, so asking the service settles nothing, and the user has to vouch
    // for the end of the old write.
    Click(*dialog, "核验旧操作");
    EXPECT_FALSE(CanPress(*dialog, "允许开始新操作"));
    Click(*dialog, "我已在原账号网盘中确认上一次操作已经结束。");
    Click(*dialog, "允许开始新操作");
    EXPECT_TRUE(Field->HasFocus()) << "where the new operation begins";
    // Allowing a new operation sends nothing by itself. It is sent with the next confirmation,
    // under a request ID of its own.
    EXPECT_EQ(Sent.size(), 1);
    Click(*dialog, "确认");
    EXPECT_EQ(Sent.size(), 2);
    EXPECT_NE(RequestIds[0], RequestIds[1]);
    End();
}

TEST_F(RemoteWriteDialogTest, AWriteKeepsNoOtherUserFromTheirs)
{
    const Window* dialog = Open("图纸");
    Click(*dialog, "确认");
    // Another user makes another key, so the same name is free for them while the first write
    // still runs.
    User.SignIn("t", {.Id = "next"});
    EXPECT_TRUE(Open("图纸"));
    // The second dialog has sent nothing, so this still wakes the first one's write.
    End();
    EXPECT_TRUE(Shown(*dialog).contains("请切回原账号核验")) << "how it ended, nobody else may see";
}

TEST_F(RemoteWriteDialogTest, AVerifiedWriteMayBeFollowedByANewOne)
{
    IsLost = true;
    Click(*Open("图纸"), "确认");
    End();
    Press(Qt::Key_Escape);
    // Failed is a definite answer, unlike Unknown: the old write is over, and no box has to be
    // ticked before a new one.
    Verified = DialogStatus::Failed;
    Window* dialog = Open("图纸");
    Click(*dialog, "核验旧操作");
    EXPECT_TRUE(Shown(*dialog).contains("已核验：原操作已结束，未完成。"));
    Click(*dialog, "允许开始新操作");
    EXPECT_TRUE(CanPress(*dialog, "确认"));

    User.SignOut();
    Settle();
    EXPECT_TRUE(Owner.isActiveWindow()) << "the dialog was theirs";
}

}
}
