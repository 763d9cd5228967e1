#include "core/drives/FolderTree.h"

#include "base/Text.h"

#include <set>

namespace Quillmere {

namespace {

constexpr int MostPages = 10'000;
constexpr size_t MostItems = 10'000;
constexpr int MostLevels = 64;

/// Grows at its end while the folders in it are listed from its beginning.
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
        const FolderTree::Item folder = m_tree.Items[size_t(index)];
        if (folder.Depth > MostLevels)
            throw m_listing.TooDeep;
        std::set<QString> names;
        ForEachInFolder(GuidText(folder.File.Id), m_listing, [&](CloudFile file) {
            CheckItem(file);
            m_listing.Check(file);
            if (!names.insert(file.Name.toCaseFolded()).second)
                throw m_listing.SameName;
            m_tree.Items.push_back({index, folder.Depth + 1, file});
        });
    }

    void CheckItem(const CloudFile& file)
    {
        const bool isNew = !file.Id.isNull() && m_ids.insert(file.Id).second;
        const qint64 size = file.IsDirectory ? 0 : file.SizeBytes;
        if (!isNew || file.SizeBytes < 0 || __builtin_add_overflow(m_tree.TotalBytes, size, &m_tree.TotalBytes))
            throw m_listing.BadItem;
        if (m_ids.size() > MostItems)
            throw m_listing.TooMany;
    }

    const FolderListing& m_listing;
    std::set<QUuid> m_ids;
    FolderTree m_tree;
};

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
