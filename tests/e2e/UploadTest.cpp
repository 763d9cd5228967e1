#include "base/Files.h"
#include "tests/e2e/TlsSample.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

/// The service checks what comes against the digests that were announced.
TEST(Upload, ReachesBothDrivesOverRealConnections)
{
    TlsSample sample;
    BindQuark(sample.Client.Requests(), "s");
    const QTemporaryDir folder;
    const QString path = folder.filePath("上传.bin");
    ReplaceFile(path, QByteArray("\0\r\n--", 5).repeated(2'000'000)); // three parts
    const CurrentSession session = [] { return "s"; };
    sample.Client.DriveOf("baidu").Upload(session, {.Path = path}, {});
    EXPECT_EQ(sample.Client.CloudFiles("s", "root", "上传.bin", 0, {}).Items.size(), 1);
    sample.Client.DriveOf("quark").Upload(session, {.Path = path}, {});
    EXPECT_EQ(sample.Client.QuarkFiles("s", {.Text = "上传.bin"}, {}).Items.size(), 1);
}

}
