#include "core/drives/FolderTree.h"

#include "base/Text.h"

#include <set>

namespace Quillmere {

namespace {

constexpr int MostPages = 10'000;
constexpr size_t MostItems = 10'000;
constexpr int MostLevels = 64;

/// Builds a tree, which grows at its end while the folders in it are listed from its beginning.
class TreeBuilder
{
public:
    TreeBuilder(const CloudFile& root, const FolderListing& listing) : m_listing(listing)
    {
        m_ids.insert(root.Id);
        m_tree.Items.push_back({.File = root});
    }

    FolderTree Build()
    {
        for (size_t index = 0; index < m_tree.Items.size(); index++) {
            if (m_tree.Items[index].File.IsDirectory)
                ListFolder(int(index));
        }
        return std::move(m_tree);
    }

private:
    void ListFolder(int index)
    {
        const int depth = m_tree.Items[size_t(index)].Depth + 1;
        std::set<QString> names;
        ForEachInFolder(GuidText(m_tree.Items[size_t(index)].File.Id), m_listing, [&](const CloudFile& file) {
            if (m_tree.Items.size() == MostItems)
                throw m_listing.TooMany;
            m_tree.Items.push_back({index, depth, file});
            Concerning(m_tree.PathOf(m_tree.Items.size() - 1), [&] {
                CheckLast();
                if (!names.insert(m_tree.Items.back().File.Name.toCaseFolded()).second)
                    throw m_listing.SameName;
            });
        });
    }

    void CheckLast()
    {
        FolderTree::Item& item = m_tree.Items.back();
        const bool isNew = !item.File.Id.isNull() && m_ids.insert(item.File.Id).second;
        const qint64 size = item.File.IsDirectory ? 0 : item.File.SizeBytes;
        if (!isNew || item.File.SizeBytes < 0 || __builtin_add_overflow(m_tree.TotalBytes, size, &m_tree.TotalBytes))
            throw m_listing.BadItem;
        if (item.File.IsDirectory && item.Depth > MostLevels)
            throw m_listing.TooDeep;
        m_listing.Check(item.File);
    }

    const FolderListing& m_listing;
    std::set<QUuid> m_ids;
    FolderTree m_tree;
};

}

QString FolderTree::PathOf(size_t index) const
{
    const Item& item = Items[index];
    return item.Parent <= 0 ? item.File.Name : PathOf(size_t(item.Parent)) + '/' + item.File.Name;
}

void ForEachInFolder(const QString& folder, const FolderListing& listing,
                     const std::function<void(const CloudFile&)>& visit)
{
    std::set<QString> cursors;
    FolderPage page{.HasMore = true};
    for (int number = 1; page.HasMore; number++) {
        if (number > MostPages)
            throw listing.TooMany;
        page = listing.Read(folder, number, page.Cursor);
        for (const CloudFile& file : page.Items)
            visit(file);
        if (page.HasMore && (page.Cursor.isEmpty() || !cursors.insert(page.Cursor).second))
            throw listing.BrokenPages;
    }
}

FolderTree ListTree(const CloudFile& root, const FolderListing& listing)
{
    return TreeBuilder(root, listing).Build();
}

}
