/*
 * Checks how LocalName turns a name from a drive into one that can be used on disk: characters are
 * replaced, reserved names get a prefix, long names are shortened, and hopeless ones are refused.
 */
#include "core/drives/LocalNames.h"
#include "tests/core/ServiceFixture.h"

#include <QRegularExpression>

namespace Quillmere {

TEST(LocalNames, KeepWhatEverySystemTakes)
{
    // Trailing dots and spaces go, while a leading space stays. Device names count regardless of
    // case and up to the first dot, with the digits 1 to 9, so "COM0.txt", "COM10" and "a.CON" are
    // left alone.
    const std::pair<QString, QString> names[] = {
        {"标准 v1.0.pdf", "标准 v1.0.pdf"},
        {" a:b?.txt. .", " a_b_.txt"},
        {"a\tb\u202Egpj.exe", "a_b_gpj.exe"},
        {"CON", "_CON"},
        {"con.txt", "_con.txt"},
        {"Lpt9.log", "_Lpt9.log"},
        {"COM0.txt", "COM0.txt"},
        {"COM10", "COM10"},
        {"a.CON", "a.CON"},
        {QString(180, 'a'), QString(180, 'a')},
    };
    for (const auto& [name, local] : names)
        EXPECT_EQ(LocalName(name), local);
    for (const QString& name :
         {QString(), QString(" \u3000"), QString("."), QString(".."), QString("..."), QString("a/b"), QString("a\\b")})
        EXPECT_EQ(ServiceFixture::Refusal([&] { LocalName(name); }).Code, "QUARK_INVALID_NAME") << name.toStdString();
}

TEST(LocalNames, ShortenWhatNeedsTooManyBytes)
{
    const QString title = QString("建筑设计防火规范").repeated(12);
    // 96 characters of three bytes make 288 bytes before the ending, so it is bytes that force the
    // cut here. The two names differ just in the part that is cut off, yet must not end up in the
    // same local file.
    const QString local = LocalName(title + "上.pdf");
    EXPECT_TRUE(local.startsWith("建筑设计防火规范")) << local.toStdString();
    EXPECT_TRUE(local.endsWith(".pdf"));
    EXPECT_GT(local.toUtf8().size(), LongestLocalNameBytes - 4);
    EXPECT_EQ(local, LocalName(title + "上.pdf"));
    EXPECT_NE(local, LocalName(title + "下.pdf"));

    // An extension that is a sentence, and pairs that mustn't be split.
    for (const QString& name : {"CON.a." + title, title + "." + title.first(20) + " " + title.first(50),
                                QString("😀").repeated(80), "a" + QString("😀").repeated(80)}) {
        // The leading "a" shifts the surrogate pairs by one unit, so a cut at a fixed position
        // would split a pair in one of the two emoji names.
        const QString shortened = LocalName(name);
        EXPECT_LE(shortened.toUtf8().size(), LongestLocalNameBytes) << name.toStdString();
        EXPECT_TRUE(shortened.isValidUtf16()) << name.toStdString();
        EXPECT_EQ(shortened, LocalName(shortened));
    }
}

TEST(LocalNames, ShortenedNamesKeepBeginningAndExtension)
{
    // The 212 characters become 140 + 1 + 12 + 1 + 23 = 177, with the extension shortened too.
    const QString shortened = LocalName(QString(181, 'a') + "." + QString(30, 'b'));
    EXPECT_TRUE(QRegularExpression("^a{140}_[0-9a-f]{12}\\.b{23}$").match(shortened).hasMatch())
        << shortened.toStdString();
}

}
