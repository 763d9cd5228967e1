/*
 * Checks the icons' outlines both as geometry and as drawn pixels. Geometry supplies a shape in
 * grid units, Draw renders it at a pixel size, and FirstSharpColumn finds where the drawing
 * becomes fully opaque. The other tests compare table entries and parsed path data with known
 * values.
 */
#include "ui/icons/AppIcons.h"

#include "base/Errors.h"
#include "ui/icons/PixelFit.h"
#include "ui/icons/SvgPath.h"

#include <QImage>
#include <QPainter>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

using AppIcons::Geometry;

QImage Draw(AppIconKind icon, int size)
{
    QImage image(size, size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    DrawShape(painter, Geometry(icon), size, Qt::black);
    return image;
}

// The first column that the stroke covers whole, at half of the height.
int FirstSharpColumn(const QImage& image)
{
    // Black on a transparent ground makes alpha the coverage. The result is the image's width when
    // no pixel of the row is opaque.
    int x = 0;
    while (x < image.width() && qAlpha(image.pixel(x, image.height() / 2)) < 255)
        ++x;
    return x;
}

TEST(AppIcons, EveryIconLiesWithinTheGrid)
{
    // A stroke reaches half its width beyond its path, so paths must keep that far from the edge.
    const double margin = AppIcons::StrokeWidth / 2;
    const QRectF grid = QRectF(0, 0, AppIcons::GridSize, AppIcons::GridSize).adjusted(margin, margin, -margin, -margin);
    for (int icon = 0; icon < AppIcons::Count; ++icon) {
        const QRectF bounds = Geometry(AppIconKind(icon)).boundingRect();
        EXPECT_TRUE(grid.contains(bounds)) << icon;
        // A box centred at (12.5, 11) counts 0.5 + 1 = 1.5 and passes; one at (13, 13) counts 2
        // and fails.
        EXPECT_LT(std::abs(bounds.center().x() - 12) + std::abs(bounds.center().y() - 12), 2) << icon;
    }
}

TEST(AppIcons, TheTableFollowsTheEnumeration)
{
    EXPECT_EQ(AppIcons::Define(AppIconKind::StarFilled).Label, "已收藏");
    EXPECT_EQ(AppIcons::Define(AppIconKind::Warning).Color, "#B45309");
    EXPECT_EQ(AppIcons::Define(AppIconKind::Trash).Label, "删除");
    EXPECT_EQ(AppIcons::Define(AppIconKind::FilePresentation).Label, "演示文稿");
}

TEST(AppIcons, PathDataBecomesAShape)
{
    QPainterPath plus(QPointF(12, 5));
    plus.lineTo(12, 19);
    plus.moveTo(5, 12);
    plus.lineTo(19, 12);
    // Painter paths with different fill rules are unequal, even if their lines agree.
    plus.setFillRule(Qt::WindingFill);
    EXPECT_EQ(ReadSvgPath("M12 5V19 M5 12H19"), plus);
    // The relative form goes from (12, 5) down 14 to (12, 19), by (-7, -7) to (5, 12), then right
    // 14 to (19, 12). A minus sign also separates two numbers.
    EXPECT_EQ(ReadSvgPath("m12 5v14m-7-7h14"), plus);
    EXPECT_THROW(ReadSvgPath("nothing"), Exception);
}

TEST(AppIcons, SmallIconsAreSharpAndSymmetric)
{
    for (const int size : {16, 18, 20, 24, 32, 40, 48}) {
        const QImage pause = Draw(AppIconKind::Pause, size);
        const int left = FirstSharpColumn(pause);
        EXPECT_LT(left, size / 2) << size;
        EXPECT_EQ(left, FirstSharpColumn(pause.mirrored(true, false))) << size;
        EXPECT_LT(FirstSharpColumn(Draw(AppIconKind::Plus, size)), size) << size;
    }
}

}
}
