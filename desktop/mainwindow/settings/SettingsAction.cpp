/*
 * Turns a failed change of the settings into a message to the user. SettingsAction runs an action
 * and catches what it throws, while tasks pass their caught error to TellSettingsFailure. Both end
 * in ReasonOf, which picks the text.
 */
#include "desktop/mainwindow/settings/SettingsAction.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/shell/UserMessages.h"

namespace Quillmere {

namespace {

QString ReasonOf(const std::exception_ptr& error)
{
    const QString reason = UserMessages::For(error, "SettingsAction");
    try {
        // Rethrowing is the way to get at the type and kind of a stored exception.
        std::rethrow_exception(error);
    } catch (const Exception& failure) {
        if (failure.Kind() == ErrorKind::AccessDenied)
            return "没有权限写入或访问此位置，请选择其他文件夹。";
        // Errors worded for the user and a full disk keep the general text, which says more than
        // this one.
        if (!failure.IsForUser() && failure.Kind() != ErrorKind::DiskFull)
            return "操作失败，请检查文件夹是否可访问及是否有写入权限。";
    } catch (const std::exception&) { // nothing that the user could mend
    }
    return reason;
}

}

void SettingsAction(MainWindowState& state, const std::function<void()>& action)
{
    try {
        action();
    } catch (const std::exception&) {
        TellSettingsFailure(state, std::current_exception());
    }
}

void TellSettingsFailure(MainWindowState& state, const std::exception_ptr& error)
{
    state.NotifyFailure(ReasonOf(error));
}

}
