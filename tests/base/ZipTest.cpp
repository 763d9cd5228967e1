#include "base/Zip.h"
#include "tests/base/Failure.h"

#include <gtest/gtest.h>

namespace Quillmere {

TEST(Zip, GivesBackWhatWasPutIn)
{
    const QByteArray large(3'000'000, 'x');
    const QByteArray container = MakeZip({{"目录/文件.txt", large}, {"b", ""}, {"c", "c", true}});
    EXPECT_LT(container.size(), 10'000);
    ZipReader reader(container, {.Files = 3, .Bytes = 3'000'001});
    ASSERT_EQ(reader.Entries().size(), 3u);
    EXPECT_EQ(reader.Entries()[0].Name, "目录/文件.txt");
    EXPECT_TRUE(reader.Entries()[0].IsFile && !reader.Entries()[0].IsProgram && reader.Entries()[2].IsProgram);
    EXPECT_EQ(reader.Read("目录/文件.txt"), large);
    EXPECT_EQ(reader.Read("b"), "");
    EXPECT_EQ(reader.Read("C"), std::nullopt);
    EXPECT_THROW(reader.Read("目录/文件.txt"), ZipLimitException) << "the limit holds for all that is read";

    EXPECT_THROW(ZipReader(container, {.Files = 2, .Bytes = 3'000'001}), ZipLimitException);
    EXPECT_THROW(ZipReader(container, {.Files = 3, .Bytes = 3'000'000}), ZipLimitException);
}

TEST(Zip, BelievesNoDirectory)
{
    QByteArray container = MakeZip({{"a", QByteArray(1'000'000, 'x')}});
    const auto read = [&] { ZipReader(container, {.Files = 1, .Bytes = 2'000'000}).Read("a"); };
    const qsizetype size = container.indexOf("PK\x01\x02") + 24; // of the file, as the directory has it
    for (const char byte : {'\0', '\xFF'}) {
        container[size] = byte;
        EXPECT_EQ(Failure(read), ErrorKind::InvalidData) << "smaller or larger than it says";
    }
    container = "PK";
    EXPECT_EQ(Failure(read), ErrorKind::InvalidData);
}

}
