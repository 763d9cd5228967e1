/*
 * Feeds small pictures made in memory to ReadPicture and tells from the result, an image of the
 * expected size or a null one, what it takes and what it refuses.
 */
#include "ui/Image.h"

#include <QBuffer>
#include <QImageWriter>

#include <gtest/gtest.h>

namespace Quillmere {

TEST(Image, IsRefusedWhenASideIsTooLong)
{
    QByteArray file;
    QBuffer buffer(&file);
    ASSERT_TRUE(QImage(20, 10, QImage::Format_RGB32).save(&buffer, "PNG"));
    // The limit itself is allowed: the longer side is 20, so 20 passes and 19 doesn't.
    EXPECT_EQ(ReadPicture(file, 20).size(), QSize(20, 10));
    EXPECT_TRUE(ReadPicture(file, 19).isNull());
    EXPECT_TRUE(ReadPicture("no picture").isNull());
}

TEST(Image, IsRefusedWhenItGoesOverItselfForEver)
{
    QBuffer file;
    QImageWriter writer(&file, "JPG");
    writer.setProgressiveScanWrite(true);
    ASSERT_TRUE(writer.write(QImage(20, 10, QImage::Format_RGB32)));
    // FF DA opens a scan in a JPEG and the last two bytes end the file, so further scans have to
    // go in before them.
    const QByteArray start = "\xFF\xDA", scans = file.data().chopped(2), end = file.data().last(2);
    const QByteArray last = scans.sliced(scans.lastIndexOf(start));
    // Repeats the last scan until there are count in all.
    const auto withScans = [&](qsizetype count) { return scans + last.repeated(count - scans.count(start)) + end; };
    EXPECT_FALSE(ReadPicture(withScans(100)).isNull());
    EXPECT_TRUE(ReadPicture(withScans(101)).isNull());
}

TEST(Image, IsTakenOnlyWhenItHoldsNothingButPixels)
{
    for (const char* format : {"PNG", "JPG", "BMP"}) {
        QByteArray file;
        QBuffer buffer(&file);
        ASSERT_TRUE(QImage(20, 10, QImage::Format_RGB32).save(&buffer, format));
        EXPECT_EQ(ReadPicture(file).size(), QSize(20, 10)) << format;
    }
    const QByteArray drawing = "<svg xmlns='http://www.w3.org/2000/svg' width='20' height='10'><rect/></svg>";
    EXPECT_TRUE(ReadPicture(drawing).isNull()) << "it can name the user's files";
}

}
