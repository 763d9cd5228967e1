/*
 * Tests how links to shares and their codes are found in text, and how the inbox for the clipboard
 * decides which of them are news. The parsers look at one text at a time; the inbox remembers what
 * it has seen, so each step of its test builds on the ones before. Text turns the links into one
 * short string, with nothing after the colon where no code is known.
 */
#include "core/baidu/BaiduShareLinks.h"
#include "core/drives/ShareClipboardInbox.h"
#include "core/quark/QuarkShareLinks.h"
#include "core/service/TextPatterns.h"

#include <gtest/gtest.h>

namespace Quillmere {

static const Deployment Settings{.BaiduShareHost = "b.test", .QuarkShareHost = "q.test"};

/// "id:code id:code …"
static QString Text(const std::vector<ShareDiscovery>& links)
{
    QStringList texts;
    for (const ShareDiscovery& link : links)
        texts += link.ShareId + ":" + link.Passcode;
    return texts.join(' ');
}

TEST(ShareLinks, FindLinksWithTheirCodes)
{
    // A code belongs to the link on its line. With two links on a line, or two different codes,
    // nobody can tell which is meant, so the link comes without one; the same code twice is fine.
    // A valid code in the address wins over the text, while "abc" is too short and gives way to
    // it. The 1 before a Baidu id is dropped, and the case of the id is kept.
    const std::pair<QString, QString> cases[] = {
        {"看 https://b.test/s/1Ab_-c\n提取码：x9y8", "Ab_-c:x9y8"},
        {"https://b.test/s/1aaa 提取码: 1111\r\nhttps://b.test/s/1bbb 密码2222", "aaa:1111 bbb:2222"},
        {"https://b.test/s/1aaa https://b.test/s/1bbb 提取码: 1111", "aaa: bbb:"},
        {"https://b.test/s/1aaa 提取码 1111，提取码 1111", "aaa:1111"},
        {"https://b.test/s/1aaa 提取码 1111，提取码 2222", "aaa:"},
        {"https://b.test/s/1aaa?x=1&pwd=abcd 提取码 1111", "aaa:abcd"},
        {"https://b.test/s/1aaa?pwd=abc&passcode=a%20cd 提取码 1111", "aaa:1111"},
        {"HTTPS://B.TEST/s/1aAa。", "aAa:"},
        {"https://b.test/s/1aaa/b https://b.test/s/1bbb.html https://b.test/s/1ccc?a#b http://b.test/s/1d", ""},
        {"https://b.test/s/1aaa?pwd=1111 \nhttps://b.test/s/1aaa?pwd=2222", "aaa:"},
        {"https://b.test/s/1" + QString(129, 'a'), ""},
        {"https://b.test/s/1aaa" + QString(ShareLinks::LongestText, ' '), ""},
    };
    for (const auto& [text, links] : cases)
        EXPECT_EQ(Text(BaiduShareLinks(Settings).Parse(text)), links) << text.left(200).toStdString();
    // Five characters are too few for an id here, six are enough.
    EXPECT_EQ(Text(QuarkShareLinks(Settings).Parse("https://q.test/s/abcde\nhttps://q.test/s/abcdef?pwd=1111")),
              "abcdef:1111");
}

TEST(ShareLinks, StopAfter32)
{
    QString text;
    for (int i = 0; i < 40; i++)
        text += QString("https://b.test/s/1a%1\n").arg(i);
    EXPECT_EQ(BaiduShareLinks(Settings).Parse(text).size(), 32u);
}

TEST(ShareClipboardInbox, TellsOfEachLinkOnce)
{
    ShareClipboardInbox inbox({QuarkShareLinks(Settings), BaiduShareLinks(Settings)}, AnyShareLinkPattern(Settings));
    // The same id at two services makes two links. The code stands on the second line and so
    // belongs to the second link.
    EXPECT_EQ(Text(inbox.Capture(1, "https://b.test/s/1abcdef\nhttps://q.test/s/abcdef 提取码 1111")),
              "abcdef: abcdef:1111");
    EXPECT_EQ(Text(inbox.Capture(1, "https://b.test/s/1new")), "") << "the same content";
    // The last argument has the content read although its number was seen before.
    EXPECT_EQ(Text(inbox.Capture(1, "https://b.test/s/1new", true)), "new:");
    // A known link is news again when it brings another code.
    EXPECT_EQ(Text(inbox.Capture(2, "https://b.test/s/1abcdef?pwd=2222")), "abcdef:2222");
    EXPECT_EQ(Text(inbox.Capture(3, "https://b.test/s/1abcdef")), "") << "no code is no news";
    EXPECT_EQ(Text(inbox.Capture(4, "https://b.test/s/1abcdef?pwd=2222&passcode=3333")), "abcdef:") << "a conflict is";

    // The code given here differs from the known one, and still the Baidu link goes: service and
    // id decide. The Quark link with the same id stays.
    inbox.Remove({"baidu", "abcdef", "other"});
    EXPECT_EQ(Text(inbox.Pending()), "abcdef:1111 new:");
    // Forgets the links and takes content 5 as seen, so the next capture with that number finds
    // nothing.
    inbox.Reset(5);
    EXPECT_EQ(Text(inbox.Capture(5, "https://b.test/s/1abcdef")), "");
    EXPECT_TRUE(inbox.Pending().empty());

    QString many;
    for (int i = 0; i < 150; i++)
        many += QString("https://b.test/s/1a%1\n").arg(i);
    EXPECT_EQ(inbox.Capture(6, many).size(), 64u);
    // The second half holds links 77 to 149, which is more than the 64 taken at once. With 64 from
    // each capture, 128 are waiting and the inbox is full.
    EXPECT_EQ(inbox.Capture(7, many.sliced(many.size() / 2)).size(), 64u);
    EXPECT_EQ(Text(inbox.Capture(8, "https://b.test/s/1full")), "") << "nothing makes room for others";
}

}
