/*
 * Grabs pixels from a shown window to check that an avatar takes the middle of a picture, crops it
 * to a circle and falls back to its symbol, and checks how quotas are worded.
 */
#include "desktop/panels/AccountVisuals.h"

#include "tests/ui/Hands.h"
#include "ui/Theme.h"
#include "ui/Window.h"

#include <QBuffer>
#include <QPainter>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

/// A red picture with a green square in the middle.
QByteArray Picture(QSize size)
{
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(Qt::red);
    const int side = std::min(size.width(), size.height());
    // The painter is a temporary that ends with this statement, so nothing paints on the image any
    // more when it is saved.
    QPainter(&picture).fillRect((size.width() - side) / 2, (size.height() - side) / 2, side, side, Qt::green);
    QBuffer file;
    picture.save(&file, "PNG");
    return file.data();
}

}

TEST(AccountAvatarView, ShowsTheMiddleOfThePictureInACircle)
{
    auto* view = new AccountAvatarView(36);
    Window window({.Size = {36, 36}}, new Border({.Background = Colors::White}, view));
    window.Show();
    const auto pixels = [&] {
        Settle();
        const QImage shown = window.grab().toImage();
        // A corner outside the circle, a point near its left edge, and its centre. Squeezed
        // instead of cropped, the 300 pixel wide picture would show its column 25 at x = 3, which
        // is red.
        return std::vector{shown.pixelColor(0, 0), shown.pixelColor(3, 18), shown.pixelColor(18, 18)};
    };
    const auto symbol = pixels();
    EXPECT_TRUE(AccountAvatarView::Read("no picture").isNull());
    EXPECT_TRUE(AccountAvatarView::Read(Picture({2049, 8})).isNull());
    view->SetPicture(AccountAvatarView::Read(Picture({300, 200})));
    const std::vector<QColor> round = {Colors::White, Qt::green, Qt::green};
    EXPECT_EQ(pixels(), round);
    view->SetPicture({});
    EXPECT_EQ(pixels(), symbol);
}

TEST(AccountVisuals, TellQuotas)
{
    EXPECT_EQ(AccountVisuals::RemainingQuota(0, 5, "份"), "0/5 份");
    EXPECT_EQ(AccountVisuals::RemainingQuota(3, {}, "份"), "待查询");
}

}
