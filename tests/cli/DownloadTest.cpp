#include "base/Digest.h"
#include "base/Files.h"
#include "base/Text.h"
#include "tests/cli/CliFixture.h"

#include <QDir>
#include <QFile>

namespace Quillmere {

namespace {

class DownloadCommand : public CliOnSampleService
{
public:
    const DocumentDetail& Document(size_t position = 2) const { return Service->Catalogue().Documents()[position]; }
    QString Path(const QString& name) const { return Folder.filePath(name); }
    QStringList Names() const
    {
        return QDir(Folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot);
    }

    int Download(const QString& path, const QString& options = "")
    {
        return Run("download " + GuidText(Document().Id) + " --out " + path + options);
    }

    const QTemporaryDir Folder;
};

}

TEST_F(DownloadCommand, SavesTheDocumentAndTellsWhere)
{
    EXPECT_EQ(Download(Path("规范.pdf")), 0);
    const FileVersion& version = Document().Versions[0];
    EXPECT_EQ(Digest::Of(Digest::Sha256, ReadFile(Path("规范.pdf"))).toHex(), version.Sha256.toLatin1());
    const QString expected = R"({"document_id":"%1","version_id":"%2","path":"%3","size_bytes":%4,"sha256":"%5",)"
                             R"("daily_download_remaining":4,"daily_download_limit":5})"
                             "\n";
    EXPECT_EQ(QString(Output), expected.arg(GuidText(Document().Id), GuidText(version.Id), Path("规范.pdf"))
                                   .arg(version.SizeBytes)
                                   .arg(version.Sha256));
    EXPECT_EQ(Names(), QStringList("规范.pdf"));
}

TEST_F(DownloadCommand, LeavesNothingBehindWhenItFails)
{
    Service->FailNext({.Path = "/file/", .After = 1000});
    EXPECT_EQ(Download(Path("a.pdf")), 5);
    EXPECT_EQ(Error().Code, "DOWNLOAD_CONNECTION_FAILED");
    EXPECT_TRUE(Error().Retryable);
    EXPECT_EQ(Download(Path("a.pdf"), " --version 67c8770b-44f1-410a-ab9a-f9b5446f13ee"), 4);
    EXPECT_EQ(Error().Code, "VERSION_NOT_AVAILABLE");
    EXPECT_EQ(Names(), QStringList());
}

TEST_F(DownloadCommand, RefusesPathsBeforeItAsksForAnything)
{
    const QString unusable = "无法在指定路径创建输出文件。请检查文件名和目录权限。";
    const QString taken = "目标文件或目录已存在。请选择新的文件名。";
    QDir(Folder.path()).mkdir("folder");
    QFile::link("nowhere", Path("link"));
    const std::pair<QString, QString> cases[] = {
        {Path("none/a.pdf"), "输出目录不存在。"},
        {Path("folder"), taken},
        {Path("link"), taken},
        {Path("a:b.pdf"), "请使用普通文件路径。"},
        {R"(\\?\C:\a.pdf)", "请使用普通文件路径。"},
        {Path("folder/"), unusable},
        {Path("con.pdf"), unusable},
        {Path("a.pdf."), unusable},
        {Path(QString(86, QChar(0x6807))), unusable}, // 258 bytes
        {"/proc/a.pdf", unusable},
    };
    Service->FailNext({.Status = 500});
    for (const auto& [path, message] : cases) {
        EXPECT_EQ(Download(path), 6) << path.toStdString();
        EXPECT_EQ(Error().Message, message) << path.toStdString();
    }
    EXPECT_EQ(Names(), QStringList({"folder", "link"}));
    EXPECT_EQ(Download(Path("a.pdf")), 5) << "the first request meets the fault";
}

TEST_F(DownloadCommand, ChecksItsArgumentsFirst)
{
    Session.ClearIfCurrent("s");
    const QString id = GuidText(Document().Id);
    const std::pair<QString, QString> cases[] = {
        {id, "请提供 --out。"},
        {id + " --quote --allow-coupon", "--quote 不接受 --out 或 --allow-coupon。"},
        {"1 --quote", "资料 ID 需要有效的 UUID。"},
        {id + " --quote --version 1", "版本 ID 需要有效的 UUID。"},
        {id + " --quote", "请先运行 tarvane-cli auth login 登录。"},
    };
    for (const auto& [line, message] : cases) {
        EXPECT_NE(Run("download " + line), 0);
        EXPECT_EQ(Error().Message, message);
    }
}

TEST_F(CliFixture, QuotesTheWantedVersionOrThePrimaryOne)
{
    Session.Save("s");
    const QString document = "67c8770b-44f1-410a-ab9a-f9b5446f13ee";
    const QString first = "00000000-0000-0000-0000-00000000000a", second = "00000000-0000-0000-0000-00000000000b";
    const QString versions = R"({"versions":[{"id":"%1"},{"id":"%2","is_primary":%3}]})";
    const auto quoted = [&](const QString& options, const char* isPrimary) {
        Answer = {.Body = versions.arg(first, second, isPrimary).toUtf8()};
        EXPECT_EQ(Run("download " + document + " --quote" + options), 0);
        return QString(Sent()).section("version_id=", 1);
    };
    EXPECT_EQ(quoted("", "true"), second + " Bearer s");
    EXPECT_EQ(quoted("", "false"), first + " Bearer s");
    RequestCount = 0;
    EXPECT_EQ(quoted(" --version " + first, "true"), first + " Bearer s");
    EXPECT_EQ(RequestCount, 1);
    EXPECT_TRUE(Sent().startsWith("GET /api/v1/documents/67c8770b-44f1-410a-ab9a-f9b5446f13ee/download-quote?"));
    Answer = {.Body = "{}"};
    EXPECT_EQ(Run("download " + document + " --quote"), 4);
}

}
