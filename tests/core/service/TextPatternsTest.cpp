#include "core/service/TextPatterns.h"
#include "base/Deployment.h"

#include <gtest/gtest.h>

#include <chrono>

namespace Quillmere {

/// All matches, or the text of their group, with bars between them.
static QString Find(const QRegularExpression& pattern, const QString& text, int group = 0)
{
    QStringList found;
    for (const QRegularExpressionMatch& match : pattern.globalMatch(text))
        found += match.captured(group);
    return found.join("|");
}

TEST(TextPatterns, FindStandardNumbers)
{
    const std::pair<QString, QString> cases[] = {
        {"GB/T 1234.1-2008 信息技术.pdf", "GB,T,1234.1,2008"},
        {"DB11/T 1234-2019", "DB11,T,1234,2019"},
        {"T/CECS 123-2020", "T,CECS,123,2020"},
        {"Q/GDW 1234-2014", "GDW,,1234,2014"},
        {"gb 50016—2014", "gb,,50016,2014"},
        {"GB\u3000/\u00a0T 50016 − 2014", "GB,T,50016,2014"},
        {"G\u212a 5749-2022E", "G\u212a,,5749,2022E"},
        {"GB 1-2019.pdf", "GB,,1,2019"},
        {"GB 1-2019.5", ",,,"},
        {"GB 50016-1799", ",,,"},
        {"GB 50016-20145", ",,,"},
        {"1GB 50016-2014", ",,,"},
    };
    for (const auto& [name, parts] : cases) {
        const auto match = StandardNumberPattern().match(name);
        const QStringList found{match.captured("prefix"), match.captured("kind"), match.captured("number"),
                                match.captured("year")};
        EXPECT_EQ(found.join(","), parts) << name.toStdString();
    }
}

TEST(TextPatterns, FindSeparatorsAndControlCharacters)
{
    EXPECT_EQ(Find(FilenameSeparators(), "GB+50016_2014＋A＿B++C X＋+"), "+|_|＋|＿");
    EXPECT_EQ(QString("a\x01\tb\n\r\x0B\x1F\uFFFE\uFFFF\uFFFD").replace(InvalidXml(), "?"), "a?\tb\n\r????\uFFFD");
    EXPECT_EQ(QString(QChar(0)).replace(InvalidXml(), ""), "");
}

TEST(TextPatterns, FindExtractionCodes)
{
    EXPECT_EQ(Find(Codes(), "提取码: ab12，提取码：AB12CD 访问码 12345678AB 提取密码:abc 密码\u3000wxyz", 1),
              "ab12|AB12CD|wxyz");
    const QString blanks(500'000, ' ');
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(Find(Codes(), "提取码" + blanks + "。提取码:" + blanks + "ab12", 1), "ab12");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
}

TEST(TextPatterns, FindShareLinks)
{
    Deployment deployment;
    deployment.BaiduShareHost = "pan.test";
    deployment.QuarkShareHost = "q.test";
    const QString text = "https://pan.test/s/1a_-B?pwd=1，提取码 HTTPS://Q.TEST/s/Ab9#/list https://pan.test/s/2x。 "
                         "https://panxtest/s/1a http://q.test/s/a";
    EXPECT_EQ(Find(BaiduShareLinkPattern(deployment), text), "https://pan.test/s/1a_-B?pwd=1");
    EXPECT_EQ(Find(QuarkShareLinkPattern(deployment), text), "HTTPS://Q.TEST/s/Ab9");
    EXPECT_EQ(Find(AnyShareLinkPattern(deployment), text),
              "https://pan.test/s/1a_-B?pwd=1|HTTPS://Q.TEST/s/Ab9#/list|https://pan.test/s/2x");
}

}
