/*
 * Signs a user in and out and shows who is signed in. `Login` trades an email address and a
 * password for a session token and saves it in `program.Session`. `WhoAmI` sends the saved session
 * along, and `Logout` ends it at the service before it clears the local one.
 */
#include "base/Text.h"
#include "cli/CliException.h"
#include "cli/Commands.h"
#include "cli/Password.h"
#include "cli/Program.h"
#include "core/LibraryClient.h"

#include <QScopeGuard>

namespace Quillmere {

namespace {

struct LogoutResult
{
    bool SignedOut = true;

    RECORD(LogoutResult, SignedOut)
};

}

void Login(Program& program, const Arguments& arguments)
{
    EmailAccountRequest request{.Email = arguments.Positionals()[0]};
    // Set up before the password is read, so that it is wiped on every way out, exceptions
    // included.
    const auto wiping = qScopeGuard([&] { Wipe(request.Password); });
    if (request.Email.size() < 3 || request.Email.size() > 254 || !request.Email.contains('@'))
        throw CliException::Usage("请提供有效的邮箱地址。");
    request.Password = arguments.Has("--password-stdin") ? ReadPasswordFromPipe(program)
                                                         : ReadPasswordFromTerminal(program, arguments);
    if (request.Password.isEmpty())
        throw CliException::Usage("请输入密码。");
    const LoginPoll answer = program.Client.EmailAccount("login", request, {}, program.Stop);
    // Nothing is saved unless all three hold; the dereference of `answer.User` below relies on
    // this.
    if (answer.Status != "authorized" || answer.SessionToken.isEmpty() || !answer.User)
        throw CliException("LOGIN_NOT_AUTHORIZED", "该邮箱账号未能建立会话。", 3);
    program.Session.Save(answer.SessionToken);
    program.Output.Write(*answer.User);
}

void WhoAmI(Program& program, const Arguments&)
{
    program.Output.Write(program.Client.Me(program.RequireSession(), program.Stop));
}

void Logout(Program& program, const Arguments&)
{
    // Without a saved session there is nothing to end, and the command still reports success.
    if (const QString session = program.Session.Load(); !session.isEmpty()) {
        try {
            program.Client.LogOut(session, program.Stop);
        } catch (const LibraryException& error) {
            // Any other failure leaves before the session is cleared, so the user can try again.
            if (error.ResponseStatus != 401) // the service has ended the session already
                throw;
        }
        program.Session.ClearIfCurrent(session);
    }
    program.Output.Write(LogoutResult());
}

}
