/*
 * Checks the record of library folders and file notes, and the file operations that must keep the
 * two in step. Several stores may share one record on the disk, so many tests change it through
 * one store and read it through another. The file tests rename, move, copy or create real files
 * and then compare all notes, written as "path: tag", to see that they followed their files and
 * stuck to no others. Refused operations are checked by their message and by what they left
 * unchanged.
 */
#include "core/local/LocalLibraryStore.h"

#include "core/local/LocalFile.h"
#include "tests/core/local/LibraryFixture.h"

#include <filesystem>
#include <fstream>
#include <thread>

namespace Quillmere {

using LocalLibrary = LibraryFixture;

TEST_F(LocalLibrary, HasNoFolderTwice)
{
    // A name that ends in a slash becomes a folder. The others become files that hold their own
    // name as content, which later tests use to tell files apart.
    Make({"Lib/inner/", "Other/", "a"});
    // Lib is a root from the start and holds this folder already, so nothing is added.
    Store.AddRoot(At("Lib/inner"));
    EXPECT_EQ(Store.Roots(), List<QString>{At("Lib")});
    Store.AddRoot(At("Other//"));
    // The parent takes the place of both Lib and Other. At("") ends in a slash, which the record
    // drops, hence the chopped character below.
    Store.AddRoot(At(""));
    EXPECT_EQ(Store.Roots(), List<QString>{At("").chopped(1)});
    Store.RemoveRoot(At(""));
    EXPECT_TRUE(Store.Roots().IsEmpty());

    QFile::link(At("Lib"), At("link"));
    EXPECT_EQ(Told([&] { Store.AddRoot(At("missing")); }), "文件夹不存在或无法访问。");
    EXPECT_EQ(Told([&] { Store.AddRoot(At("a")); }), "文件夹不存在或无法访问。");
    EXPECT_EQ(Told([&] { Store.AddRoot(At("link")); }), "请选择实际资料文件夹。");
    Store.AddRoot(At("link/inner")); // as a file dialog may give it
    EXPECT_EQ(Store.Roots(), List<QString>{At("Lib/inner")});
}

TEST_F(LocalLibrary, LeavesADamagedRecordAlone)
{
    const char* damaged = "本地资料记录无法读取。";
    // Each content goes with the message it must cause. An empty message marks a record that can
    // be read.
    const std::pair<const char*, const char*> cases[] = {
        {"null", damaged},
        {"{", damaged},
        {R"({"Roots":null})", damaged},
        {R"({"Roots":[null]})", damaged},
        {R"({"Files":null})", damaged},
        {R"({"Files":[null]})", damaged},
        {R"({"Files":[{"Path":null}]})", damaged},
        {R"({"Schema":2})", "请使用新版Tarvane打开本地资料。"},
        {R"({"Files":[{"Path":"/a","Tags":"x"}]})", ""},
    };
    for (const auto& [content, message] : cases) {
        ReplaceFile(At("record/library.json"), content);
        EXPECT_EQ(Told([&] { LocalLibraryStore other(At("record")); }), message) << content;
        // This store was opened before the record was damaged. It has to read the file again
        // before it changes it, or it would write its old state over the damaged one.
        EXPECT_EQ(Told([&] { Store.AddRoot(At("record")); }), message) << content; // while the program runs
        if (*message != '\0')
            EXPECT_EQ(ReadFile(At("record/library.json")), content);
    }
    // The last record was readable, so adding a root rewrote it. The tag in it had to survive
    // that.
    EXPECT_EQ(Store.Metadata("/a").Tags, "x");
}

/// The launcher goes back to an older version by itself.
TEST_F(LocalLibrary, KeepsWhatOnlyANewerVersionKnows)
{
    const QByteArray newer = R"({"Schema":1,"Roots":[],"Files":[{"Path":"/a","Stars":5}]})";
    ReplaceFile(At("record/library.json"), newer);
    // The first round puts the newer record aside and writes one without Stars. The second round
    // finds nothing unknown and must not replace the copy with that poorer record.
    for (const char* tag : {"x", "y"}) {
        LocalLibraryStore older(At("record"));
        older.Update("/a", [&](LocalFileMetadata& file) { file.Tags = tag; });
        EXPECT_EQ(ReadFile(At("record/library.json.newer")), newer);
    }
    EXPECT_FALSE(ReadFile(At("record/library.json")).contains("Stars"));
}

// Two stores write 50 entries each from two threads. An update that didn't read, change and write
// the record as one step would lose some of the other's, and fewer than 100 would remain.
TEST_F(LocalLibrary, IsSharedByPrograms)
{
    const auto tagMany = [&](const QString& name) {
        LocalLibraryStore program(At("record"));
        for (int i = 0; i < 50; i++)
            program.Update(At(name + QString::number(i)), [&](LocalFileMetadata& file) { file.Tags = name; });
    };
    std::thread other(tagMany, "a");
    tagMany("b");
    other.join();
    EXPECT_EQ(Store.TrackedFiles().size(), 100u);

    // This store is opened before the tag is set. If it wrote from what it read at first, its note
    // would wipe out the tag.
    LocalLibraryStore second(At("record"));
    Tag("Lib/a.pdf", "合同");
    second.Update(At("Lib/a.pdf"), [](LocalFileMetadata& file) { file.Notes = "2024"; });
    EXPECT_EQ(Store.Metadata(At("Lib/a.pdf")).Tags, "合同");
    EXPECT_EQ(Store.Metadata(At("Lib/a.pdf")).Notes, "2024");
}

TEST_F(LocalLibrary, TracksADownloadWhereItReallyLies)
{
    Make({"real/a.pdf"});
    QFile::link(At("real"), At("Downloads"));
    const QUuid document = QUuid::createUuid(), version = QUuid::createUuid();
    // The path leads through a link. The record takes the real path and makes the real folder a
    // root, so that the entry is found again when that folder is listed.
    Store.TrackDownload(At("Downloads/a.pdf"), document, version, "ABC");
    EXPECT_TRUE(Store.IsRoot(At("real")));
    const LocalFileMetadata expected{
        .Path = At("real/a.pdf"), .DocumentId = document, .VersionId = version, .Sha256 = "ABC"};
    EXPECT_EQ(Store.Metadata(At("real/a.pdf")), expected);
}

TEST_F(LocalLibrary, KeepsNotesWithRenamedFiles)
{
    Make({"Lib/A/a.pdf", "Lib/A/b.pdf", "Lib/Z.pdf"});
    Tag("Lib/A/a.pdf", "x");
    EXPECT_EQ(Store.Rename(At("Lib/A"), "B"), At("Lib/B"));
    EXPECT_EQ(Tags(), QStringList("Lib/B/a.pdf: x"));
    // On a disk that ignores case the new name seems to exist already, though it is the file
    // itself. That must not count as a conflict.
    Store.Rename(At("Lib/B/a.pdf"), "A.pdf"); // the same name on some disks
    EXPECT_EQ(Tags(), QStringList("Lib/B/A.pdf: x"));
    Store.Move(At("Lib/B/A.pdf"), At("Lib/A.pdf"), {});
    // The content still names the place where the file was made, which proves that this very file
    // arrived.
    EXPECT_EQ(ReadFile(At("Lib/A.pdf")), "Lib/A/a.pdf");

    QFile::link(At("Lib/B"), At("Lib/link"));
    struct Case
    {
        const char* Source;
        const char* Target;
        const char* Message;
    };
    const Case cases[] = {
        {"Lib/A.pdf", "Lib/Z.pdf", "目标位置已有同名文件，请更换名称。"},
        {"Lib/A.pdf", "A.pdf", "请在已添加的资料文件夹内移动文件。"},
        {"Lib/A.pdf", "Lib/link/A.pdf", "请选择实际资料文件夹作为目标位置。"},
        {"Lib/link/b.pdf", "Lib/b.pdf", "请通过文件所在文件夹操作链接文件。"},
        {"Lib/missing", "Lib/b.pdf", "文件已移动或删除，请刷新列表。"},
        {"Lib/B", "Lib/B/inner", "不能将文件夹移动到自身内部。"},
        {"Lib", "Lib/inner", "请先在管理文件夹中移除该目录，再修改其位置。"},
    };
    for (const Case& each : cases)
        EXPECT_EQ(Told([&] { Store.Move(At(each.Source), At(each.Target), {}); }), each.Message) << each.Target;
    // A slash would make the name a path. Names like the other two are left out by ReadFolder, so
    // a file renamed that way would vanish from the list.
    for (const char* name : {"a/b", ".a", "a.Part"})
        EXPECT_EQ(Told([&] { Store.Rename(At("Lib/A.pdf"), name); }), "请输入有效的文件名。") << name;
    EXPECT_EQ(Tags(), QStringList("Lib/A.pdf: x"));
    EXPECT_EQ(ReadFile(At("Lib/Z.pdf")), "Lib/Z.pdf");
}

/// Both names lead to the same file, as on a disk that ignores case. Here the new one turns out to be taken after all.
TEST_F(LocalLibrary, PutsAFileBackWhoseNewCaseIsTaken)
{
    Make({"Lib/a.pdf"});
    std::filesystem::create_hard_link(At("Lib/a.pdf").toStdString(), At("Lib/A.pdf").toStdString());
    Tag("Lib/a.pdf", "x");
    EXPECT_NE(Told([&] { Store.Rename(At("Lib/a.pdf"), "A.pdf"); }), "");
    // Hidden files are counted too, so that a temporary name left over from the rename would show.
    EXPECT_EQ(QDir(At("Lib")).entryList(QDir::Files | QDir::Hidden).size(), 2);
    EXPECT_EQ(Tags(), QStringList("Lib/a.pdf: x"));
}

TEST_F(LocalLibrary, ChecksWhatItIsAskedFor)
{
    Make({"Lib/a.pdf", "b.pdf"});
    EXPECT_EQ(Store.NewFolder(At("Lib"), "新建文件夹"), At("Lib/新建文件夹"));
    EXPECT_EQ(Told([&] { Store.NewFolder(At("Lib"), "新建文件夹"); }), "已有同名文件或文件夹。");
    EXPECT_EQ(Told([&] { Store.NewFolder(At("Lib"), "a.pdf"); }), "已有同名文件或文件夹。");
    EXPECT_EQ(Told([&] { Store.ValidateFile(At("Lib/新建文件夹")); }), "请选择文件。");
    EXPECT_EQ(Told([&] { Store.ValidateDirectory(At("Lib/a.pdf")); }), "文件夹不存在或已移动。");
    EXPECT_EQ(Told([&] { Store.ValidateFile(At("b.pdf")); }), "文件不在已添加的资料文件夹内。");
    EXPECT_EQ(Told([&] { Store.ValidateFile(At("Lib/a.pdf")); }), "");
}

TEST_F(LocalLibrary, NotesArriveWithTheirFiles)
{
    Make({"Lib/A/a.pdf", "Lib/b.pdf", "Lib/c.pdf", "Lib/new/c.pdf"});
    // gone.pdf has notes but no file. They must travel with its folder all the same.
    for (const char* path : {"Lib/A/a.pdf", "Lib/A/gone.pdf", "Lib/b.pdf", "Lib/c.pdf", "Lib/new/c.pdf"})
        Tag(path, "x");
    Tag("Lib/new/c.pdf", "theirs");
    FileProgress progress;
    const auto transfer = [&](const QString& name, bool move) {
        return LocalTransfer{At("Lib/" + name), At("Lib/new/" + name), move};
    };
    Store.Transfer({transfer("b.pdf", false)}, progress, {});
    EXPECT_EQ(Tags(), QStringList({"Lib/A/a.pdf: x", "Lib/A/gone.pdf: x", "Lib/b.pdf: x", "Lib/c.pdf: x",
                                   "Lib/new/b.pdf: x", "Lib/new/c.pdf: theirs"}));

    // The second item can't go, because its name was taken after the plan was made.
    FileProgress second;
    // The items go in order, and the first one stays moved when the second is refused. Its notes
    // are at the new place, while those of c.pdf remain with the file that did not go.
    EXPECT_EQ(Told([&] { Store.Transfer({transfer("A", true), transfer("c.pdf", true)}, second, {}); }),
              "目标位置出现同名项目，操作已停止，未覆盖文件。");
    EXPECT_EQ(second.Done, 1);
    EXPECT_EQ(Tags(), QStringList({"Lib/b.pdf: x", "Lib/c.pdf: x", "Lib/new/A/a.pdf: x", "Lib/new/A/gone.pdf: x",
                                   "Lib/new/b.pdf: x", "Lib/new/c.pdf: theirs"}));
}

TEST_F(LocalLibrary, NotesOnRecycledFilesGoToNoOthers)
{
    Make({"Lib/a.pdf", "Lib/new/"});
    // None of these files exists, so their notes are left over from earlier ones. A rename, a copy
    // and a new folder then take over three of the places, and each must clear the old notes
    // there. Nothing comes to c.pdf, which keeps its own.
    for (const char* path : {"Lib/b.pdf", "Lib/new/b.pdf", "Lib/2023/b.pdf", "Lib/c.pdf"})
        Tag(path, "recycled");
    Store.Rename(At("Lib/a.pdf"), "b.pdf");
    FileProgress progress;
    Store.Transfer({{At("Lib/b.pdf"), At("Lib/new/b.pdf"), false}}, progress, {});
    Store.NewFolder(At("Lib"), "2023");
    EXPECT_EQ(Tags(), QStringList("Lib/c.pdf: recycled"));
}

TEST_F(LocalLibrary, ListsWhatAFolderHolds)
{
    Make({"Lib/报告.PDF", "Lib/README", "Lib/inner/", "Lib/.hidden", "Lib/a.pdf.part"});
    QFile::link(At("Lib/README"), At("Lib/link"));
    // These bytes are no valid UTF-8, so Qt can't hand the name back unchanged.
    const std::string oldName = At("Lib/").toStdString() + "\xB2\xE2\xCA\xD4.txt"; // as archives leave it
    std::ofstream(oldName) << "old";
    const FolderContent content = ReadFolder(At("Lib"), {});
    QStringList entries;
    for (const LocalFile& file : content.Entries)
        entries += QString("%1 %2 %3").arg(file.Name(), file.Kind()).arg(file.Size);
    entries.sort();
    // Sizes are those of the names written as content: "Lib/README" has 10 bytes, and "Lib/报告.PDF"
    // has 4 + 6 + 4 = 14. The link, the hidden file and the partial download are left out without
    // being counted as unreadable.
    EXPECT_EQ(entries, QStringList({"README 文件 10", "inner 文件夹 0", "报告.PDF PDF 文件 14"}));
    EXPECT_EQ(content.UnreadableNames, 1);
    EXPECT_NE(Told([&] { ReadFolder(At("missing"), {}); }), "");
    std::filesystem::remove(oldName); // which Qt can't
    EXPECT_TRUE(LocalFile::ReadFile(At("Lib/.hidden")));
    EXPECT_FALSE(LocalFile::ReadFile(At("Lib/inner")));
}

}
