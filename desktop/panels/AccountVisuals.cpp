/*
 * Makes the small pieces that show an account: role names, quota texts, status icons, labels and a
 * round avatar. A picture's bytes go through `Read`, which decodes them and cuts out the circle,
 * and the result goes to `SetPicture`. A null picture passes through `Read` unchanged and makes
 * the view show its symbol.
 */
#include "desktop/panels/AccountVisuals.h"

#include "ui/Icon.h"
#include "ui/Image.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"

#include <QPainter>

namespace Quillmere {

namespace {

constexpr int PictureSize = 96;
constexpr int LongestSide = 2048;

/// The middle of the picture, cut out as a circle.
QImage Rounded(const QImage& picture)
{
    // A picture of 300 by 200 gives a side of 200 and a square that starts at (50, 0).
    const int side = std::min(picture.width(), picture.height());
    const QRect middle((picture.width() - side) / 2, (picture.height() - side) / 2, side, side);
    QImage round(PictureSize, PictureSize, QImage::Format_ARGB32_Premultiplied);
    // A new `QImage` has undefined pixels, and the corners outside the circle are never painted.
    round.fill(Qt::transparent);
    QPainter painter(&round);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(picture.copy(middle).scaled(round.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    painter.drawEllipse(round.rect());
    return round;
}

Element* Symbol(int size)
{
    return new Border({.Radius = size / 2, .Background = Colors::SelectedBack},
                      new Icon(AppIconKind::User, size * 5 / 8, Colors::Accent));
}

}

QString AccountVisuals::Role(const QString& badge)
{
    return badge == "super_admin" ? "超级管理员" : badge == "admin" ? "管理员" : QString();
}

QString AccountVisuals::RemainingQuota(std::optional<int> remaining, std::optional<int> limit, const QString& unit)
{
    // Both numbers must be known. A remaining 0 counts as known and shows as "0/5". The unit is
    // filled in last, so a percent sign in it can't be taken for a placeholder.
    return remaining && limit ? QString("%1/%2 %3").arg(*remaining).arg(*limit).arg(unit) : "待查询";
}

Icon* AccountVisuals::StatusIcon()
{
    return new Icon(AppIconKind::History, 20, Colors::Secondary, {.V = Center});
}

void AccountVisuals::Status(Icon& icon, bool isDone, bool isWarning)
{
    // Done wins over a warning when both are set.
    icon.Apply(AppIcons::ForStatus(isDone, isWarning), isDone      ? Colors::Success
                                                       : isWarning ? Colors::Warning
                                                                   : Colors::Secondary);
}

TextBlock* AccountVisuals::Label(const QString& text, int size)
{
    return new TextBlock(text, {.FontSize = size, .Foreground = Colors::Text});
}

AccountAvatarView::AccountAvatarView(int size)
    : ContentElement(ElementKind::Custom, {.Size = {size, size}, .V = Center}, Symbol(size)), m_size(size)
{
}

void AccountAvatarView::SetPicture(const QImage& picture)
{
    SetContent(picture.isNull() ? Symbol(m_size) : new Image(picture));
}

QImage AccountAvatarView::Read(const QByteArray& file)
{
    const QImage picture = ReadPicture(file, LongestSide);
    // `Rounded` would make a blank but non-null picture out of a null one, and the symbol would
    // then not come back.
    return picture.isNull() ? picture : Rounded(picture);
}

}
