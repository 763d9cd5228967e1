/*
 * Checks how a free name is found in a target folder: by TransferName in a given set, and by
 * TargetNames in a listing that it keeps for a while. Case makes no difference, and numbers start
 * at (1). A counter and a test clock show when the folder is read again.
 */
#include "core/pipelines/TargetNames.h"

#include "tests/core/ServiceFixture.h"

namespace Quillmere {

TEST(TransferName, IsTheFirstFreeOne)
{
    // 251 + 4 = 255 units, so " (1)" fits only if the stem shrinks to 247. The emoji takes two
    // UTF-16 units, and a cut at 247 would halve it, so it goes entirely.
    const QString emoji = "😀", longName = QString(251, 'a') + ".pdf";
    const std::tuple<QStringList, QString, QString> cases[] = {
        {{}, "a.pdf", "a.pdf"},
        {{"a.PDF"}, "A.pdf", "A (1).pdf"},
        {{"a.pdf", "A (1).pdf"}, "a.pdf", "a (2).pdf"},
        {{"notes"}, "notes", "notes (1)"},
        {{longName}, longName, QString(247, 'a') + " (1).pdf"},
        {{QString(246, 'a') + emoji + "aaa.pdf"},
         QString(246, 'a') + emoji + "aaa.pdf",
         QString(246, 'a') + " (1).pdf"},
    };
    for (const auto& [others, wanted, name] : cases) {
        QSet<QString> taken;
        for (const QString& other : others)
            taken.insert(other.toCaseFolded());
        EXPECT_EQ(TransferName(taken, wanted), name);
    }
    // The extension has 252 units; " (1)" makes that 256 even without a stem, so no numbered name
    // fits into 255.
    const QString onlyExtension = "a." + QString(251, 'x');
    EXPECT_EQ(ServiceFixture::Refusal([&] { TransferName({onlyExtension}, onlyExtension); }).Code,
              "CLOUD_INVALID_NAME");
}

TEST(TargetNames, ListAFolderOnceAMinute)
{
    const TestClock time;
    int reads = 0;
    std::vector<CloudFile> files{{.Name = "a"}};
    const FolderListing listing{.Read =
                                    [&](const QString&, int, const QString&) {
                                        reads++;
                                        return FolderPage{.Items = files};
                                    },
                                .TooMany = {"", ""},
                                .BrokenPages = {"", ""}};
    TargetNames names(listing, time);
    EXPECT_EQ(names.Choose("root", "a"), "a (1)");
    // "a (1)" was only handed out and is not in the listing, but counts as taken.
    EXPECT_EQ(names.Choose("root", "A"), "A (2)");
    EXPECT_EQ(names.Choose("root", "b"), "b");
    EXPECT_EQ(reads, 1);
    time.Wait(std::chrono::minutes(2), {});
    files.push_back({.Name = "c"});
    EXPECT_EQ(names.Choose("root", "c"), "c (1)");
    EXPECT_EQ(reads, 2);
}

}
