/*
 * Runs ListTree against a drive that exists only in memory and checks the order, the refusals and
 * the limits of the resulting tree. Tests put pages of items into Pages, mostly through Top, and
 * Listing.Read serves them by folder and page number. A refusal is recognised by the code that
 * Listing assigns to it, which RefusalOfTree returns.
 */
#include "core/drives/FolderTree.h"
#include "base/Text.h"
#include "tests/core/ServiceFixture.h"

namespace Quillmere {

namespace {

/// A drive whose folders are lists of pages. Its cursors are the numbers of pages.
class FolderTreeTest : public ServiceFixture
{
public:
    static CloudFile Folder(const QString& name) { return {QUuid::createUuid(), {}, name, true, 0, {}}; }
    static CloudFile File(const QString& name, qint64 size = 1)
    {
        return {QUuid::createUuid(), {}, name, false, size, {}};
    }

    QString RefusalOfTree()
    {
        return Refusal([&] { ListTree(Root, Listing); }).Code;
    }

    CloudFile Root = Folder("root");
    std::map<QString, std::vector<std::vector<CloudFile>>> Pages;
    // Entry n - 1 is the cursor that page n is asked with, and entry n the one it hands out, even
    // if it is the last. So there must be one entry more than pages read.
    std::vector<QString> Cursors = {"", "2", "3"};
    FolderListing Listing{
        .Read =
            [this](const QString& folder, int page, const QString& cursor) {
                const auto& pages = Pages[folder];
                EXPECT_EQ(cursor, Cursors[size_t(page - 1)]);
                if (pages.empty())
                    return FolderPage{};
                // Of two pages, the first says that more follow and gives "2"; the second says
                // that none do, as 2 < 2 is false.
                return FolderPage{pages[size_t(page - 1)], page < int(pages.size()), Cursors[size_t(page)]};
            },
        .TooMany = {"TOO_MANY", ""},
        .BrokenPages = {"BROKEN_PAGES", ""},
        .TooDeep = {"TOO_DEEP", ""},
        .BadItem = {"BAD_ITEM", ""},
        .SameName = {"SAME_NAME", ""},
    };
    // Refers to the entry of Root in Pages, so it has to be declared after both. Entries added to
    // the map later don't invalidate it.
    std::vector<std::vector<CloudFile>>& Top = Pages[GuidText(Root.Id)];
};

}

TEST_F(FolderTreeTest, ListsFoldersBeforeWhatTheyHold)
{
    const CloudFile folder = Folder("a"), file = File("b", 5);
    Top = {{folder}, {file, File("c", 6)}};
    Pages[GuidText(folder.Id)] = {{File("B", 7)}};
    // Check may alter an item before it enters the tree; the root keeps its name, as it isn't
    // passed through.
    Listing.Check = [](CloudFile& item) { item.Name += "!"; };
    const FolderTree tree = ListTree(Root, Listing);
    EXPECT_EQ(tree.TotalBytes, 18);
    std::vector<std::pair<QString, int>> items;
    for (const FolderTree::Item& item : tree.Items)
        items.emplace_back(item.File.Name, item.Parent);
    // "B" comes after both pages of the root, and its parent 1 is the index of "a!". It doesn't
    // clash with "b", which lies in another folder.
    EXPECT_EQ(items, (std::vector<std::pair<QString, int>>{{"root", -1}, {"a!", 0}, {"b!", 0}, {"c!", 0}, {"B!", 1}}));
}

TEST_F(FolderTreeTest, RefusesWhatCantBeCopied)
{
    // Names clash regardless of case and across pages. The bad items are a folder that holds
    // itself, one with nothing but a name, a negative size, and sizes whose sum exceeds qint64.
    const std::pair<QString, std::vector<std::vector<CloudFile>>> cases[] = {
        {"SAME_NAME", {{File("a")}, {File("A")}}},
        {"BAD_ITEM", {{Root}}},
        {"BAD_ITEM", {{CloudFile{.Name = "a"}}}},
        {"BAD_ITEM", {{File("a", -1)}}},
        {"BAD_ITEM", {{File("a", std::numeric_limits<qint64>::max()), File("b")}}},
    };
    for (const auto& [code, pages] : cases) {
        Top = pages;
        EXPECT_EQ(RefusalOfTree(), code);
    }
}

TEST_F(FolderTreeTest, EndsWithADriveThatRepeatsItself)
{
    Top = {{File("a")}, {File("b")}, {File("c")}};
    // The first page hands out the cursor it was asked with; further down it is the second page
    // that does so.
    Cursors = {"", "", "3"};
    EXPECT_EQ(RefusalOfTree(), "BROKEN_PAGES");
    Cursors = {"", "2", "2"};
    EXPECT_EQ(RefusalOfTree(), "BROKEN_PAGES");

    int reads = 0;
    // The pages are empty and their cursors all differ, so neither the number of items nor a
    // repetition can end this, just the limit on reads.
    Listing.Read = [&](const QString&, int page, const QString&) {
        reads++;
        return FolderPage{{}, true, QString::number(page)};
    };
    EXPECT_EQ(RefusalOfTree(), "TOO_MANY");
    EXPECT_EQ(reads, 10'000);
}

TEST_F(FolderTreeTest, HasLimits)
{
    CloudFile inner = Root;
    for (int depth = 1; depth <= 64; depth++) {
        const CloudFile next = Folder("a");
        Pages[GuidText(inner.Id)] = {{next}};
        inner = next;
    }
    EXPECT_EQ(ListTree(Root, Listing).Items.size(), 65u);
    // The loop left inner at the 64th level, which is still allowed; this adds the 65th.
    Pages[GuidText(inner.Id)] = {{Folder("a")}};
    EXPECT_EQ(RefusalOfTree(), "TOO_DEEP");

    std::vector<CloudFile> files;
    // 9,999 files and the root make 10,000 items. Assigning Top also cuts off the nested folders,
    // which hung from the same entry.
    for (int count = 1; count < 10'000; count++)
        files.push_back(File(QString::number(count)));
    Top = {files};
    EXPECT_EQ(ListTree(Root, Listing).Items.size(), 10'000u);
    Top = {files, {File("a")}};
    EXPECT_EQ(RefusalOfTree(), "TOO_MANY");
}

}
