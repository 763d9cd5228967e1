/*
 * Tests how the item list of a share becomes local file names, how an import is kept in its file,
 * and when a folder is refused for lack of room or because of links. List builds a job, Plan hands
 * it to PlanShare and returns either the names or the message of the refusal, so one comparison
 * covers both results. The tests share Import and the temporary folder Home; many change Import
 * between two checks, so the order of the steps within a test matters.
 */
#include "base/Files.h"
#include "base/Json.h"
#include "core/baidu/BaiduShareLinks.h"
#include "core/drives/SharePlan.h"
#include "core/quark/QuarkShareLinks.h"
#include "core/service/LibraryException.h"
#include "tests/base/Failure.h"
#include "tests/platform/HangingDrive.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

class ShareImportTest : public testing::Test
{
public:
    /// A share with items of one byte. A name that ends with a slash is a folder; all that follows lies in it.
    ShareJob List(const QStringList& names)
    {
        // Each item's index is its position in the list, and the expected names and the keys of
        // Hashes and Completed refer to it. A folder lies in the folder before it, so two names
        // with a slash make a nested path.
        std::vector<ShareItem> items;
        int folder = -1;
        for (const QString& name : names) {
            const bool isFolder = name.endsWith('/');
            const int index = int(items.size());
            items.push_back({.Index = index,
                             .Parent = folder,
                             .Name = isFolder ? name.chopped(1) : name,
                             .SizeBytes = isFolder ? 0 : 1,
                             .IsDirectory = isFolder});
            folder = isFolder ? index : folder;
        }
        // Files hold one byte each, so their count is also the total size. It is taken before the
        // items are moved into the job.
        const auto files = std::ranges::count(items, false, &ShareItem::IsDirectory);
        return {.RequestId = Import.RequestId, .TotalBytes = files, .Files = int(files), .Items = std::move(items)};
    }

    /// The planned names, or what the user is told.
    QString Plan(const ShareJob& job, const ShareDrive& drive = BaiduShareDrive())
    {
        try {
            QStringList names;
            // PlanShare gives full paths; the destination and its slash are cut off, so names in
            // subfolders keep their relative path.
            for (const QString& path : PlanShare(drive, Import, job))
                names += path.sliced(Import.Destination(drive).size() + 1);
            return names.join('|');
        } catch (const Exception& error) {
            return error.Message();
        }
    }

    // Must stay before Import, which takes its path while the members are initialised in this
    // order. The name is not ASCII on purpose.
    const QTemporaryDir Home{QDir::tempPath() + "/分享-XXXXXX"};
    ShareImport Import{.ShareId = "abcdef", .LocalRoot = Home.path()};
};

TEST_F(ShareImportTest, PlansSafeNamesThatStayApart)
{
    const QString shared = QString(140, 'n') + "_";
    // Names clash regardless of case, but just within one folder: a/Report.pdf keeps its name. The
    // first number in the brackets is the item's index: b*.txt is item 6 and would become b_.txt
    // like item 5, so it gets (6-1).
    EXPECT_EQ(Plan(List({"Report.pdf", "report.PDF", "CON", "a/", "Report.pdf", "b?.txt", "b*.txt"})),
              "Report.pdf|report (1-1).PDF|_CON|a|a/Report.pdf|a/b_.txt|a/b_ (6-1).txt");
    // The second name is the one under which a.pdf lies while it is being downloaded, so the
    // finished file must move aside.
    EXPECT_EQ(Plan(List({"a.pdf", "a.pdf.baidu.part"})), "a.pdf|a.pdf.baidu (1-1).part");
    // 180 characters still fit. One more, plus the extension, is cut to 157: 140 of the name, an
    // underscore, twelve more characters and the four of ".pdf".
    EXPECT_EQ(Plan(List({QString(180, 'n')})), QString(180, 'n'));
    const QString cut = Plan(List({QString(181, 'n') + ".pdf"}));
    EXPECT_TRUE(cut.startsWith(shared) && cut.endsWith(".pdf") && cut.size() == 157) << cut.toStdString();

    // Each of these characters takes three bytes in UTF-8, so a name has 105 characters but 307
    // bytes. The length in bytes has to be limited too, and the first and third names, which are
    // equal, must still end up apart.
    const QString chinese(100, u'标');
    const QStringList names = Plan(List({chinese + "一.pdf", chinese + "二.pdf", chinese + "一.pdf"})).split('|');
    EXPECT_EQ(QSet<QString>(names.begin(), names.end()).size(), 3);
    for (const QString& name : names)
        EXPECT_LE(name.toUtf8().size(), 220);
}

TEST_F(ShareImportTest, RefusesListsThatMakeNoSense)
{
    // Starts each time from a folder (item 0) with one file in it (item 1). The file is copied
    // out, changed and put back, so a change can touch the job, the file or both.
    const auto changed = [&](const std::function<void(ShareJob&, ShareItem&)>& change) {
        ShareJob job = List({"a/", "b"});
        ShareItem file = job.Items[1];
        change(job, file);
        job.Items = {job.Items[0], file};
        return Plan(job);
    };
    // Without a change the list is accepted, so the refusals below come from the one thing that
    // was changed.
    EXPECT_EQ(changed([](ShareJob&, ShareItem&) {}), "a|a/b");
    EXPECT_EQ(changed([](ShareJob& job, ShareItem&) { job.RequestId = "x"; }), "分享清单无效。");
    EXPECT_EQ(changed([](ShareJob& job, ShareItem&) { job.Files = 2; }), "分享清单无效。");
    // 1 is the file's own index: it would lie in itself.
    EXPECT_EQ(changed([](ShareJob&, ShareItem& file) { file.Parent = 1; }), "分享目录结构无效。");
    EXPECT_EQ(changed([](ShareJob&, ShareItem& file) { file.SizeBytes = -1; }), "分享目录结构无效。");
    EXPECT_EQ(changed([](ShareJob&, ShareItem& file) { file.Name = "../x"; }), "分享名称包含无效路径。");
    EXPECT_EQ(changed([](ShareJob&, ShareItem& file) { file.Name = ".."; }), "分享名称包含无效路径。");
    // The one file has one byte, so a total of 2 contradicts the items.
    EXPECT_EQ(changed([](ShareJob& job, ShareItem&) { job.TotalBytes = 2; }), "分享进度记录无效。");
    EXPECT_EQ(Plan(List({})), "分享清单无效。");
    // Item 0 is the folder, which is nothing that can be completed.
    Import.Completed = {0};
    EXPECT_EQ(Plan(List({"a/", "b"})), "分享进度记录无效。");
    Import.Completed = {};
    // The length of 64 is right, but g is no hexadecimal digit.
    Import.Hashes = {{1, QString(63, 'a') + "g"}};
    EXPECT_EQ(Plan(List({"a/", "b"})), "分享进度记录无效。");
}

TEST_F(ShareImportTest, KeepsNamesOfEarlierVersions)
{
    const ShareJob job = List({"a.pdf", "a.pdf.quark.part"});
    const QString folder = Import.Destination(QuarkShareDrive());
    Import.Hashes = {{0, QString(64, 'a')}, {1, QString(64, 'b')}};
    // Hashes are recorded for both items, yet no file exists, so nothing is lost by planning the
    // names afresh.
    EXPECT_EQ(Plan(job, QuarkShareDrive()), "a.pdf|a.pdf.quark (1-1).part") << "nothing lies under the earlier names";
    QDir().mkpath(folder);
    // Now a file lies where both the unfinished a.pdf and the finished second item would be. The
    // plan can't tell whose it is and refuses instead of overwriting or resuming it.
    ReplaceFile(folder + "/a.pdf.quark.part", "1");
    EXPECT_EQ(Plan(job, QuarkShareDrive()), "旧任务的文件名称与续传路径冲突，已保留文件和任务，请核对后处理。");
    ReplaceFile(folder + "/a.pdf", "1");
    // Both items are done and both files exist, so no partial file is needed any more and the
    // earlier names can stay.
    Import.Completed = {0, 1};
    EXPECT_EQ(Plan(job, QuarkShareDrive()), "a.pdf|a.pdf.quark.part");
}

TEST_F(ShareImportTest, SurvivesInItsFile)
{
    const QString folder = Home.filePath("jobs"), path = folder + '/' + Import.RequestId + ".json";
    Import.Cloud = List({"a"});
    Import.Hashes = {{0, QString(64, 'a')}};
    Import.Completed = {0};
    Import.Save(BaiduShareDrive(), folder);
    EXPECT_EQ(ShareImport::Load(BaiduShareDrive(), path), Import);
    const QByteArray json = ReadFile(path);
    // Item indexes are the keys of the hashes, and keys in JSON are strings; in the list of
    // completed items they stay numbers.
    EXPECT_TRUE(json.contains(R"("hashes":{"0":"aa)") && json.contains(R"("completed":[0])"));

    const auto loading = [&](const QByteArray& content, const QString& name = {}) {
        const QString file = name.isEmpty() ? path : folder + '/' + name;
        ReplaceFile(file, content);
        return Failure([&] { ShareImport::Load(BaiduShareDrive(), file); });
    };
    // The content is valid, but the file must be named after the request in it.
    EXPECT_EQ(loading(json, "other.json"), ErrorKind::InvalidData);
    EXPECT_EQ(loading("null"), ErrorKind::InvalidData);
    EXPECT_EQ(loading("{"), ErrorKind::Json);
    EXPECT_EQ(loading(QByteArray(json).replace("\"abcdef\"", "\"a.b\"")), ErrorKind::InvalidData);
    EXPECT_EQ(loading(QByteArray(json).replace("\"name\":\"a\"", "\"name\":\"...\"")), ErrorKind::InvalidData)
        << "a name that can't be kept here is no refusal of the service";
}

/// Each start of the program reads them all.
TEST_F(ShareImportTest, KeepsNoListOfFilesOnceItIsCompleted)
{
    const QString path = Home.filePath(Import.RequestId + ".json");
    Import.Cloud = List({"a"});
    Import.Cloud->DownloadItems = Import.Cloud->Items;
    Import.Cloud->Name = "标准";
    Import.Completed = {0};
    // The status makes Save leave out both lists and the completed indexes. The name of the share
    // stays.
    Import.Status = "completed";
    Import.Save(BaiduShareDrive(), Home.path());
    const ShareImport kept = ShareImport::Load(BaiduShareDrive(), path);
    EXPECT_EQ(kept.Cloud->Name, "标准");
    EXPECT_TRUE(kept.Cloud->Items.IsEmpty() && kept.Cloud->DownloadItems.IsEmpty() && kept.Completed.empty());
}

TEST_F(ShareImportTest, WaitsForNoDiskThatHangs)
{
    const QString folder = Home.filePath("drive");
    QDir().mkpath(folder);
    HangingDrive drive(folder);
    if (!drive.IsMounted())
        GTEST_SKIP() << "needs the right to mount";
    // No space is asked for at all; the error comes from the drive that gives no answer within 100
    // ms.
    EXPECT_EQ(Failure([&] { RequireSpace(BaiduShareDrive(), folder, 0, std::chrono::milliseconds(100)); }),
              ErrorKind::Io);
}

TEST_F(ShareImportTest, RefusesLinksAndFullDisks)
{
    ASSERT_TRUE(QFile::link(Home.path(), Home.filePath("link")));
    // The link leads to a folder that could be written to, yet a path that passes through a link
    // is refused.
    EXPECT_EQ(Failure([&] { Import.Save(BaiduShareDrive(), Home.filePath("link/jobs")); }), ErrorKind::Io);
    EXPECT_EQ(Failure([&] { RequireSpace(BaiduShareDrive(), Home.filePath("link/new"), 0); }), ErrorKind::Io);
    RequireSpace(BaiduShareDrive(), Home.filePath("new/folder"), 0);
    // Nothing may be left behind in the folder by the check, not even a hidden file.
    EXPECT_TRUE(QDir(Home.filePath("new/folder")).isEmpty(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot));
    // Adding anything to the largest number would overflow. Both sizes count as a wrong answer of
    // the service, not as a disk error.
    for (const qint64 size : {std::numeric_limits<qint64>::max(), qint64(-1)})
        EXPECT_EQ(Failure([&] { RequireSpace(QuarkShareDrive(), Home.path(), size); }), ErrorKind::Service);
}

}
