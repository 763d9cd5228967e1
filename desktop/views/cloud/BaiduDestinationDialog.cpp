/*
 * Lets the user walk through the folders of the Baidu drive and sends one copy or move into the
 * folder that is open. `DriveFolders` reads and reports through its events, `Render` turns that
 * into the state of the confirm button, and `Submit` hands the choice to `Send`. The map of
 * request ids is shared with whoever opened the dialog, so an id outlives the dialog in which its
 * write was begun.
 */
#include "desktop/views/cloud/BaiduDestinationDialog.h"

#include "base/Text.h"
#include "core/LibraryClient.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/UserMessages.h"
#include "desktop/views/cloud/CloudContext.h"
#include "ui/Accessibility.h"
#include "ui/ScrollViewer.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

QString Verb(BaiduDestinationDialog::Action action)
{
    return action == BaiduDestinationDialog::Action::Copy ? "复制" : "移动";
}

// Takes its parameters by value, so the coroutine has its own hold on the map and its own key,
// even when the dialog goes first.
Task<RemoteWriteResult> Send(std::shared_ptr<OpenRequests> requests, RemoteWriteKey key, CloudDrive::Client client,
                             CurrentSession session)
{
    // Keeps an id that is already there. If a copy of file F to folder A ended as unknown, the
    // next try finds the same key and sends the same id; a copy to folder B gets a new one.
    const auto request = requests->try_emplace(key, GuidText(QUuid::createUuid())).first;
    const PersonalManageCommand command{
        .RequestId = request->second, .DocumentId = key.Target, .Operation = key.Operation, .ParentId = key.Name};
    const RemoteWriteResult result = co_await ToItsEnd(&ManageBaidu, client, session, command, QString("操作成功。"));
    // An exception from the wait skips this too, so the id also stays when no answer came.
    if (result.Status != DialogStatus::Unknown)
        requests->erase(key);
    co_return result;
}

}

// `m_left` has to stay declared before `m_folders`: members are initialised in that order, and the
// folders are given it.
BaiduDestinationDialog::BaiduDestinationDialog(const CloudContext& context, const CloudFile& file, Action action,
                                               std::shared_ptr<OpenRequests> requests, std::function<void()> done)
    : Window({.Title = Verb(action) + "百度网盘项目", .Size = {540, 480}, .Fixed = true, .Owner = &context.View.Frame}),
      m_context(context),
      m_file(file),
      m_operation(action == Action::Copy ? "copy" : "move"),
      m_requests(std::move(requests)),
      m_done(std::move(done)),
      m_left(context.User.Stop()),
      m_folders(
          [client = context.Client, session = context.User.Session()](const CloudPart& part, std::stop_token stop) {
              return CloudDrive::Baidu.ReadFiles(client, session(), part, stop);
          },
          m_left),
      m_status(WorkspaceVisuals::Text("正在准备可用目录…")),
      m_cancel(DialogFrame::Action("取消", "secondary", [this] { Close(); })),
      m_confirm(DialogFrame::Action(Verb(action) + "到此目录", "primary", [this] { Spawn(this, Submit()); }))
{
    context.User.Left.Add(this, [this] { Close(); });
    m_folders.Changed += [this] { Render(); };
    m_folders.Failed += [this](const std::exception_ptr& failure) { TellFailure(failure); };
    auto* body = new Rows("auto,*,auto", {.RowSpacing = 8},
                          {new Columns("*,104", {.Spacing = 12}, {m_folders.Place, m_folders.Up}),
                           new ScrollViewer(m_folders.MakeRows(file.Id)), m_folders.More});
    SetContent(DialogFrame::FilledContent(Verb(action) + "项目",
                                          "项目：" + file.Name + '\n' + CloudDrive::Baidu.WriteScope, body, m_status,
                                          {m_cancel, m_confirm}));
    DialogFrame::ConfirmationKeys(*this, m_cancel);
    m_confirm->Enable(false);
    // Comes after the handlers are attached, so that none of the folders' events is missed.
    m_folders.Open({{"", "Tarvane"}});
}

void BaiduDestinationDialog::Render()
{
    m_confirm->Enable(m_folders.IsReady() && !m_isSent);
    if (!m_isSent && !m_folders.IsReading())
        m_status->SetText("选择目标文件夹，确认后开始操作。" +
                          QString(m_folders.IsBottom() ? " 当前目录没有子文件夹。" : ""));
}

void BaiduDestinationDialog::TellFailure(const std::exception_ptr& failure)
{
    m_status->SetText(UserMessages::For(failure, "BaiduDestinationDialog"));
    Announce(this, m_status->Text());
}

Task<> BaiduDestinationDialog::Submit()
{
    const StillMine mine(this, {m_left});
    const RemoteWriteKey key{.User = m_context.User.User()->Id,
                             .Provider = "baidu",
                             .Operation = m_operation,
                             .Target = GuidText(m_file.Id),
                             .Name = m_folders.Folder()};
    // From here on `Render` keeps the confirm button off and leaves the status line alone. Nothing
    // sets this back, so another try needs a new dialog.
    m_isSent = true;
    m_folders.Enable(false);
    m_cancel->SetText("关闭");
    m_status->SetText("正在处理…");
    QString end;
    try {
        const RemoteWriteResult result =
            co_await For(this, Send(m_requests, key, m_context.Client, m_context.User.Session()));
        end = result.Message;
    } catch (const std::exception&) {
        // A failure doesn't tell whether the drive has carried out the write, so the text calls
        // the result unverified.
        end = "结果待核验，请勿重复提交。" + UserMessages::For(std::current_exception(), "BaiduDestinationDialog");
    }
    if (!mine)
        co_return;
    m_status->SetText(end);
    Announce(this, end);
    m_cancel->FocusVisibly();
    // Runs after a failure as well, since the folder may have changed all the same.
    m_done();
}

}
