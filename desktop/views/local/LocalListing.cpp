/*
 * Turns a query for a place, a text and a format into a sorted list. Read opens the record and
 * then picks a way: an open folder without a text is read from disk, all files and searches within
 * a folder go through the index, and the lists of opened and downloaded files start from the notes
 * in the record. Disk work runs on workers, and the wait for a folder or for noted files is
 * limited by LongestWait. All ways end in Finish, which ranks, sorts and cuts the entries.
 */
#include "desktop/views/local/LocalListing.h"

#include "base/Errors.h"
#include "core/local/FileNames.h"
#include "core/local/KnownPlaces.h"
#include "core/local/NameOrder.h"
#include "platform/Mounts.h"

#include <QFile>
#include <QHash>
#include <QSet>

#include <algorithm>
#include <map>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr auto LongestWait = 10s;

// A format as a list of extensions, which are either the only ones let in or, with AreLeftOut, the
// ones kept out.
struct Extensions
{
    QStringList Names;
    bool AreLeftOut = false;

    bool Let(const LocalFile& file) const
    {
        // Folders pass whatever the format. For the other files, a PDF under Other is in the list
        // and left out, so true != true rejects it, while a TXT gives false != true and passes.
        // The comparison is case-sensitive, so extensions must come in upper case as in
        // ExtensionsOf.
        return file.IsDirectory || Names.isEmpty() || Names.contains(file.Extension()) != AreLeftOut;
    }
};

Extensions ExtensionsOf(FileFormat format)
{
    const QStringList pdf{"PDF"}, word{"DOC", "DOCX", "RTF"}, excel{"XLS", "XLSX", "CSV"};
    switch (format) {
    case FileFormat::All: return {};
    case FileFormat::Pdf: return {pdf};
    case FileFormat::Word: return {word};
    case FileFormat::Excel: return {excel};
    // Built from the lists above, so an extension added to one of them leaves this format by
    // itself.
    case FileFormat::Other: return {pdf + word + excel, true};
    }
}

LocalEntry Entry(const LocalFile& file)
{
    return {.File = file, .Time = file.ModifiedUtc};
}

/// Gives each entry its place in the order of a text. Equal texts share one.
void Order(std::vector<LocalEntry>& entries, QString (LocalFile::*text)() const, int LocalEntry::* place)
{
    const NameOrder order;
    // Many entries share a folder or a kind, so each distinct text has its sort key made only
    // once.
    QHash<QString, QCollatorSortKey> known;
    // Points into `entries`, which therefore mustn't grow or be reordered before the places are
    // written.
    std::vector<std::pair<QCollatorSortKey, LocalEntry*>> sorted;
    for (LocalEntry& entry : entries) {
        const QString name = (entry.File.*text)();
        auto key = known.constFind(name);
        if (key == known.constEnd())
            key = known.insert(name, order.KeyOf(name));
        sorted.emplace_back(*key, &entry);
    }
    std::ranges::sort(sorted, std::less(), &decltype(sorted)::value_type::first);
    int next = 0;
    for (size_t i = 0; i < sorted.size(); i++) {
        // The place rises only where a key is greater than the one before: the names a, a, b get
        // 0, 0, 1.
        next += i > 0 && sorted[i - 1].first < sorted[i].first;
        sorted[i].second->*place = next;
    }
}

/// Sorts the entries and cuts them to the limit.
LocalListing Finish(LocalListing listing, int limit, bool (*isBefore)(const LocalEntry&, const LocalEntry&))
{
    std::vector<LocalEntry>& entries = listing.Entries;
    // The places must be set before the sort, as both orders in use compare ByName. They are
    // counted before the cut, so the entries that remain can have gaps between their places but
    // keep their order.
    Order(entries, &LocalFile::Name, &LocalEntry::ByName);
    Order(entries, &LocalFile::Folder, &LocalEntry::ByFolder);
    Order(entries, &LocalFile::Kind, &LocalEntry::ByKind);
    std::ranges::sort(entries, isBefore);
    if (std::ssize(entries) > limit)
        entries.erase(entries.begin() + limit, entries.end());
    return listing;
}

// Newest first; files of the same time go by name, which needs ByName to be set already.
bool IsNewer(const LocalEntry& a, const LocalEntry& b)
{
    return a.Time == b.Time ? a.ByName < b.ByName : a.Time > b.Time;
}

LocalListing ListFolder(const LocalLibrary::Store& store, const LocalQuery& query, const std::stop_token& stop)
try {
    store->ValidateDirectory(query.Place.Folder);
    const FolderContent content = ReadFolder(query.Place.Folder, stop);
    const Extensions extensions = ExtensionsOf(query.Format);
    LocalListing listing{.UnreadableNames = content.UnreadableNames};
    for (const LocalFile& file : content.Entries)
        if (extensions.Let(file))
            listing.Entries.push_back(Entry(file));
    // Folders come before files, and each group goes by name. The cut is at MostEntries and not at
    // the query's limit, so that the remainder can be handed over as well.
    listing = Finish(std::move(listing), MostEntries, [](const LocalEntry& a, const LocalEntry& b) {
        return a.File.IsDirectory == b.File.IsDirectory ? a.ByName < b.ByName : a.File.IsDirectory;
    });
    // With a limit of 500 and 25,000 entries in the folder, 20,000 survive the cut: 500 stay in
    // Entries and 19,500 move to Rest.
    if (std::ssize(listing.Entries) > query.Limit) {
        const auto rest = listing.Entries.begin() + query.Limit;
        listing.Rest.assign(rest, listing.Entries.end());
        listing.Entries.erase(rest, listing.Entries.end());
    }
    return listing;
} catch (const Exception& error) {
    // An Io error without a message for the user is taken for a folder that is gone, like
    // NotFound. Everything else, such as a cancellation, passes through unchanged.
    const bool isGone = error.Kind() == ErrorKind::NotFound || (error.Kind() == ErrorKind::Io && !error.IsForUser());
    if (!isGone)
        throw;
    throw Exception::ForUser(ErrorKind::NotFound, LocalLibraryStore::FolderIsMissing, error.Place());
}

using Notes = std::vector<LocalFileMetadata>;

/// Whether what is noted about a file brings it into the list.
bool IsWanted(const LocalFileMetadata& about, const LocalQuery& query)
{
    // An empty text is contained in any tag and any path, so without a search the opened and
    // downloaded files are all found.
    const bool isTagged = about.Tags.contains(query.Text, Qt::CaseInsensitive);
    const bool isFound = isTagged || about.Path.contains(query.Text, Qt::CaseInsensitive) ||
                         LocalFile{.Path = about.Path}.Name().contains(AsInNames(query.Text), Qt::CaseInsensitive);
    switch (query.Place.Scope) {
    case LocalScope::Recent: return about.LastOpenedUtc && isFound;
    case LocalScope::Downloaded: return about.DocumentId && isFound;
    // For all files and open folders, the index looks for the text itself, so the notes add only
    // matches by tag. The check for an empty text keeps every tagged file from coming in when
    // nothing is searched.
    default: return !query.Text.isEmpty() && isTagged;
    }
}

Notes FindNotes(const LocalLibraryStore& store, const LocalQuery& query)
{
    const Extensions extensions = ExtensionsOf(query.Format);
    const List<QString> roots = store.Roots();
    // A place without a folder stands for all added folders. A noted file outside them is
    // therefore left out, even from the files opened last.
    const QStringList folders =
        query.Place.Folder.isEmpty() ? QStringList(roots.begin(), roots.end()) : QStringList(query.Place.Folder);
    Notes notes;
    for (const LocalFileMetadata& about : store.TrackedFiles())
        if (IsWanted(about, query) && extensions.Let({.Path = about.Path}) &&
            !AddedFolderOf(about.Path, folders).isEmpty())
            notes.push_back(about);
    return notes;
}

// Groups the notes by the place that KnownPlace finds for each path among the mounts. Within a
// group they keep their order.
std::vector<Notes> ByDisk(const Notes& notes)
{
    QSet<QString> mounts;
    for (const Mount& mount : Mounts())
        mounts.insert(QFile::decodeName(mount.Folder.c_str()));
    std::map<QString, Notes> disks;
    for (const LocalFileMetadata& about : notes)
        disks[KnownPlace(mounts, about.Path)].push_back(about);
    std::vector<Notes> result;
    for (const auto& [mount, those] : disks)
        result.push_back(those);
    return result;
}

struct NotedFile
{
    LocalFileMetadata About;
    std::optional<LocalFile> File; // none when it can't be read
};

std::vector<NotedFile> ReadDisk(const Notes& notes, const std::stop_token& stop)
{
    std::vector<NotedFile> files;
    for (const LocalFileMetadata& about : notes) {
        // Checked before each file, so a long list can be given up between two files.
        ThrowIfCancelled(stop);
        // A file that can't be read keeps its note with an empty File; the lists decide whether to
        // show it.
        files.push_back({about, LocalFile::ReadFile(about.Path)});
    }
    return files;
}

/// Reads the files that come into the list by what is noted about them. Each disk is read by itself, as one may hang.
Task<std::vector<NotedFile>> ReadNotedFiles(QObject* owner, LocalLibrary::Store store, LocalQuery query,
                                            std::stop_token stop)
{
    const std::vector<Notes> disks = co_await OnWorker(owner, [=] { return ByDisk(FindNotes(*store, query)); });
    // One deadline for all disks together: three that hang cost ten seconds, not thirty.
    const std::stop_token late = StopAfter(owner, LongestWait);
    std::vector<Task<std::vector<NotedFile>>> readings;
    // All readings are started before the first is awaited, so they can run side by side. They get
    // `stop` and not `late`, which only limits the waiting.
    for (const Notes& disk : disks)
        readings.push_back(OnWorker(owner, &ReadDisk, disk, stop));
    std::vector<NotedFile> files;
    for (size_t i = 0; i < disks.size(); i++) {
        const auto read = co_await UntilStop(owner, late, std::move(readings[i]));
        // A disk that took too long gives its notes without files, just as if each file had been
        // unreadable.
        if (read)
            files.insert(files.end(), read->begin(), read->end());
        else
            std::ranges::transform(disks[i], std::back_inserter(files),
                                   [](const LocalFileMetadata& about) { return NotedFile{about, {}}; });
    }
    co_return files;
}

/// Lists the files opened last, also if they can't be read any more.
LocalListing ListOpened(const std::vector<NotedFile>& files, const LocalQuery& query)
{
    LocalListing listing;
    for (const auto& [about, file] : files) {
        listing.Entries.push_back(Entry(file.value_or(LocalFile{.Path = about.Path})));
        // The time is there, because for this scope IsWanted lets in only notes that have one.
        listing.Entries.back().Time = *about.LastOpenedUtc;
        listing.Entries.back().IsMissing = !file;
    }
    return Finish(std::move(listing), query.Limit, IsNewer);
}

/// Lists what the index has found, and what the notes add to it.
LocalListing ListFound(const FoundFiles& found, const std::vector<NotedFile>& noted, const LocalQuery& query)
{
    LocalListing listing{.IsComplete = found.IsComplete, .UnreadableNames = found.UnreadableNames};
    // A file can be found by the index and by its tag; its path keeps it from being listed twice.
    QSet<QString> paths;
    for (const LocalFile& file : found.Files) {
        paths.insert(file.Path);
        listing.Entries.push_back(Entry(file));
    }
    for (const NotedFile& one : noted)
        if (one.File && !paths.contains(one.File->Path))
            listing.Entries.push_back(Entry(*one.File));
    return Finish(std::move(listing), query.Limit, IsNewer);
}

LocalListing ListDownloaded(const std::vector<NotedFile>& files, const LocalQuery& query)
{
    // With nothing from the index, the list consists of the noted files that could be read.
    return ListFound({}, files, query);
}

}

Task<LocalListing> LocalListings::Read(LocalQuery query, std::stop_token stop)
{
    const LocalLibrary::Store store = co_await m_library.Open();
    const LocalScope scope = query.Place.Scope;
    // All files come from the index even without a text, whereas an open folder needs it only for
    // a search.
    if (scope == LocalScope::AllFiles || (scope == LocalScope::Folder && !query.Text.isEmpty()))
        co_return co_await Search(store, query, stop);
    if (scope == LocalScope::Folder) {
        auto listing =
            co_await UntilStop(this, StopAfter(this, LongestWait), OnWorker(this, &ListFolder, store, query, stop));
        // Nothing came within LongestWait. There is no other disk to show instead, so the query
        // fails and names the folder.
        if (!listing)
            throw Exception(ErrorKind::TimeOut, query.Place.Folder);
        co_return std::move(*listing);
    }
    std::vector<NotedFile> files = co_await ReadNotedFiles(this, store, query, stop);
    co_return co_await OnWorker(this, scope == LocalScope::Recent ? &ListOpened : &ListDownloaded, std::move(files),
                                query);
}

Task<LocalListing> LocalListings::Search(LocalLibrary::Store store, LocalQuery query, std::stop_token stop)
{
    const Extensions extensions = ExtensionsOf(query.Format);
    const List<QString> roots = co_await OnWorker(this, [=] { return store->Roots(); });
    // A cancelled search ends here, before it can touch the folders that others observe.
    ThrowIfCancelled(stop);
    m_library.Folders = QStringList(roots.begin(), roots.end()); // another program may have changed them
    const FileQuery wanted{.AddedFolders = m_library.Folders,
                           .Folder = query.Place.Folder,
                           .Text = query.Text,
                           .Extensions = extensions.Names,
                           .LeavesExtensionsOut = extensions.AreLeftOut,
                           .Limit = query.Limit};
    FoundFiles found = co_await OnWorker(this, &FileIndex::Search, Index(), wanted, stop);
    std::vector<NotedFile> tagged = co_await ReadNotedFiles(this, store, query, stop);
    co_return co_await OnWorker(this, &ListFound, std::move(found), std::move(tagged), query);
}

std::shared_ptr<FileIndex> LocalListings::Index()
{
    // The index is made once and kept for later searches. Its Run is started but not awaited, so a
    // first search can get an incomplete answer; RestIsHere is raised on the UI thread when the
    // index reports back.
    if (!m_index) {
        m_index = std::make_shared<FileIndex>(ToUiThread(this, [this] { RestIsHere(); }));
        Spawn(this, [this]() -> Task<> { co_await OnWorker(this, &FileIndex::Run, m_index); });
    }
    return m_index;
}

}
