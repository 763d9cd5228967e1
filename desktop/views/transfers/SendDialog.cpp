#include "desktop/views/transfers/SendDialog.h"

#include "base/Errors.h"
#include "desktop/panels/account/QuarkAccount.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/NotificationHost.h"
#include "desktop/shell/UserMessages.h"
#include "desktop/views/cloud/CloudContext.h"
#include "ui/Accessibility.h"
#include "ui/Button.h"

using namespace std::chrono_literals;

namespace Quillmere {

SendDialog::SendDialog(const CloudContext& context, const Options& options)
    : Window(options),
      m_context(context),
      m_left(context.User.Stop()),
      m_session(context.User.Session()),
      m_target(context, m_session),
      m_status(new TextBlock("请选择网盘，再选择上传目录。",
                             {.FontSize = 12, .Foreground = Colors::Secondary, .Wrap = true}))
{
    setObjectName("sending");
    m_status->setObjectName("status");
    m_target.Place->setObjectName("location");
    m_target.Up->setObjectName("up");
    m_target.Changed += [this] {
        if (m_target.IsReading() && !m_isRenewing)
            m_status->SetText("正在读取目录…");
        Render();
    };
    m_target.Failed += [this](const std::exception_ptr& failure) { TellTargetFailure(failure); };
    context.User.Left.Add(this, [this] { Close(); });
    context.User.Changed.Add(this, [this] { GoOn(); });
}

void SendDialog::Cancel()
{
    m_stop.request_stop();
    Render();
}

void SendDialog::Refuse(const QString& reason)
{
    Tell(reason);
    m_refusal.setRemainingTime(8s);
}

void SendDialog::Tell(const QString& text)
{
    m_status->SetText(text);
    Announce(this, text);
}

void SendDialog::TellProgress(const QString& text)
{
    if (m_refusal.hasExpired())
        m_status->SetText(text);
}

void SendDialog::RenewTarget()
{
    m_isRenewing = true;
    m_target.Refresh();
}

void SendDialog::TellTargetFailure(const std::exception_ptr& failure)
{
    if (TakeRenewal())
        return Tell(m_status->Text() + " 目标目录刷新失败：" + UserMessages::For(failure, "SendDialog"));
    Tell(ReasonFor(failure));
    GoOnAfter(failure, [this] { m_target.Refresh(); }); // and not with what was meant for another folder
}

QString SendDialog::ReasonFor(const std::exception_ptr& failure)
{
    Account& user = m_context.User;
    const bool hasExpired = user.EndIfRefused(failure, m_session.Last());
    const QString reason = UserMessages::For(failure, "SendDialog");
    if (NeedsBaidu(failure))
        user.AskForBaidu(Account::Wish::Upload, WhileOpen([this] { m_target.Refresh(); }));
    else if (NeedsQuark(failure))
        Spawn(this, BindTarget());
    else if (hasExpired && !user.IsSignedIn())
        user.SignInWanted();
    const bool isOpen = IsOfKind(failure, ErrorKind::TimeOut); // the service may have done what it doesn't answer
    return isOpen ? "网盘响应超时，尚未确认上传完成。" : reason;
}

Task<> SendDialog::BindTarget()
{
    const QuarkServices services{.Client = m_context.Client,
                                 .User = m_context.User,
                                 .Writes = m_context.Writes,
                                 .Notify = [this](const QString& text) { Tell(text); }};
    if (co_await RequireQuark(this, services)) // else it would only be asked for again
        m_target.Refresh();
}

QString SendDialog::TextOfMissing(const QStringList& files, const QString& action)
{
    constexpr int most = 10;
    if (files.isEmpty())
        return "";
    return QString("；%1 个源文件已删除或替换，未").arg(files.size()) + action + "：" +
           files.first(std::min<qsizetype>(most, files.size())).join("、").simplified() +
           (files.size() > most ? " 等" : "") + "。";
}

bool SendDialog::NeedsSession(const std::function<void()>& action)
{
    m_goOn = nullptr;
    if (m_context.User.IsSignedIn())
        return false;
    m_context.User.AskToSignIn(Account::Wish::Upload, WhileOpen(action));
    return true;
}

std::function<void()> SendDialog::WhileOpen(std::function<void()> action)
{
    return [action = std::move(action), window = QPointer<Window>(this)] {
        if (window && !window->IsClosed())
            action();
    };
}

void SendDialog::GoOnAfter(const std::exception_ptr& failure, std::function<void()> action)
{
    if (!IsUnauthorized(failure))
        return;
    m_goOn = std::move(action);
    GoOn(); // they may have been faster than the refusal
}

void SendDialog::GoOn()
{
    if (m_goOn && m_context.User.IsSignedIn())
        std::exchange(m_goOn, nullptr)();
}

}
