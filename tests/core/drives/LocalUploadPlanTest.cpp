/*
 * Builds real files, folders, links and pipes in a temporary folder and checks which upload plan
 * LocalUploadPlan::Create makes of a selection. Make lays out the files, Plan turns relative paths
 * into a selection, and Describe renders the result or the refusal as one string to compare. The
 * tests cover order, duplicates, refusals and limits.
 */
#include "core/drives/LocalUploadPlan.h"
#include "base/Files.h"
#include "tests/base/Failure.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include <sys/stat.h>

namespace Quillmere {

namespace {

class LocalUploads : public testing::Test
{
public:
    /// Files with their names as content; those that end with a slash are folders.
    void Make(const QStringList& paths) const
    {
        for (const QString& path : paths) {
            MakeFolderOf(At(path));
            if (!path.endsWith('/'))
                ReplaceFile(At(path), path.toUtf8());
        }
    }

    // Joined as plain text, so "b/" and "./a.pdf" reach the plan just as written.
    QString At(const QString& path) const { return Folder.path() + "/" + path; }

    LocalUploadPlan Plan(const QStringList& paths) const
    {
        QStringList selected;
        for (const QString& path : paths)
            selected.push_back(At(path));
        return LocalUploadPlan::Create(selected, {});
    }

    /// The names in the drive, or the refusal.
    QString Describe(const QStringList& paths) const
    {
        try {
            QStringList names;
            for (const LocalUploadItem& item : Plan(paths).Items)
                names.push_back(item.Relative + (item.Directory ? "/" : ""));
            return names.join(' ');
        } catch (const Exception& error) {
            // A refusal that concerns no single item has an empty name, so its text starts with
            // the colon.
            return error.Item() + "：" + error.Message();
        }
    }

    const QTemporaryDir Folder;
};

}

TEST_F(LocalUploads, HaveEachFolderBeforeWhatItHolds)
{
    Make({"b/inner/x.pdf", "b/Z.pdf", "b/a.pdf", "b/.hidden", "b/empty/", "a.pdf"});
    ASSERT_EQ(mkfifo(QFile::encodeName(At("b/pipe")), 0600), 0);
    const QString all = "b/ b/.hidden b/a.pdf b/empty/ b/inner/ b/inner/x.pdf b/Z.pdf a.pdf";
    // The selection keeps its order, but within a folder names are sorted regardless of case, so
    // "inner" precedes "Z.pdf". The last two paths are already covered by the first two, and the
    // pipe is passed over.
    EXPECT_EQ(Describe({"b/", "a.pdf", "b/inner/x.pdf", "./a.pdf"}), all) << "nothing twice";
    const LocalUploadPlan plan = Plan({"b/inner"});
    // Relative names start at the chosen folder, not at "b". The size is 13 because Make writes
    // the path "b/inner/x.pdf" as the content.
    EXPECT_EQ(plan.Items[1], (LocalUploadItem{At("b/inner/x.pdf"), "inner/x.pdf", false, 13}));
    EXPECT_EQ(plan.Total, 13);

    // A folder that is reached through a link is as good as any.
    QFile::link(At("b"), At("link"));
    // Here the link lies above the chosen folder; one found inside a chosen folder is refused, as
    // the next test shows.
    EXPECT_EQ(Plan({"link/inner"}), plan);
}

TEST_F(LocalUploads, AreRefusedWhenTheDriveCouldNotHoldThem)
{
    Make({"a/same", "b/Same", "bad/a:b", "linked/"});
    QFile::link(At("a"), At("linked/link"));
    ASSERT_EQ(mkfifo(QFile::encodeName(At("pipe")), 0600), 0);
    // Chosen one by one, both files would lie side by side in the drive, where case doesn't tell
    // them apart. Inside their own folders they don't meet.
    EXPECT_EQ(Describe({"a/same", "b/Same"}), "Same：所选文件存在同名项目，请分批上传。");
    EXPECT_EQ(Describe({"a", "b"}), "a/ a/same b/ b/Same");
    EXPECT_EQ(Describe({"bad"}), "bad/a:b：请输入有效的文件名。");
    EXPECT_EQ(Describe({"linked"}), "linked/link：请通过文件所在文件夹操作链接文件。");
    EXPECT_EQ(Describe({"none"}), "none：文件已移动或删除，请刷新列表。");
    EXPECT_EQ(Describe({}), "：请选择文件或文件夹。");
    // A pipe is passed over even when chosen itself, which leaves nothing to upload.
    EXPECT_EQ(Describe({"pipe"}), "：请选择文件或文件夹。");
    // Goes round At, which would turn "/" into the test's own folder.
    EXPECT_EQ(Failure([&] { LocalUploadPlan::Create({"/"}, {}); }), ErrorKind::Io);
}

TEST_F(LocalUploads, HaveLimits)
{
    Make({"deep/" + QString("a/").repeated(64), "many/"});
    // "deep" and 64 levels below it make 65 items; one more level is refused.
    EXPECT_EQ(Plan({"deep"}).Items.size(), 65);
    Make({"deep/" + QString("a/").repeated(65)});
    EXPECT_EQ(Describe({"deep"}), "deep" + QString("/a").repeated(65) + "：所选项目过多，请分批上传。");

    // The folder itself counts, so 9,999 files fill the limit of 10,000.
    for (int i = 1; i < 10'000; i++)
        ASSERT_TRUE(QFile(At("many/" + QString::number(i))).open(QIODevice::WriteOnly));
    EXPECT_EQ(Plan({"many"}).Items.size(), 10'000);
    Make({"many/one more"});
    EXPECT_EQ(Describe({"many"}), "：所选项目过多，请分批上传。");
}

}
