#include "core/workbooks/BaiduShareExcel.h"
#include "base/Files.h"
#include "core/workbooks/Sheet.h"
#include "tests/base/Failure.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

TEST(BaiduShareExcel, WritesOneRowForEachFile)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.xlsx");
    ReplaceFile(path, "an older list");
    const QString link = "https://baidu.share.tarvane.test/s/1abc";
    BaiduShareExcel::Write(path, {{"标准 <&> \"1\".pdf", "已完成", link, "0012", "2026-01-01 08:00", 1, ""},
                                  {"b", "失败", "", "", "", 3, "一\n二"}});
    const Sheet sheet = ReadWorkbook(path, 3);
    ASSERT_EQ(sheet.Rows.size(), 3u);
    EXPECT_EQ(sheet.Rows[0].Texts.at(5), "有效期至（本地时间）");
    EXPECT_EQ(sheet.Rows[1].Number, 2);
    EXPECT_EQ(
        sheet.Rows[1].Texts,
        (std::map<int, QString>{
            {1, "标准 <&> \"1\".pdf"}, {2, "已完成"}, {3, link}, {4, "0012"}, {5, "2026-01-01 08:00"}, {6, "1"}}));
    EXPECT_EQ(sheet.Rows[2].Texts.at(7), "一\n二");
    EXPECT_EQ(Failure([&] { BaiduShareExcel::Write(folder.filePath("missing/a.xlsx"), {}); }), ErrorKind::NotFound);
}

/// One character that XML can't hold would empty the rest of the list.
TEST(BaiduShareExcel, LeavesOutOnlyWhatXmlCannotHold)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.xlsx");
    const QString high = QChar(0xD83D), low = QChar(0xDE00);
    std::vector<BaiduShareExportRow> rows{
        {.Name = "a\x01\x1F\uFFFE\uFFFF\t" + low + high + "b" + high + high + low + "\uFFFD" + high},
        {.Name = QString(32'766, 'x') + "😀"}};
    for (int unit = 0; unit <= 0xFFFF; unit += 0x1000) {
        BaiduShareExportRow& row = rows.emplace_back();
        for (int i = 0; i < 0x1000; i++)
            row.Name += QChar(char16_t(unit + i));
    }
    rows.push_back({.Name = "the last one"});
    BaiduShareExcel::Write(path, rows);

    const Sheet sheet = ReadWorkbook(path, 100);
    ASSERT_EQ(sheet.Rows.size(), rows.size() + 1);
    EXPECT_EQ(sheet.Rows[1].Texts.at(1), "a\tb😀\uFFFD");
    EXPECT_EQ(sheet.Rows[2].Texts.at(1), QString(32'766, 'x'));
    EXPECT_EQ(sheet.Rows.back().Texts.at(1), "the last one");
}

}
