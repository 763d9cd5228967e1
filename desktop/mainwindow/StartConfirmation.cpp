#include "desktop/mainwindow/StartConfirmation.h"

#include "updates/StartToken.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

QString Describe(ErrorKind failure)
{
    return failure == ErrorKind::AccessDenied ? "没有权限写入启动确认，请检查安装目录权限。"
                                              : "无法写入启动确认，更新程序可能恢复上一版本。请检查安装目录权限。";
}

}

void StartConfirmation::Confirm()
{
    if (m_launch.Root.isEmpty() || m_launch.Token.isEmpty() || std::exchange(m_isConfirmed, true))
        return;
    Spawn(this, Write());
    if (m_launch.HasRecovered)
        m_state.NotifyFailure("更新未能完成，已恢复原有版本。你的本地数据未修改。");
}

/// Writes the confirmation, again and again until that succeeds: a disk that is full now may have room soon.
Task<> StartConfirmation::Write()
{
    for (bool isTold = false;; isTold = true) {
        std::optional<ErrorKind> failure;
        try {
            co_await For(this, ToItsEnd(&StartToken::Confirm, StartToken(m_launch.Root, m_launch.Token)));
            co_return;
        } catch (const Exception& error) {
            failure = error.Kind();
        }
        if (!isTold)
            m_state.NotifyFailure(Describe(*failure));
        co_await Delay(this, 2s);
    }
}

}
