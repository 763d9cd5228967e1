#include "desktop/views/cloud/QuarkTaskDialog.h"

#include "core/LibraryClient.h"
#include "core/quark/TaskRecords.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/UserMessages.h"
#include "desktop/views/cloud/CloudContext.h"
#include "desktop/views/cloud/CloudDrive.h"
#include "ui/ScrollViewer.h"
#include "ui/WorkspaceVisuals.h"

#include <ranges>

namespace Quillmere {

namespace {

constexpr int MostTasks = 30;

QString Describe(const QuarkTask& task)
{
    const char* kind = task.Kind == "rename"   ? "重命名"
                       : task.Kind == "folder" ? "新建目录"
                       : task.Kind == "upload" ? "上传"
                                               : "文件操作";
    return kind + QString(" · ") + QuarkState(task.Status);
}

/// A task, as it was when the user last asked.
class TaskRow : public VStack
{
public:
    TaskRow(const CloudContext& context, const QuarkTask& task)
        : VStack(6),
          m_context(context),
          m_id(task.Id),
          m_label(Add(new TextBlock(Describe(task), {.FontSize = 14, .Wrap = true}))),
          m_check(Add(DialogFrame::Action("核验状态", "ghost", [this] { Spawn(this, Check()); })))
    {
        m_check->Set({.H = Align::Left});
    }

private:
    Task<> Check()
    {
        const StillMine mine(this, {m_context.User.Stop()});
        m_check->Enable(false);
        QString text;
        try {
            text = Describe(co_await OnWorker(this, &LibraryClient::GetQuarkTask, m_context.Client,
                                              m_context.User.Token(), m_id, mine.Stop()));
        } catch (const std::exception&) {
            if (mine)
                text = UserMessages::For(std::current_exception(), "QuarkTaskDialog");
        }
        if (!mine)
            co_return;
        m_label->SetText(text);
        m_check->Enable(true);
    }

    const CloudContext& m_context;
    const QString m_id;
    TextBlock* const m_label;
    Button* const m_check;
};

}

QuarkTaskDialog::QuarkTaskDialog(const CloudContext& context)
    : Window({.Title = "夸克文件任务", .Size = {540, 480}, .Fixed = true, .Owner = &context.View.Frame}),
      m_context(context),
      m_left(context.User.Stop()),
      m_tasks(new VStack(10)),
      m_status(WorkspaceVisuals::Text("等待加载任务")),
      m_refresh(DialogFrame::Action("刷新任务", "ghost", [this] { Spawn(this, Read()); }))
{
    Button* close = DialogFrame::Action("关闭", "secondary", [this] { Close(); });
    SetContent(DialogFrame::FilledContent("夸克文件任务", "待核验任务只检查原操作结果，不会重复提交文件操作。",
                                          new ScrollViewer(m_tasks), m_status, {m_refresh, close}));
    DialogFrame::ConfirmationKeys(*this, close);
    context.User.Left.Add(this, [this] { Close(); });
    Spawn(this, Read());
}

Task<> QuarkTaskDialog::Read()
{
    const StillMine mine(this, {m_left});
    m_refresh->Enable(false);
    m_status->SetText("正在加载任务…");
    QString end;
    try {
        const QuarkTaskPage page =
            co_await OnWorker(this, &LibraryClient::QuarkTasks, m_context.Client, m_context.User.Token(), mine.Stop());
        if (!mine)
            co_return;
        m_tasks->Clear();
        for (const QuarkTask& task : page.Items | std::views::take(MostTasks))
            m_tasks->Add(new TaskRow(m_context, task));
        end = page.Items.IsEmpty() ? "暂无任务" : "任务列表已更新";
    } catch (const std::exception&) {
        if (mine)
            end = UserMessages::For(std::current_exception(), "QuarkTaskDialog");
    }
    if (!mine)
        co_return;
    m_status->SetText(end);
    m_refresh->Enable(true);
}

}
