/*
 * Turns a shared record into the texts, colour and report permission that a list shows. Whatever
 * concerns the status goes through one lookup, which returns a reference to a constant entry.
 * Callers recognise a status by the address of that entry, so entries must not be copied on the
 * way.
 */
#include "desktop/mainwindow/usershares/UserShareItems.h"

#include "core/service/UserShareRecords.h"
#include "ui/Theme.h"

#include <QDateTime>
#include <QTimeZone>

#include <algorithm>

namespace Quillmere {

namespace {

struct Status
{
    const char* Availability;
    const char* Text;
    QColor Color;
};

constexpr Status Unchecked{"unchecked", "待核验", Colors::Warning};
constexpr Status Withdrawn{"", "已停用", Colors::Error};
// The verified entry has to stay first: `StatusNote` and `CanReport` compare with `&Statuses[0]`.
constexpr Status Statuses[] = {{"accessible", "链接已核验", Colors::Success},
                               {"code_required", "提取码待修正", Colors::Warning},
                               {"expired", "已失效", Colors::Error}};

const Status& StatusOf(const UserShareItem& share)
{
    // A rejection outranks availability: a rejected share that is still "accessible" reads 已停用.
    if (share.ReviewStatus == "rejected")
        return Withdrawn;
    const auto* status =
        std::ranges::find_if(Statuses, [&](const Status& one) { return share.Availability == one.Availability; });
    return status == std::end(Statuses) ? Unchecked : *status;
}

}

QString ProviderText(const UserShareItem& share)
{
    return share.Provider == "baidu" ? "百度网盘" : "夸克网盘";
}

QString StatusText(const UserShareItem& share)
{
    return StatusOf(share).Text;
}

QColor StatusColor(const UserShareItem& share)
{
    return StatusOf(share).Color;
}

QString StatusNote(const UserShareItem& share)
{
    const Status& status = StatusOf(share);
    const bool isSaid = &status == &Statuses[0] || &status == &Withdrawn || share.VerificationNote == "等待自动核验";
    return isSaid ? "" : share.VerificationNote;
}

QString SharedOnText(const UserShareItem& share)
{
    const QDateTime time = QDateTime::fromString(share.SharedOn, Qt::ISODateWithMs);
    // A time that names its offset is moved to UTC+8, so 2024-05-01T18:30:00Z gives 2024-05-02.
    // Without an offset, or when unreadable, the text is returned unchanged.
    const bool hasOffset = time.isValid() && time.timeSpec() != Qt::LocalTime;
    return hasOffset ? time.toOffsetFromUtc(8 * 3600).toString("yyyy-MM-dd") : share.SharedOn;
}

bool CanReport(const UserShareItem& share)
{
    return !share.IsMine && &StatusOf(share) == &Statuses[0];
}

}
