/*
 * Binds and unbinds the signed-in user's Quark drive. QuarkAccountDialog reads the account first
 * and, by its status, either opens the question that unbinds the drive or goes on to BindQuark.
 * RequireQuark puts BindQuark between two reads of the account, to learn whether it brought a
 * drive. The unbinding consists of a write and a separate check, and both judge the account they
 * get back by StatusAfterUnbinding. QuarkServices holds references to the account and the remote
 * writes, so these must outlive the tasks started here.
 */
#include "desktop/panels/account/QuarkAccount.h"

#include "core/LibraryClient.h"
#include "core/quark/QuarkAccountRecords.h"
#include "core/quark/QuarkBindingFlow.h"
#include "desktop/panels/RemoteWriteDialog.h"
#include "desktop/panels/account/LoginDialog.h"
#include "desktop/shell/Account.h"
#include "desktop/shell/UserMessages.h"

namespace Quillmere {

namespace {

/// How the unbinding has ended. Only the service's own word counts.
DialogStatus StatusAfterUnbinding(const QuarkAccount& account)
{
    // With "bound" or any other status the outcome is Unknown rather than failed, and the user is
    // told to refresh the account and try again.
    return account.Status == "unbound" ? DialogStatus::Completed : DialogStatus::Unknown;
}

Task<RemoteWriteResult> Unbind(std::shared_ptr<LibraryClient> client, CurrentSession session,
                               std::function<void()> tell)
{
    const auto told = qScopeGuard(tell); // also when the answer was lost
    const DialogStatus status = StatusAfterUnbinding(co_await ToItsEnd(&LibraryClient::QuarkUnbind, client, session()));
    co_return {status,
               status == DialogStatus::Completed ? "操作成功：已解除绑定。" : "解绑结果待确认，请刷新账户后再试。"};
}

// Reads the account and changes nothing, so it can be repeated; it reaches Completed by the same
// test as the write itself.
Task<DialogStatus> Verify(std::shared_ptr<LibraryClient> client, CurrentSession session)
{
    co_return StatusAfterUnbinding(co_await ToItsEnd(&LibraryClient::GetQuarkAccount, client, session()));
}

RemoteWriteOptions UnbindingOf(const QString& nickname, const QuarkServices& services)
{
    // Taken once, when the question is made; the write and the check both capture this copy
    // instead of asking the account again.
    const UserSession session = services.User.Session();
    return {.Title = "解绑夸克网盘 · " + nickname,
            .Description = "确认解除Tarvane绑定？网盘文件不会删除。如需撤销设备授权，请前往夸克 App 的授权管理。",
            .ConfirmText = "确认解绑",
            .IsDangerous = true,
            .User = services.User,
            .Write = [=, client = services.Client, tell = services.User.TellerOf("quark")](
                         const QString&, const QString&) { return Unbind(client, session, tell); },
            .Notify = services.Notify,
            .KeyFor = [=, user = services.User.User()->Id](const QString&) -> RemoteWriteKey {
                // The key is made of the user and the drive's nickname and ignores the argument,
                // so the same drive of the same user gives the same key.
                return {.User = user, .Provider = "quark", .Operation = "unbind", .Target = nickname, .Name = ""};
            },
            .Verify = [=, client = services.Client](const QString&) { return Verify(client, session); }};
}

/// Whether the account has a Quark drive. False without an answer: whoever waits for the drive can try again.
Task<bool> IsBound(Window* owner, QuarkServices services)
{
    try {
        const QuarkAccount account =
            co_await OnWorker(owner, &LibraryClient::GetQuarkAccount, services.Client, services.User.Token());
        co_return account.Status == "bound";
    } catch (const std::exception&) {
        co_return false;
    }
}

}

Task<> BindQuark(Window* owner, QuarkServices services)
{
    if (!services.User.IsSignedIn()) {
        services.User.SignInWanted();
        co_return;
    }
    const auto flow = std::make_shared<QuarkBindingFlow>(services.Client, services.User.Session());
    co_await For(owner,
                 (new LoginDialog(owner, {.Texts = LoginTexts::Quark, .Flow = flow, .Left = services.User.Stop()}))
                     ->ShowModal());
    // Told however the dialog ended, since it can close without the answer that the drive is
    // bound.
    services.User.DriveChanged("quark");
}

Task<bool> RequireQuark(Window* owner, QuarkServices services)
{
    const Task<bool> wasBound = IsBound(owner, services); // asked beside the sign-in, which mustn't wait for it
    co_await BindQuark(owner, services);
    // A drive bound before gives false without a second read. Unbound and then bound gives true; a
    // dialog closed with nothing bound gives false.
    co_return !co_await wasBound && co_await IsBound(owner, services);
}

Task<> QuarkAccountDialog(Window* owner, QuarkServices services)
{
    if (!services.User.IsSignedIn()) {
        services.User.SignInWanted();
        co_return;
    }
    const StillMine mine(owner, {services.User.Stop()});
    // Kept so that EndIfRefused gets the very token the request was sent with.
    const QString token = services.User.Token();
    std::optional<QuarkAccount> account;
    std::exception_ptr failure;
    try {
        account = co_await OnWorker(owner, &LibraryClient::GetQuarkAccount, services.Client, token, mine.Stop());
    } catch (const std::exception&) {
        // Held until after the check of `mine`, so that nobody is told of a failure that belongs
        // to a user who has left.
        failure = std::current_exception();
    }
    if (!mine)
        co_return;
    if (!account) {
        if (!services.User.EndIfRefused(failure, token))
            services.Notify(UserMessages::For(failure, "QuarkAccountDialog"));
    } else if (account->Status == "bound") {
        DialogFrame::Remote(owner, services.Writes, UnbindingOf(account->Nickname, services));
    } else {
        co_await BindQuark(owner, services);
    }
}

}
