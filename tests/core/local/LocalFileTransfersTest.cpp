/*
 * Checks how a paste into a library folder is planned, how long copy names are shortened, what is
 * still to be moved after a stop, and how items are recycled. The helper in the fixture turns
 * relative names into real paths and renders a plan as one string, either its targets or the
 * message to the user. The long-name test also hands its plan to the store, because the next free
 * name depends on what lies on the disk.
 */
#include "core/local/LocalFileTransfers.h"

#include "tests/core/local/LibraryFixture.h"

namespace Quillmere {

namespace {

class LocalPaste : public LibraryFixture
{
protected:
    using Choice = LocalConflictChoice;

    /// The targets in "Lib" with their order, or what the user is told.
    QString Plan(const QStringList& paths, Choice choice = Choice::Fail, bool move = false, const char* folder = "Lib")
    {
        // Targets gathered before a refusal are dropped, as the message then takes their place.
        QStringList targets, sources;
        for (const QString& path : paths)
            sources += path.startsWith("file:") ? path : At(path);
        const QString message = Told([&] {
            const LocalTransferPlan plan = LocalFileTransfers::Plan(Store, sources, At(folder), move, choice);
            for (const LocalTransfer& item : plan.Items)
                targets += item.Target.sliced(At(folder).size() + 1);
            if (!plan.LeftOut.isEmpty())
                targets += "…";
        });
        return message.isEmpty() ? targets.join(", ") : message;
    }
};

}

TEST_F(LocalPaste, IsPlannedBeforeAnythingIsTouched)
{
    Make({"Lib/a.pdf", "Lib/A/Sub/", "X/y.txt", "X/a.pdf", "Y/a.pdf", "Y/b.pdf"});
    QFile::link(At("X"), At("link"));
    const char* conflict = "目标文件夹已有同名项目。";

    EXPECT_EQ(Plan({"X/y.txt", "Y/b.pdf", "X/y.txt"}), "y.txt, b.pdf");
    EXPECT_EQ(Plan({"X/y.txt", "X", "X/a.pdf"}), "X"); // they travel with their folder
    EXPECT_EQ(Plan({"link/y.txt"}), "y.txt");

    EXPECT_EQ(Plan({"Y/b.pdf", "Lib/a.pdf"}), conflict);
    EXPECT_EQ(Plan({"Y/b.pdf", "Lib/a.pdf"}, Choice::Skip), "b.pdf, …");
    // Each name counts those planned before it, although none is on the disk yet: Lib/a.pdf takes
    // the first, X/a.pdf gets (2) and Y/a.pdf (3).
    EXPECT_EQ(Plan({"Lib/a.pdf", "X/a.pdf", "Y/a.pdf", "Lib/A"}, Choice::KeepBoth),
              "a - 副本.pdf, a - 副本 (2).pdf, a - 副本 (3).pdf, A - 副本");
    EXPECT_EQ(Plan({"Lib/a.pdf", "Y/b.pdf"}, Choice::Fail, true), "b.pdf, …"); // one is there already

    EXPECT_EQ(Plan({"file:a.pdf"}), "剪贴板中的文件路径无效。");
    EXPECT_EQ(Plan({"missing"}), "文件已移动或删除，请刷新列表。");
    EXPECT_EQ(Plan({"link"}), "请通过文件所在文件夹操作链接文件。");
    // The relative path climbs out of the test's folder. On Linux /proc is a mount of its own, so
    // it is refused just as / is.
    EXPECT_EQ(Plan({QDir(At("")).relativeFilePath("/proc")}), "不能移动或复制整个磁盘。");
    EXPECT_EQ(Plan({QDir(At("")).relativeFilePath("/")}), "不能移动或复制整个磁盘。");
    EXPECT_EQ(Plan({"Lib"}, Choice::Fail, true), "请先在管理文件夹中移除该目录，再修改其位置。");
    EXPECT_EQ(Plan({"Lib/A"}, Choice::Fail, false, "Lib/A/Sub"), "不能将文件夹粘贴到自身内部。");
    EXPECT_EQ(Plan({"Lib/A"}, Choice::Fail, false, "Lib/A"), "不能将文件夹粘贴到自身内部。");
    EXPECT_EQ(Plan({"Y/b.pdf"}, Choice::Fail, false, "Y"), "文件不在已添加的资料文件夹内。");
    EXPECT_EQ(Plan({"Y/b.pdf"}, Choice::Fail, false, "Lib/unplugged"), LocalLibraryStore::FolderIsMissing);
}

TEST_F(LocalPaste, KeepsLongNamesWithinWhatDisksTake)
{
    // The character takes 3 bytes in UTF-8, and common Linux disks end a name at 255 bytes. The
    // first copy keeps 80 characters: 240 + 9 + 4 = 253. With " (2)" 79 remain: 237 + 13 + 4 =
    // 254, and one more would pass the limit.
    const QString name = QString(83, QChar(0x6807));
    Make({"Lib/" + name + ".pdf"});
    for (int copy = 0; copy < 2; copy++) {
        const auto plan =
            LocalFileTransfers::Plan(Store, {At("Lib/" + name + ".pdf")}, At("Lib"), false, Choice::KeepBoth);
        FileProgress progress;
        Store.Transfer(plan.Items, progress, {});
    }
    EXPECT_TRUE(QFile::exists(At("Lib/" + name.first(80) + " - 副本.pdf")));
    EXPECT_TRUE(QFile::exists(At("Lib/" + name.first(79) + " - 副本 (2).pdf")));
}

TEST_F(LocalPaste, LeavesToBeMovedWhatHasNotGone)
{
    Make({"kept.pdf", "late.pdf"});
    LocalTransferPlan plan{.LeftOut = {At("skipped.pdf")}};
    for (const char* name : {"moved.pdf", "kept.pdf", "late.pdf", "unplugged.pdf"})
        plan.Items.push_back({At(name), At(QString("Lib/") + name), true});
    // Two items had their turn: moved.pdf is gone and drops out, kept.pdf still lies there and
    // stays. unplugged.pdf is missing as well, but its turn had not come.
    EXPECT_EQ(LocalFileTransfers::StillToMove(plan, 2),
              QStringList({At("skipped.pdf"), At("kept.pdf"), At("late.pdf"), At("unplugged.pdf")}));
}

TEST_F(LocalPaste, RecyclesEachItemOnce)
{
    // Qt keeps the trash below this folder on Linux, so recycled files land where the test can
    // count them.
    qputenv("XDG_DATA_HOME", At("data").toUtf8());
    Make({"Lib/A/a.pdf", "Lib/b.pdf"});
    FileProgress progress;
    // The root is refused before anything is recycled, so b.pdf stays although it is named first.
    EXPECT_EQ(Told([&] { LocalFileTransfers::Recycle(Store, {At("Lib/b.pdf"), At("Lib")}, progress, {}); }),
              "请先在管理文件夹中移除该目录。");
    EXPECT_TRUE(QFile::exists(At("Lib/b.pdf")));
    LocalFileTransfers::Recycle(Store, {At("Lib/A/a.pdf"), At("Lib/A"), At("Lib/b.pdf")}, progress, {});
    // a.pdf goes along with its folder, so three paths count as two items.
    EXPECT_EQ(progress.Done, 2);
    EXPECT_TRUE(QDir(At("Lib")).isEmpty());
    EXPECT_EQ(QDir(At("data/Trash/files")).entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
              QStringList({"A", "b.pdf"}));
    qunsetenv("XDG_DATA_HOME");
}

}
