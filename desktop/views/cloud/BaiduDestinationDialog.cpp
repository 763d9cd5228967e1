#include "desktop/views/cloud/BaiduDestinationDialog.h"

#include "base/Text.h"
#include "core/LibraryClient.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/UserMessages.h"
#include "desktop/views/cloud/CloudContext.h"
#include "desktop/views/cloud/CloudDrive.h"
#include "ui/Accessibility.h"
#include "ui/OverflowText.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

QString Verb(BaiduDestinationDialog::Action action)
{
    return action == BaiduDestinationDialog::Action::Copy ? "复制" : "移动";
}

Task<RemoteWriteResult> Send(std::shared_ptr<OpenRequests> requests, RemoteWriteKey key, CloudDrive::Client client,
                             CurrentSession session)
{
    const auto request = requests->try_emplace(key, GuidText(QUuid::createUuid())).first;
    const PersonalManageCommand command{
        .RequestId = request->second, .DocumentId = key.Target, .Operation = key.Operation, .ParentId = key.Name};
    const RemoteWriteResult result = co_await ToItsEnd(&ManageBaidu, client, session, command, QString("操作成功。"));
    if (result.Status != DialogStatus::Unknown)
        requests->erase(key);
    co_return result;
}

}

BaiduDestinationDialog::BaiduDestinationDialog(const CloudContext& context, const CloudFile& file, Action action,
                                               std::shared_ptr<OpenRequests> requests, std::function<void()> done)
    : Window({.Title = Verb(action) + "百度网盘项目", .Size = {540, 480}, .Fixed = true, .Owner = &context.View.Frame}),
      m_context(context),
      m_file(file),
      m_operation(action == Action::Copy ? "copy" : "move"),
      m_requests(std::move(requests)),
      m_done(std::move(done)),
      m_left(context.User.Stop()),
      m_place(new OverflowText("Tarvane", {.V = Center, .FontSize = 13, .Foreground = Colors::Text})),
      m_up(DialogFrame::Action("上一级", "ghost", [this] { GoUp(); })),
      m_folders(new VStack(6)),
      m_more(DialogFrame::Action("加载更多目录", "ghost", [this] { Spawn(this, Read()); })),
      m_status(WorkspaceVisuals::Text("正在准备可用目录…")),
      m_cancel(DialogFrame::Action("取消", "secondary", [this] { Close(); })),
      m_confirm(DialogFrame::Action(Verb(action) + "到此目录", "primary", [this] { Spawn(this, Submit()); }))
{
    auto* body = new VStack(8, {new Columns("*,104", {.Spacing = 12}, {m_place, m_up}), m_folders, m_more});
    SetContent(
        DialogFrame::Content(Verb(action) + "项目", "项目：" + file.Name, body, m_status, {m_cancel, m_confirm}));
    DialogFrame::ConfirmationKeys(*this, m_cancel);
    Enter(Phase::Reading);
    Spawn(this, Prepare());
}

void BaiduDestinationDialog::Enter(Phase phase)
{
    const bool isReady = phase == Phase::Ready;
    m_folders->Enable(isReady || phase == Phase::Failed);
    m_up->Enable(isReady && m_path.size() > 1);
    m_more->Show(isReady && m_hasMore);
    m_confirm->Enable(isReady);
    m_cancel->SetText(phase == Phase::Sent ? "关闭" : "取消");
}

void BaiduDestinationDialog::Open(const CloudLocation& folder)
{
    m_path.push_back(folder);
    ShowFolder();
}

void BaiduDestinationDialog::GoUp()
{
    m_path.pop_back();
    ShowFolder();
}

void BaiduDestinationDialog::ShowFolder()
{
    QStringList names;
    for (const CloudLocation& folder : m_path)
        names += folder.Name;
    m_place->SetText(names.join(" > "));
    m_folders->Clear();
    m_offset = 0;
    Spawn(this, Read());
}

Task<> BaiduDestinationDialog::Prepare()
{
    const StillMine mine(this, {m_left});
    try {
        const QString folder = co_await OnWorker(this, &LibraryClient::PrepareBaiduUploadRoot, m_context.Client,
                                                 m_context.User.Token(), mine.Stop());
        if (mine)
            Open({folder, "Tarvane"});
    } catch (const std::exception&) {
        if (mine)
            TellFailure(std::current_exception());
    }
}

Task<> BaiduDestinationDialog::Read()
{
    const StillMine mine(this, {m_left});
    Enter(Phase::Reading);
    m_status->SetText("选择目标文件夹，确认后开始操作。");
    try {
        const CloudPage page =
            co_await OnWorker(this, &LibraryClient::CloudFiles, m_context.Client, m_context.User.Token(),
                              m_path.back().Id, QString(), m_offset, mine.Stop());
        if (mine)
            Add(page);
    } catch (const std::exception&) {
        if (mine)
            TellFailure(std::current_exception());
    }
}

void BaiduDestinationDialog::Add(const CloudPage& page)
{
    for (const CloudFile& file : page.Items) {
        if (!file.IsDirectory || file.Id == m_file.Id)
            continue;
        const CloudLocation folder{GuidText(file.Id), file.Name};
        Button* row = DialogFrame::DirectoryRow(file.Name, [=, this] { Open(folder); });
        row->SetSuccessor(m_up);
        m_folders->Add(row);
    }
    m_offset += int(page.Items.size());
    m_hasMore = page.HasMore;
    Enter(Phase::Ready);
}

void BaiduDestinationDialog::TellFailure(const std::exception_ptr& failure)
{
    m_status->SetText(UserMessages::For(failure, "BaiduDestinationDialog"));
    Announce(this, m_status->Text());
    Enter(Phase::Failed);
}

Task<> BaiduDestinationDialog::Submit()
{
    const StillMine mine(this, {m_left});
    const RemoteWriteKey key{.User = m_context.User.User()->Id,
                             .Provider = "baidu",
                             .Operation = m_operation,
                             .Target = GuidText(m_file.Id),
                             .Name = m_path.back().Id};
    Enter(Phase::Sent);
    m_status->SetText("正在处理…");
    QString end;
    try {
        const RemoteWriteResult result =
            co_await For(this, Send(m_requests, key, m_context.Client, m_context.User.Session()));
        end = result.Message;
    } catch (const std::exception&) {
        end = "结果待核验，请勿重复提交。" + UserMessages::For(std::current_exception(), "BaiduDestinationDialog");
    }
    if (!mine)
        co_return;
    m_status->SetText(end);
    Announce(this, end);
    m_done();
}

}
