#include "base/Text.h"
#include "base/Deployment.h"
#include "base/Digest.h"
#include "base/Files.h"
#include "tests/base/Failure.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include <csignal>

#include <sys/resource.h>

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

TEST(Files, NamesFitTheFileSystem)
{
    const QString title = QString("标准").repeated(60);
    const QString fitted = FitFileName(title + ".pdf", 5);
    EXPECT_TRUE(fitted.endsWith("标.pdf") || fitted.endsWith("准.pdf"));
    EXPECT_LE(fitted.toUtf8().size() + 5, LongestNameBytes);
    EXPECT_GT(fitted.toUtf8().size() + 5, LongestNameBytes - 3);
    EXPECT_EQ(FitFileName("标准.pdf"), "标准.pdf");
    EXPECT_EQ(FitFileName("abcdef.pdf", 0, 7), "abc.pdf");
}

TEST(Files, ReplaceWholeAndTellWhatIsWrong)
{
    QTemporaryDir folder;
    const QString path = folder.filePath("a.json");
    ReplaceFile(path, "one");
    ReplaceFile(path, "two");
    EXPECT_EQ(ReadFile(path), "two");
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList("a.json"));
    EXPECT_EQ(Failure([&] { ReadFile(path, 2); }), ErrorKind::InvalidData);
    EXPECT_EQ(Failure([&] { ReadFile(folder.filePath("none")); }), ErrorKind::NotFound);
    EXPECT_EQ(Failure([&] { ReplaceFile(folder.filePath("none/a"), "x"); }), ErrorKind::NotFound);
    EXPECT_EQ(Failure([&] { ReplaceFile(folder.filePath(QString(256, 'a')), "x"); }), ErrorKind::PathTooLong);
}

TEST(Files, KeepTheOldContentWhenTheNewOneDoesNotFit)
{
    QTemporaryDir folder;
    const QString path = folder.filePath("a.json");
    ReplaceFile(path, "one");
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{1, before.rlim_max};
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const std::optional<ErrorKind> failure = Failure([&] { ReplaceFile(path, "two"); });
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(failure, ErrorKind::Io);
    EXPECT_EQ(ReadFile(path), "one");
}

}
