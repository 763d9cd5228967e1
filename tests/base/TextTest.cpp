#include "base/Text.h"
#include "base/Deployment.h"
#include "base/Digest.h"

#include <gtest/gtest.h>

namespace Quillmere {

TEST(Text, TakesEveryUsualFormOfAGuid)
{
    const QUuid id("67c8770b-44f1-410a-ab9a-f9b5446f13ee");
    for (const char* form : {"67c8770b-44f1-410a-ab9a-f9b5446f13ee", "67C8770B44F1410AAB9AF9B5446F13EE",
                             " {67c8770b-44f1-410a-ab9a-f9b5446f13ee}\n", "(67c8770b-44f1-410a-ab9a-f9b5446f13ee)"})
        EXPECT_EQ(ParseGuid(QString(form)), id) << form;
    for (const char* form :
         {"", "67c8770b", "{67c8770b-44f1-410a-ab9a-f9b5446f13ee", "67c8770b-44f1-410a-ab9a-f9b5446f13eg"})
        EXPECT_FALSE(ParseGuid(QString(form))) << form;
}

TEST(Text, EscapesAndCutsWithoutBreakingCharacters)
{
    EXPECT_EQ(EscapeData("GB/T 1+~现"), "GB%2FT%201%2B~%E7%8E%B0");
    EXPECT_EQ(Truncated("ab😀", 3), "ab");
    EXPECT_EQ(Truncated("ab😀", 4), "ab😀");
}

TEST(Deployment, TakesAnOriginWithAndWithoutItsSlash)
{
    for (const char* setting : {"https://library.test", "https://library.test/"})
        EXPECT_EQ(OriginOf(setting), "https://library.test/");
}

TEST(Digests, TellTheirValueAndGoOn)
{
    Digest digest(Digest::Sha256);
    digest.Add(QByteArray("a"));
    EXPECT_EQ(digest.Value(), Digest::Of(Digest::Sha256, QByteArray("a")));
    digest.Add(QByteArray("b"));
    EXPECT_EQ(digest.Take().toHex(), "fb8e20fc2e4c3f248c60c39bd652f3c1347298bb977b8b4d5903b85055620603");
    EXPECT_EQ(digest.Value(), Digest::Of(Digest::Sha256, {}));
}

}
