#pragma once

#include "core/local/FileIndex.h"
#include "core/local/LocalFile.h"
#include "desktop/views/local/LocalLibrary.h"
#include "desktop/views/local/LocalPlace.h"

namespace Quillmere {

/// The kinds of files that the list can be narrowed down to, in the order offered.
enum class FileFormat { All, Pdf, Word, Excel, Other };

/// The longest list. So many rows take the window no time.
constexpr int MostEntries = 20'000;

struct LocalQuery
{
    LocalPlace Place = {};
    /// A piece of the path, or of the tags. With it, an open folder is searched with all that lies in it.
    QString Text = "";
    FileFormat Format = FileFormat::All;
    int Limit = 500;

    bool IsNarrowed() const { return !Text.isEmpty() || Format != FileFormat::All; }
};

/// A row of the list.
struct LocalEntry
{
    LocalFile File;
    /// When the file was opened, in the list of those opened last; else when it was changed.
    DateTime Time;
    /// Whether the file was opened once, and can't be read any more.
    bool IsMissing = false;

    // Its places in the list by name, folder and kind, so that the UI thread sorts thousands in no time.
    int ByName = 0;
    int ByFolder = 0;
    int ByKind = 0;
};

struct LocalListing
{
    std::vector<LocalEntry> Entries;
    /// What an open folder holds beyond the query's limit, up to `MostEntries` in all.
    std::vector<LocalEntry> Rest = {};
    /// False while the added folders are being read. `LocalListings::RestIsHere` tells when it would be true.
    bool IsComplete = true;
    /// Files and folders that no list can show.
    int UnreadableNames = 0;
};

/// Reads what the list shows. Disks that don't answer in ten seconds are left out, or it fails if that leaves nothing.
class LocalListings : public QObject
{
public:
    explicit LocalListings(LocalLibrary& library) : m_library(library) {}

    /// `stop` ends it with a cancellation.
    Task<LocalListing> Read(LocalQuery query, std::stop_token stop);

    Event<> RestIsHere;

private:
    Task<LocalListing> Search(LocalLibrary::Store store, LocalQuery query, std::stop_token stop);
    std::shared_ptr<FileIndex> Index();

    LocalLibrary& m_library;
    std::shared_ptr<FileIndex> m_index; // made for the first search
};

}
