/*
 * Checks the words shown for statuses, sizes and kinds of files. The functions under test turn
 * values into text, so most cases compare a value with its wording. The status case is the
 * exception in that it fills one summary step by step, which makes the order of its lines matter.
 */
#include "core/service/Display.h"

#include "core/service/CloudFiles.h"
#include "core/service/Documents.h"
#include "core/service/SubmissionDisplay.h"

#include <QLocale>

#include <gtest/gtest.h>

namespace Quillmere {

TEST(Display, WordsStatuses)
{
    DocumentSummary summary;
    // Changes only the status of the shared summary. Whatever the case sets between calls, such as
    // ReplacedBy, stays for the later ones.
    const auto toolTip = [&](const char* status) {
        summary.DocumentStatus = status;
        return Display::StatusToolTip(summary);
    };
    // Codes are matched with their case, so "Current" is worded like a missing status.
    EXPECT_EQ(Display::Status("Current") + Display::Status({}), "待核实待核实");
    EXPECT_EQ(toolTip("withdrawn"), "已废止");
    EXPECT_EQ(toolTip("unknown"), "该资料的状态尚未核实，请以发布机构的信息为准。");
    EXPECT_EQ(toolTip("superseded"), "已被替代，替代标准号待核实。");
    summary.ReplacedBy = {"GB 1", "GB 2"};
    EXPECT_EQ(toolTip("superseded"), "由 GB 1、GB 2 替代");
    // A blank date counts as none and adds nothing to the text.
    summary.EffectiveOn = " ";
    EXPECT_EQ(toolTip("upcoming"), "即将实施");
    summary.EffectiveOn = "2025-07-01";
    EXPECT_EQ(toolTip("upcoming"), "即将实施 · 实施日期 2025-07-01");
    // The status is still "upcoming" from the call before.
    EXPECT_EQ(Display::ListStatus(summary), "即将实施");
    // A pending file outranks the status: it replaces it in the list and precedes it in the tool
    // tip.
    summary.IngestionStatus = "pending_ingest";
    EXPECT_EQ(toolTip("current"), "待入库：尚无已核验文件，暂不可下载。标准状态：现行");
    EXPECT_EQ(Display::ListStatus(summary), "待入库");
    EXPECT_EQ(SubmissionDisplay::Status("duplicate"), "已收录（重复内容）");
    EXPECT_EQ(SubmissionDisplay::Status("Duplicate") + SubmissionDisplay::Status({}), "处理中处理中");
}

TEST(Display, WordsSizes)
{
    constexpr qint64 Giga = 1 << 30;
    // The unit is chosen before rounding, so 1,048,575 bytes are 1024 KB and not 1 MB. 1280 bytes
    // are 1.25 KB, rounded up to 1.3. MB is the largest unit here.
    const std::pair<qint64, const char*> sizes[] = {
        {-5, "-5 B"},           {1023, "1023 B"},    {1024, "1 KB"},        {1280, "1.3 KB"},
        {1'048'575, "1024 KB"}, {1'048'576, "1 MB"}, {5 * Giga, "5120 MB"}, {1536, "1.5 KB"},
    };
    for (const auto& [bytes, text] : sizes)
        EXPECT_EQ(Display::Size(bytes), text);
    EXPECT_EQ(Display::Size({}), "—");
    EXPECT_EQ(Display::Capacity(Giga - 1), "1024 MB");
    // Capacities go on to GB and TB with two decimals: 1.25 and 0.01 make 1.26.
    EXPECT_EQ(Display::Capacity(Giga * 5 / 4 + Giga / 100), "1.26 GB");
    EXPECT_EQ(Display::Capacity(Giga * 1024), "1 TB");
    // The default locale belongs to the whole process, so it is put back for the other tests.
    const QLocale before;
    QLocale::setDefault(QLocale::German);
    EXPECT_EQ(Display::Size(1536) + Display::Size(2000 * Giga), "1,5 KB2048000 MB");
    QLocale::setDefault(before);
}

TEST(CloudFile, TellsItsKind)
{
    // The kind is what follows the last dot, in capitals. A dot before a slash or backslash
    // belongs to a folder, and one at the end has nothing after it.
    const std::pair<const char*, const char*> names[] = {
        {"Photo.JpEg", "JPEG 文件"},
        {"a.tar.gz", "GZ 文件"},
        {".gitignore", "GITIGNORE 文件"},
        {"README", "文件"},
        {"notes.", "文件"},
        {"a.b/c", "文件"},
        {"a.b\\c", "文件"},
        {"", "文件"},
    };
    for (const auto& [name, kind] : names)
        EXPECT_EQ(CloudFile{.Name = name}.Kind(), kind) << name;
    EXPECT_EQ((CloudFile{.Name = "a.pdf", .IsDirectory = true}.Kind()), "文件夹");
}

}
