#include "core/local/index/FileSearch.h"

#include "core/local/FileIndex.h"
#include "core/local/FileNames.h"
#include "core/local/index/CaselessText.h"

#include <algorithm>
#include <atomic>
#include <future>
#include <tuple>

namespace Quillmere {

namespace {

constexpr int MostHits = 20'000;

/// Newest first. Files of the same time keep their order, so that a higher limit only adds some.
bool ComesFirst(const FileHit& a, const FileHit& b)
{
    return std::tie(b.Ticks, a.Place, a.File) < std::tie(a.Ticks, b.Place, b.File);
}

/// Finds the files that a query asks for.
class FileFilter
{
public:
    explicit FileFilter(const FileQuery& query) : m_leavesExtensionsOut(query.LeavesExtensionsOut)
    {
        for (const QString& extension : query.Extensions)
            m_extensions.emplace_back('.' + extension);
        if (query.Text.isEmpty())
            return;
        const qsizetype slash = query.Text.lastIndexOf('/');
        m_text.emplace(query.Text);
        m_name.emplace(query.Text.sliced(std::max<qsizetype>(slash, 0)));
        if (slash >= 0)
            m_endOfFolder.emplace(query.Text.first(slash + 1));
        if (const QString text = AsInNames(query.Text); text != query.Text)
            m_textInNames.emplace(text);
    }

    /// Calls `add` for each file that has the text in its path, or in its name as that can have it.
    template <class Add>
    void FindText(const FolderPlace& folder, Add add) const
    {
        const FileTable& table = folder.Folder->Files;
        if (!m_text || m_text->IsIn(folder.Path)) {
            for (size_t file = 0; file < table.Files().size(); ++file)
                add(file);
            return;
        }
        if (!m_endOfFolder || m_endOfFolder->IsAtEndOf(folder.Path))
            FindInNames(table, *m_name, add);
        if (m_textInNames)
            FindInNames(table, *m_textInNames, add);
    }

    bool FitsExtension(std::string_view name) const
    {
        const auto has = [&](const CaselessText& extension) { return extension.IsAtEndOf(name); };
        return m_extensions.empty() || std::ranges::any_of(m_extensions, has) != m_leavesExtensionsOut;
    }

private:
    template <class Add>
    static void FindInNames(const FileTable& table, const CaselessText& text, Add add)
    {
        const std::vector<FileTable::File>& files = table.Files();
        const std::string_view names = table.Names();
        size_t file = 0;
        for (size_t at = text.FindIn(names); at != names.npos; at = text.FindIn(names, files[file].NameEnd)) {
            while (files[file].NameEnd <= at)
                ++file;
            add(file);
        }
    }

    std::optional<CaselessText> m_text;
    // What the text has up to its last slash ends the folder's path, and the rest begins the name.
    std::optional<CaselessText> m_endOfFolder;
    std::optional<CaselessText> m_name;
    std::optional<CaselessText> m_textInNames; // unless it's the same
    std::vector<CaselessText> m_extensions;
    const bool m_leavesExtensionsOut;
};

/// The newest files of some folders.
class NewestHits
{
public:
    explicit NewestHits(size_t limit) : m_limit(limit) {}

    void AddFolder(const FolderPlace& folder, size_t place, const FileFilter& filter)
    {
        const FileTable& table = folder.Folder->Files;
        m_hits.UnreadableNames += int(table.UnreadableNames());
        if (table.Newest() <= m_oldest)
            return;
        filter.FindText(folder, [&](size_t file) {
            const qint64 ticks = table.Files()[file].Ticks;
            if (ticks > m_oldest && filter.FitsExtension(table.NameOf(file)))
                Add({folder.Folder, file, ticks, place});
        });
    }

    void Add(const FileHits& others)
    {
        m_hits.UnreadableNames += others.UnreadableNames;
        for (const FileHit& hit : others.Files)
            Add(hit);
    }

    FileHits Take()
    {
        Shrink();
        std::ranges::sort(m_hits.Files, ComesFirst);
        // A name can have the text in both forms.
        const auto again =
            std::ranges::unique(m_hits.Files, {}, [](const FileHit& hit) { return std::pair(hit.Place, hit.File); });
        m_hits.Files.erase(again.begin(), again.end());
        return std::move(m_hits);
    }

private:
    void Add(const FileHit& hit)
    {
        m_hits.Files.push_back(hit);
        if (m_hits.Files.size() == 2 * m_limit)
            Shrink();
    }

    void Shrink()
    {
        if (m_hits.Files.size() < m_limit)
            return;
        const auto last = m_hits.Files.begin() + ptrdiff_t(m_limit) - 1;
        std::ranges::nth_element(m_hits.Files, last, ComesFirst);
        m_oldest = last->Ticks;
        m_hits.Files.resize(m_limit);
    }

    const size_t m_limit;
    FileHits m_hits;
    qint64 m_oldest = std::numeric_limits<qint64>::min(); // of what is taken; the folders come in their order
};

/// What all threads of one search share.
struct Search
{
    const FileFilter Filter;
    const size_t Limit;
    const std::string& Scope;
    const std::vector<FolderPlace>& Folders;
    std::atomic<size_t> Next = 0;
};

/// The work of one thread, which takes some folders at a time.
FileHits FindSome(Search& search)
{
    constexpr size_t step = 64;
    const size_t count = search.Folders.size();
    NewestHits hits(search.Limit);
    for (size_t begin = search.Next.fetch_add(step); begin < count; begin = search.Next.fetch_add(step))
        for (size_t place = begin; place < std::min(begin + step, count); ++place)
            if (const FolderPlace& folder = search.Folders[place];
                folder.Path.starts_with(search.Scope) && !folder.Folder->IsInDoubt())
                hits.AddFolder(folder, place, search.Filter);
    return hits.Take();
}

}

FileHits FindFiles(const FileQuery& query, const std::string& scope, const std::vector<FolderPlace>& folders)
{
    constexpr int threadCount = 4;
    Search search{FileFilter(query), size_t(std::clamp(query.Limit, 1, MostHits)), scope, folders};
    std::vector<std::future<FileHits>> others;
    for (int i = 1; i < threadCount; ++i)
        others.push_back(std::async(FindSome, std::ref(search)));
    NewestHits all(search.Limit);
    all.Add(FindSome(search));
    for (std::future<FileHits>& other : others)
        all.Add(other.get());
    return all.Take();
}

}
