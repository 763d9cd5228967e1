/*
 * Turns the state of the account and its drives into the texts that the panel shows. The methods
 * only read their fields, and missing data leads to a text that says why.
 */
#include "desktop/panels/account/AccountPresentation.h"

#include "core/service/Display.h"

namespace Quillmere {

namespace {

// With 3 used and 7 free, a total of 10 fits and 12 doesn't. The signs and the order are checked
// first, so the subtraction can't overflow.
bool IsConsistent(const AccountStorage& storage)
{
    return storage.UsedBytes >= 0 && storage.FreeBytes >= 0 && storage.TotalBytes >= storage.UsedBytes &&
           storage.TotalBytes - storage.UsedBytes == storage.FreeBytes;
}

}

QString DriveConnection::Status() const
{
    switch (State) {
    case Phase::Reading: return "正在读取…";
    case Phase::Unbound: return "未连接";
    case Phase::Bound: return "已连接";
    case Phase::Expired: return "授权已过期";
    case Phase::Unavailable: return "状态暂不可用";
    }
    return "";
}

QString DriveConnection::Action() const
{
    return State == Phase::Unbound ? "连接" : State == Phase::Expired ? "重新授权" : "";
}

bool DriveConnection::KnowsCapacity() const
{
    return Storage && IsConsistent(*Storage);
}

QString DriveConnection::Capacity() const
{
    if (KnowsCapacity())
        return QString("已使用 %1  ·  剩余 %2  ·  总容量 %3")
            .arg(Display::Capacity(Storage->UsedBytes), Display::Capacity(Storage->FreeBytes),
                 Display::Capacity(Storage->TotalBytes));
    // Reading comes before the expired state, so a read in progress is what the user sees.
    return IsReadingStorage          ? "正在读取容量…"
           : State == Phase::Expired ? "重新授权后可查看容量。"
                                     : "容量暂不可用，请刷新后重试。";
}

QString AccountPresentation::Subtitle() const
{
    if (!User)
        return "登录后查看账户权益";
    if (User->Email.isEmpty())
        return "尚未设置登录邮箱";
    return User->Email + (User->EmailVerified ? " · 已验证" : " · 未验证");
}

QString AccountPresentation::WalletStatus() const
{
    if (!User)
        return "登录后可查看会员和券余额。";
    if (Wallet)
        return "";
    return IsWalletUnavailable ? "权益暂时无法读取，请刷新。" : "正在读取权益…";
}

}
