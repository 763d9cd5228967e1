#include "cli/Program.h"

#include "cli/CliException.h"
#include "cli/Commands.h"
#include "cli/Failures.h"

namespace Quillmere {

int Program::Run(const QStringList& words)
{
    try {
        RunCommand(*this, words);
        return 0;
    } catch (...) {
        CliError error = Describe(std::current_exception());
        error.OperationRequestId = OperationRequestId;
        return Output.Error(error);
    }
}

QString Program::RequireSession() const
{
    const QString session = Session.Load();
    if (session.isEmpty())
        throw CliException("AUTH_REQUIRED", "请先运行 tarvane-cli auth login 登录。", 3);
    return session;
}

}
