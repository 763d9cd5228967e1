#include "core/workbooks/UserShareWorkbook.h"
#include "base/Files.h"
#include "base/Zip.h"
#include "tests/base/Failure.h"

#include <QTemporaryDir>
#include <QtEndian>

#include <gtest/gtest.h>

#include <sys/resource.h>

namespace Quillmere {

namespace {

const QString Baidu = "https://baidu.share.tarvane.test/s/1AbC_d-9",
              Quark = "https://quark.share.tarvane.test/s/a1b2c3";

/// State, message and code, and what the draft has become.
QString Told(const UserShareDraft& draft)
{
    return QStringList{QString::number(draft.Row),
                       draft.Name,
                       draft.Number,
                       draft.Link,
                       draft.Code,
                       draft.Provider,
                       draft.State,
                       draft.Message}
        .join("|");
}

const QByteArray SheetBegin = R"(<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" )"
                              R"(xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">)";

class UserShareWorkbooks : public testing::Test
{
public:
    /// A file with the parts of the template, of which some are replaced or added.
    QString WriteFile(const std::map<QString, QByteArray>& parts) const
    {
        const QString path = Folder.filePath("a.XLSX");
        QFile::remove(path);
        UserShareWorkbook::Template(path);
        ZipReader original(ReadFile(path), {.Files = 6, .Bytes = 10'000});
        std::map<QString, QByteArray> all = parts;
        for (const ZipReader::Entry& entry : original.Entries())
            all.emplace(entry.Name, *original.Read(entry.Name));
        std::vector<ZipFile> files;
        for (const auto& [name, content] : all)
            files.push_back({name, content});
        ReplaceFile(path, MakeZip(files));
        return path;
    }

    /// A sheet with these rows, each a list of texts in the columns A, B, …
    static QByteArray SheetOf(const std::vector<QStringList>& rows)
    {
        QString xml = SheetBegin + "<sheetData>";
        for (size_t row = 1; row <= rows.size(); row++) {
            xml += QString("<row r=\"%1\">").arg(row);
            for (qsizetype column = 0; column < rows[row - 1].size(); column++)
                xml += QString("<c r=\"%1%2\" t=\"inlineStr\"><is><t>%3</t></is></c>")
                           .arg(QChar(u'A' + char16_t(column)))
                           .arg(row)
                           .arg(rows[row - 1][column].toHtmlEscaped());
            xml += "</row>";
        }
        return xml.toUtf8() + "</sheetData></worksheet>";
    }

    std::vector<UserShareDraft> Read(const std::map<QString, QByteArray>& parts) const
    {
        return Workbook.Read(WriteFile(parts));
    }

    /// What the user is told of a file that can't be used.
    template <class Action>
    static QString Message(Action action)
    {
        try {
            action();
        } catch (const Exception& error) {
            return error.IsForUser() ? error.Message() : "not for users";
        }
        return "";
    }

    const QTemporaryDir Folder;
    const UserShareWorkbook Workbook{Deployment::OfBuild()};
};

const QString SheetPart = "xl/worksheets/sheet1.xml";

}

TEST_F(UserShareWorkbooks, ReadWhatLibreOfficeHasSaved)
{
    QStringList drafts;
    for (const UserShareDraft& draft : Workbook.Read(TEST_FILES "/workbooks/FilledIn.xlsx"))
        drafts += Told(draft);
    EXPECT_EQ(
        drafts,
        (QStringList{"2|混凝土结构设计规范 & 说明|GB/T 50010-2010|" + Baidu +
                         "|ab12|百度网盘|有效|格式校验通过，尚未核验链接可用性",
                     "3|钢结构设计标准|12345|" + Quark + "|4321|夸克网盘|有效|格式校验通过，尚未核验链接可用性",
                     "5|木结构设计标准|GB 50005-2017|https://evil.test/s/1AbC_d-9||—|错误|显示链接与实际跳转地址不一致",
                     "6|公式|GB 1-2020|" + Quark + "||夸克网盘|错误|请将公式转换为纯文本后重新导入",
                     "7|重复|gb/t50010—2010|" + Baidu + "|ab12|百度网盘|重复|与本批次中的相同编号、链接重复",
                     "8|缺少链接||||—|错误|名称、编号、链接不能为空"}));
}

TEST_F(UserShareWorkbooks, BeginWithATemplate)
{
    const QString path = Folder.filePath("t.xlsx");
    UserShareWorkbook::Template(path);
    EXPECT_TRUE(Workbook.Read(path).empty());
    EXPECT_EQ(Failure([&] { UserShareWorkbook::Template(path); }), ErrorKind::AlreadyExists);
}

TEST_F(UserShareWorkbooks, TakeColumnsInAnyOrder)
{
    const auto drafts =
        Read({{SheetPart, SheetOf({{"备注", "链接", "编号", "名称"}, {}, {" "}, {"x", Quark, "1", "n"}})}});
    ASSERT_EQ(drafts.size(), 1u);
    EXPECT_FALSE(drafts[0].Code.isNull()) << "the service wants a text";
    EXPECT_EQ(Told(drafts[0]), "4|n|1|" + Quark + "||夸克网盘|有效|格式校验通过，尚未核验链接可用性");
}

/// Excel keeps how Chinese and Japanese names are pronounced beside them.
TEST_F(UserShareWorkbooks, LeaveOutHowNamesArePronounced)
{
    QByteArray sheet = SheetOf({{"名称", "编号", "链接"}, {"n", "1", Quark}});
    sheet.replace("<t>n</t>",
                  "<r><rPr><b/></rPr><t>标</t></r><r><t>准</t></r><rPh sb=\"0\" eb=\"1\"><t>biāo</t></rPh>");
    EXPECT_EQ(Read({{SheetPart, sheet}})[0].Name, "标准");
    sheet = SheetOf({{"名称", "编号", "链接"}, {"n", "1", Quark}});
    sheet.replace("t=\"inlineStr\"><is><t>n</t></is>", "t=\"s\"><v>1</v>");
    const QByteArray texts = R"(<sst xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><si/><si><r>)"
                             R"(<rPr><b/></rPr><t>标</t></r><r><t>准</t></r><rPh><t>biāo</t></rPh></si></sst>)";
    EXPECT_EQ(Read({{SheetPart, sheet}, {"xl/sharedStrings.xml", texts}})[0].Name, "标准");
    EXPECT_EQ(Message([&] { Read({{SheetPart, sheet}}); }), "工作簿文本索引无效。");
}

TEST_F(UserShareWorkbooks, CheckEachLink)
{
    struct Case
    {
        QString Link;
        QString Code;
        QString Message;
        QString FinalCode = "";
    };
    const QString valid = "格式校验通过，尚未核验链接可用性", incomplete = "请填写完整的 HTTPS 网盘分享链接",
                  foreign = "仅支持百度、夸克官方域名的标准分享链接", malformed = "提取码须为 4 至 16 位字母或数字";
    const Case cases[] = {
        {Baidu, "", valid},
        {Baidu + "?pwd=ab12", "", valid, "ab12"},
        {Baidu + "?&passcode=%61b12&", "ab12", valid, "ab12"},
        {QString(Baidu).replace("test/", "test:443/"), "AB12", valid, "AB12"},
        {QString(Baidu).replace("https", "HTTPS"), "", valid},
        {Baidu + "?pwd=ab12", "AB12", "链接与提取码列不一致", "AB12"},
        {Baidu + "?pwd=ab12&pwd=ab12", "", "链接包含重复的提取码参数"},
        {Baidu + "?from=x", "", "链接包含不支持的查询参数"},
        {Baidu + "?pwd", "", "链接包含不支持的查询参数"},
        {Quark, "abc", malformed, "abc"},
        {Quark, "ab-12", malformed, "ab-12"},
        {Quark, QString(17, 'a'), malformed, QString(17, 'a')},
        {Quark.chopped(1), "", foreign},
        {"https://baidu.share.tarvane.test/s/" + QString(128, '1'), "", valid},
        {"https://baidu.share.tarvane.test/s/" + QString(129, '1'), "", foreign},
        {"https://baidu.share.tarvane.test/s/2abc", "", foreign},
        {"https://evil.test/s/1abc", "", foreign},
        {QString(Baidu).replace("https", "http"), "", incomplete},
        {QString(Baidu).replace("test/", "test:8443/"), "", incomplete},
        {QString(Baidu).replace("//", "//u@"), "", incomplete},
        {Baidu + "#a", "", incomplete},
        {Baidu + " 提取码", "", incomplete},
        {"  ", "", "名称、编号、链接不能为空"},
        {Baidu + QString(2'048, 'a'), "", "字段超过长度限制"},
    };
    for (const Case& expected : cases) {
        const UserShareDraft draft = Workbook.Validate(0, " n ", "1", expected.Link, expected.Code);
        const bool isValid = expected.Message == valid;
        EXPECT_EQ(draft.Message, expected.Message) << expected.Link.toStdString();
        EXPECT_EQ(draft.State, isValid ? "有效" : "错误");
        EXPECT_EQ(draft.Name, isValid ? "n" : " n ");
        EXPECT_EQ(draft.Code, expected.FinalCode);
        EXPECT_EQ(draft.Link, !isValid ? expected.Link : expected.Link.contains("quark") ? Quark : draft.Link);
    }
    EXPECT_EQ(Workbook.Validate(0, "n", "1", Baidu + "?pwd=ab12", "").Link, Baidu);
    EXPECT_FALSE(ToText(Workbook.Validate(0, "n", "1", Baidu, "ab12")).contains("1AbC"));
}

TEST_F(UserShareWorkbooks, TellWhyAFileCannotBeUsed)
{
    const QStringList headings{"名称", "编号", "链接"};
    std::vector<QStringList> rows(5'001);
    rows[0] = headings;
    EXPECT_TRUE(Read({{SheetPart, SheetOf(rows)}}).empty());
    rows.emplace_back();
    const auto relations = [](const QByteArray& target) {
        return R"(<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">)"
               R"(<Relationship Id="rId1" Target=")" +
               target + R"("/></Relationships>)";
    };
    const QString relationsPart = "xl/_rels/workbook.xml.rels";
    const std::pair<std::map<QString, QByteArray>, const char*> cases[] = {
        {{{SheetPart, SheetOf(rows)}}, "每次最多导入 5000 行。"},
        {{{SheetPart, SheetOf({{"名称", "编号", "链接", "名称"}})}}, "模板包含重复列。"},
        {{{SheetPart, SheetOf({{"名称", "链接"}})}}, "首行需要包含：名称、编号、链接，可选提取码。"},
        {{{"xl/VBAProject.bin", ""}}, "工作簿内容超出限制或包含宏。"},
        {{{relationsPart, relations("../../a.xml")}}, "不支持外部工作表。"},
        {{{relationsPart, relations("https://evil.test/a.xml\" TargetMode=\"External")}}, "不支持外部工作表。"},
        {{{relationsPart, relations("/xl/worksheets/Sheet1.xml")}}, "找不到第一个工作表。"},
        {{{SheetPart, "<worksheet>"}}, "无法读取工作簿，文件可能已损坏或设有密码。"},
    };
    for (const auto& [parts, message] : cases)
        EXPECT_EQ(Message([&] { Read(parts); }), message);

    const QString path = Folder.filePath("b.xlsx");
    ReplaceFile(path, "no workbook");
    EXPECT_EQ(Message([&] { Workbook.Read(path); }), "无法读取工作簿，文件可能已损坏或设有密码。");
    ReplaceFile(path, QByteArray(10 * 1024 * 1024 + 1, '\0'));
    EXPECT_EQ(Message([&] { Workbook.Read(path); }), "请选择不超过 10 MB 的 .xlsx 文件。");
    EXPECT_EQ(Message([&] { Workbook.Read(Folder.filePath("a.xls")); }), "请选择不超过 10 MB 的 .xlsx 文件。");
}

namespace {

constexpr qsizetype Megabyte = 1024 * 1024;

/// A directory of 65,000 names with the same simple digest.
QByteArray ContainerOfLikeNames()
{
    const QByteArray container = MakeZip({{QString("Ez").repeated(16), ""}});
    const qsizetype directory = container.indexOf("PK\x01\x02"), end = container.indexOf("PK\x05\x06");
    constexpr quint16 count = 65'000;
    QByteArray entries;
    for (int i = 0; i < count; i++) {
        QByteArray entry = container.sliced(directory, end - directory);
        for (int pair = 0; pair < 16; pair++)
            entry.replace(46 + 2 * pair, 2, i >> pair & 1 ? "FY" : "Ez");
        entries += entry;
    }
    QByteArray tail = container.sliced(end);
    qToLittleEndian(count, tail.data() + 8);
    qToLittleEndian(count, tail.data() + 10);
    qToLittleEndian(quint32(entries.size()), tail.data() + 12);
    return container.first(directory) + entries + tail;
}

QByteArray Repeated(const QByteArray& unit, qsizetype size)
{
    return unit.repeated(size / unit.size());
}

/// A sheet's XML with 300,000 attributes in one element.
QByteArray ManyAttributes()
{
    QByteArray xml = "<worksheet";
    for (int i = 0; i < 300'000; i++)
        xml += " a" + QByteArray::number(i) + "=\"\"";
    return xml + "/>";
}

/// Each element is looked up in all that are declared around it.
QByteArray ManyNamespaces()
{
    QByteArray xml;
    for (int level = 0; level < 90; level++) {
        xml += "<a";
        for (int i = 0; i < 90; i++)
            xml += " xmlns:n" + QByteArray::number(10'000 + level * 90 + i) + "=\"u\"";
        xml += ">";
    }
    return xml + Repeated("<n10000:b/>", 10 * Megabyte);
}

}

#if __has_feature(address_sanitizer)
constexpr double LongestReading = 30; // it slows the program down, and holds on to what was freed
#else
constexpr double LongestReading = 10; // two seconds, or several on a busy machine
#endif

/// Unchecked, each of these takes too long or too much memory, but for the last, which is as large as a file can be.
TEST_F(UserShareWorkbooks, RefuseHostileFilesSoon)
{
    const auto seconds = [] {
        rusage usage{};
        getrusage(RUSAGE_SELF, &usage);
        return double(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec) +
               double(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
    };
    const auto expectRefusal = [&](const QString& path, const char* message) {
        const double start = seconds();
        EXPECT_EQ(Message([&] { Workbook.Read(path); }), message);
        EXPECT_LT(seconds() - start, LongestReading) << message;
    };
    const QString names = Folder.filePath("names.xlsx");
    ReplaceFile(names, ContainerOfLikeNames());
    expectRefusal(names, "工作簿内容超出限制或包含宏。");
    const char* const damaged = "无法读取工作簿，文件可能已损坏或设有密码。";
    expectRefusal(WriteFile({{SheetPart, ManyAttributes()}}), damaged);
    expectRefusal(WriteFile({{SheetPart, ManyNamespaces()}}), damaged);
    expectRefusal(WriteFile({{SheetPart, Repeated("<a>", 15 * Megabyte)}}), damaged);
    expectRefusal(WriteFile({{SheetPart, "<!DOCTYPE a [<!ENTITY b \"b\">]><a>&b;</a>"}}), damaged);
    expectRefusal(WriteFile({{SheetPart, "<a/>"},
                             {"xl/sharedStrings.xml", "<sst xmlns=\"http://schemas.openxmlformats.org/"
                                                      "spreadsheetml/2006/main\">" +
                                                          Repeated("<si/>", 39 * Megabyte) + "</sst>"}}),
                  "首行需要包含：名称、编号、链接，可选提取码。");
#if !__has_feature(address_sanitizer)
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    EXPECT_LT(usage.ru_maxrss, 512 * 1024) << "kilobytes";
#endif
}

}
