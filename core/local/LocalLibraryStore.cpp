/*
 * Keeps a JSON record of folders and of notes on files, and changes files on disk together with
 * their notes. Reads go through `Current`, which returns a copy and parses the file again when its
 * time or size differs. The record is written only in `Change`, which holds a lock file from the
 * fresh reading to the replacement. Moves, transfers and new folders run inside `KeepNotes`: it
 * writes the notes for the new places first, then does the work, and finally lets `DropWrongNotes`
 * remove those that the outcome has made wrong.
 */
#include "core/local/LocalLibraryStore.h"

#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/Text.h"
#include "core/local/FileNames.h"
#include "core/local/KnownPlaces.h"
#include "core/local/NewerFile.h"
#include "core/local/PhysicalEntries.h"
#include "platform/FileLock.h"
#include "platform/Folders.h"
#include "platform/Moves.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QHash>
#include <QScopeGuard>
#include <QSet>

#include <filesystem>

namespace Quillmere {

namespace {

[[noreturn]] void Refuse(const char* message, ErrorKind kind = ErrorKind::Io)
{
    throw Exception::ForUser(kind, message);
}

LocalLibraryData Parse(const QByteArray& json)
try {
    const auto data = ReadJson<LocalLibraryData>(json, JsonNames::AsDeclared);
    // Absent lists and null texts are refused here, so the rest of the code can go through roots
    // and paths without testing for them.
    const bool isWhole = data && !data->Roots.IsAbsent() && !data->Files.IsAbsent() &&
                         std::ranges::none_of(data->Roots, &QString::isNull) &&
                         std::ranges::none_of(data->Files, &QString::isNull, &LocalFileMetadata::Path);
    // This lands in the handler below, which turns it into the message for the user. The refusal
    // of another schema is already meant for the user and passes through unchanged.
    if (!isWhole)
        throw Exception(ErrorKind::Json, "null");
    if (data->Schema != 1)
        Refuse("请使用新版Tarvane打开本地资料。");
    return *data;
} catch (const Exception& error) {
    if (error.IsForUser())
        throw;
    Refuse("本地资料记录无法读取。", ErrorKind::Json);
}

/// Whether the paths lead to the same file and differ in case at most: some disks ignore case.
bool IsItself(const QString& source, const QString& target)
{
    std::error_code error;
    // The text is compared first, which spares the disk for most pairs. If either file is missing,
    // `equivalent` reports an error and gives false. "A.pdf" and "a.pdf" are the same file on a
    // disk that ignores case, but two files on others.
    return EqualsIgnoringCase(source, target) &&
           std::filesystem::equivalent(QFile::encodeName(source).toStdString(), QFile::encodeName(target).toStdString(),
                                       error);
}

// Changes only the case of a name. On a disk that ignores case the target seems to exist, as it is
// the source itself, so a direct move without replacing would be refused. The name in between lies
// in the same folder, so neither step leaves the disk.
void MoveOverFreeName(const QString& source, const QString& target)
{
    const QString between = QFileInfo(source).path() + "/.tarvane-rename-" + QUuid::createUuid().toString(QUuid::Id128);
    MoveWithoutReplacing(source, between);
    try {
        MoveWithoutReplacing(between, target);
    } catch (...) {
        // The second step failed, so the item gets its old name back before the error goes on;
        // otherwise it would stay under the hidden name in between.
        MoveWithoutReplacing(between, source);
        throw;
    }
}

void MakeNewFolder(const QString& folder)
{
    std::error_code error;
    const bool isNew = std::filesystem::create_directory(QFile::encodeName(folder).toStdString(), error);
    // An existing folder gives false without an error, while something else of that name may give
    // `file_exists`. Both end in the same message below.
    if (error && error != std::errc::file_exists)
        ThrowSystemError(error.value(), folder);
    if (!isNew)
        Refuse("已有同名文件或文件夹。", ErrorKind::AlreadyExists);
}

/// Adds a root. False if the folder already belongs to the library.
bool AddTo(LocalLibraryData& data, const QString& root)
{
    if (std::ranges::any_of(data.Roots, [&](const QString& outer) { return IsWithin(root, outer); }))
        return false;
    // Roots inside the new one are absorbed, so that none lies in another: adding "/a" to "/a/b"
    // and "/c" leaves "/c" and "/a".
    std::vector<QString> roots(data.Roots.begin(), data.Roots.end());
    std::erase_if(roots, [&](const QString& inner) { return IsWithin(inner, root); });
    roots.push_back(root);
    data.Roots = std::move(roots);
    return true;
}

LocalFileMetadata NotesOn(const LocalLibraryData& data, const QString& path)
{
    const auto found = std::ranges::find(data.Files, path, &LocalFileMetadata::Path);
    return found == data.Files.end() ? LocalFileMetadata{.Path = path} : *found;
}

QSet<QString> PathsOf(const std::vector<LocalFileMetadata>& notes)
{
    QSet<QString> paths;
    for (const LocalFileMetadata& note : notes)
        paths.insert(note.Path);
    return paths;
}

/// Drops the notes on these paths. False if there are none.
bool Forget(LocalLibraryData& data, const QSet<QString>& paths)
{
    std::vector<LocalFileMetadata> files(data.Files.begin(), data.Files.end());
    const bool isNoted = std::erase_if(files, [&](const auto& file) { return paths.contains(file.Path); }) > 0;
    data.Files = std::move(files);
    return isNoted;
}

/// Adds notes, in place of those on the same paths.
void Put(LocalLibraryData& data, const std::vector<LocalFileMetadata>& notes)
{
    // Dropping the old notes first keeps one entry for each path, provided that `notes` itself has
    // no path twice.
    Forget(data, PathsOf(notes));
    std::vector<LocalFileMetadata> files(data.Files.begin(), data.Files.end());
    files.insert(files.end(), notes.begin(), notes.end());
    data.Files = std::move(files);
}

/// The notes on the items, copied for their new places. Where a name is taken, the file there keeps its own notes.
std::vector<LocalFileMetadata> NotesAtTargets(const List<LocalFileMetadata>& files,
                                              const std::vector<LocalTransfer>& items)
{
    QHash<QString, QString> targets;
    for (const LocalTransfer& item : items)
        targets.insert(item.Source, item.Target);
    std::vector<LocalFileMetadata> notes;
    for (LocalFileMetadata file : files) {
        // An item also covers what lies in it: for "/r/a" going to "/r/b", the note on
        // "/r/a/x.pdf" is copied for "/r/b/x.pdf".
        const QString source = KnownPlace(targets, file.Path), target = targets.value(source);
        // A target that exists normally belongs to another file. When only the case of the name
        // changes, it is the source itself, and its notes must still go along.
        if (source.isEmpty() || (QFileInfo::exists(target) && !IsItself(source, target)))
            continue;
        file.Path = target + file.Path.sliced(source.size());
        notes.push_back(file);
    }
    return notes;
}

/// The paths of notes on files that have gone, and whose names the items will get.
QSet<QString> PathsOfOthers(const List<LocalFileMetadata>& files, const std::vector<LocalTransfer>& items)
{
    QSet<QString> targets;
    for (const LocalTransfer& item : items)
        targets.insert(item.Target);
    QSet<QString> paths;
    // Notes can outlive their files. Without this, a new file at such a path would take over the
    // tags and the document of the one that has gone. Where the target still exists, its notes are
    // left alone.
    for (const LocalFileMetadata& file : files)
        if (const QString target = KnownPlace(targets, file.Path); !target.isEmpty() && !QFileInfo::exists(target))
            paths.insert(file.Path);
    return paths;
}

}

LocalLibraryStore::LocalLibraryStore(const QString& folder) : m_path(folder + "/library.json")
{
    MakeFolder(folder);
    // Reading at once makes a record that can't be parsed fail here, before anything could be
    // written over it.
    Current(true);
}

bool LocalLibraryStore::IsRoot(const QString& path) const
{
    return std::ranges::any_of(Roots(), [&](const QString& root) { return IsSamePath(root, path); });
}

bool LocalLibraryStore::Contains(const QString& path) const
{
    return std::ranges::any_of(Roots(), [&](const QString& root) { return IsWithin(path, root); });
}

void LocalLibraryStore::AddRoot(const QString& folder)
{
    const QString root = WithCanonicalParent(folder);
    if (!QFileInfo(root).isDir())
        Refuse("文件夹不存在或无法访问。", ErrorKind::NotFound);
    // `isDir` follows links, so a link to a folder gets past the test above and is caught here.
    if (HasLink(root))
        Refuse("请选择实际资料文件夹。");
    Change([&](LocalLibraryData& data) { return AddTo(data, root); });
}

void LocalLibraryStore::RemoveRoot(const QString& folder)
{
    Change([&](LocalLibraryData& data) {
        std::vector<QString> roots(data.Roots.begin(), data.Roots.end());
        const bool isRoot = std::erase_if(roots, [&](const QString& root) { return IsSamePath(root, folder); }) > 0;
        data.Roots = std::move(roots);
        // False, when the folder was no root, spares the writing.
        return isRoot;
    });
}

LocalFileMetadata LocalLibraryStore::Metadata(const QString& path) const
{
    return NotesOn(Current(), path);
}

void LocalLibraryStore::Update(const QString& path, const std::function<void(LocalFileMetadata&)>& change)
{
    // The notes are read, changed and saved under one lock, so changes that another program makes
    // to other fields in the meantime aren't lost.
    Change([&](LocalLibraryData& data) {
        LocalFileMetadata file = NotesOn(data, path);
        change(file);
        Put(data, {file});
        return true;
    });
}

void LocalLibraryStore::TrackDownload(const QString& path, const QUuid& documentId, const QUuid& versionId,
                                      const QString& sha256)
{
    const QString place = WithCanonicalParent(path);
    Change([&](LocalLibraryData& data) {
        // The result doesn't matter: the note has to be saved even if the folder already belongs
        // to a root. Starting from the existing notes keeps tags and remarks when a file is
        // downloaded again.
        AddTo(data, QFileInfo(place).path());
        LocalFileMetadata file = NotesOn(data, place);
        file.DocumentId = documentId;
        file.VersionId = versionId;
        file.Sha256 = sha256;
        Put(data, {file});
        return true;
    });
}

void LocalLibraryStore::Move(const QString& source, const QString& target, const std::stop_token& stop)
{
    if (!Contains(source) || !Contains(target))
        Refuse("请在已添加的资料文件夹内移动文件。");
    ValidateEntry(source);
    if (IsRoot(source))
        Refuse("请先在管理文件夹中移除该目录，再修改其位置。");
    if (source == target)
        return;
    if (HasLink(QFileInfo(target).path()))
        Refuse("请选择实际资料文件夹作为目标位置。");
    // Found out before the test for a taken name, which would otherwise refuse to turn "a.pdf"
    // into "A.pdf" on a disk that ignores case.
    const bool isItself = IsItself(source, target);
    if (QFileInfo::exists(target) && !isItself)
        Refuse("目标位置已有同名文件，请更换名称。", ErrorKind::AlreadyExists);
    if (IsWithin(target, source))
        Refuse("不能将文件夹移动到自身内部。");

    const std::vector<LocalTransfer> item{{source, target, true}};
    FileProgress progress;
    KeepNotes(item, progress, [&] {
        // Only files whose name really changes go through `TransferFiles`, which takes the stop.
        // Folders and mere changes of case are renamed, and can't be stopped halfway.
        if (!isItself && !QFileInfo(source).isDir())
            return TransferFiles(item, progress, stop);
        isItself ? MoveOverFreeName(source, target) : MoveWithoutReplacing(source, target);
        // Set only after the rename has succeeded. If it throws, the count stays 0, and
        // `DropWrongNotes` takes back the notes for the target instead of those on the source.
        progress.Arrived = 1;
    });
}

QString LocalLibraryStore::Rename(const QString& path, const QString& name)
{
    ValidateListedName(name);
    const QString target = QFileInfo(path).path() + '/' + name;
    // `Move` makes the remaining checks, and an empty token never asks for a stop.
    Move(path, target, {});
    return target;
}

QString LocalLibraryStore::NewFolder(const QString& parent, const QString& name)
{
    ValidateDirectory(parent);
    ValidateListedName(name);
    const QString folder = parent + '/' + name;
    FileProgress progress;
    // The item has no source, so no notes are copied. It serves to drop old notes on a folder of
    // that name that has gone, and on what lay in it.
    KeepNotes({{.Target = folder}}, progress, [&] { MakeNewFolder(folder); });
    return folder;
}

void LocalLibraryStore::Transfer(const std::vector<LocalTransfer>& items, FileProgress& progress,
                                 const std::stop_token& stop)
{
    KeepNotes(items, progress, [&] { TransferFiles(items, progress, stop); });
}

void LocalLibraryStore::ValidateEntry(const QString& path) const
{
    if (!Contains(path))
        Refuse("文件不在已添加的资料文件夹内。");
    ValidatePhysicalEntry(path);
}

void LocalLibraryStore::ValidateFile(const QString& path) const
{
    ValidateEntry(path);
    if (QFileInfo(path).isDir())
        Refuse("请选择文件。");
}

void LocalLibraryStore::ValidateDirectory(const QString& path) const
{
    // Asked first, so that a missing folder, perhaps on a disk that isn't connected, gets its own
    // message and `NotFound`.
    if (!QFileInfo::exists(path))
        Refuse(FolderIsMissing, ErrorKind::NotFound);
    ValidateEntry(path);
    if (!QFileInfo(path).isDir())
        Refuse("文件夹不存在或已移动。", ErrorKind::NotFound);
}

LocalLibraryData LocalLibraryStore::Current(bool surely) const
{
    const std::scoped_lock lock(m_mutex);
    const QFileInfo file(m_path);
    // Taken before the reading: if another program writes in between, the stored version is the
    // older one, and the next call reads again. If `Parse` throws, the version stays as it was.
    const std::pair version(file.lastModified().toMSecsSinceEpoch(), file.size());
    // `surely` is needed because two writes within the same millisecond and of the same size can't
    // be told apart by the version.
    if ((surely || version != m_version) && file.exists()) // deleted by hand, it comes back with the next change
        m_data = Parse(ReadFile(m_path));
    m_version = version;
    return m_data;
}

void LocalLibraryStore::Change(const std::function<bool(LocalLibraryData&)>& change)
{
    const FileLock lock = FileLock::Await(m_path + ".lock", std::chrono::seconds(2));
    // Read under the lock, so that the change builds on what other programs have saved and not on
    // an older copy.
    LocalLibraryData data = Current(true);
    // Must precede `change`, as it gets the record as read, in the form in which this program
    // would write it. Once this store has written, the step is left out.
    if (!m_hasWritten)
        KeepIfNewer(m_path, WriteJson(data, JsonNames::AsDeclared));
    if (!change(data))
        return;
    m_hasWritten = true;
    ReplaceFile(m_path, WriteJson(data, JsonNames::AsDeclared));
    // Takes over the new content and version, so that the next read doesn't parse the store's own
    // writing again.
    Current(true);
}

void LocalLibraryStore::KeepNotes(const std::vector<LocalTransfer>& items, FileProgress& progress,
                                  const std::function<void()>& work)
{
    // Copies and stale notes depend on which files exist now, so both are worked out before `work`
    // changes that.
    const List<LocalFileMetadata> files = TrackedFiles();
    const std::vector<LocalFileMetadata> copies = NotesAtTargets(files, items);
    const QSet<QString> others = PathsOfOthers(files, items);
    if (copies.empty() && others.isEmpty())
        return work();
    // Saved ahead of the work, so that notes aren't lost if the program ends during it. `Forget`
    // must come first: `others` and `copies` can share paths, and the other order would drop the
    // fresh copies.
    Change([&](LocalLibraryData& data) {
        Forget(data, others);
        Put(data, copies);
        return true;
    });
    // Runs after success and after an exception alike, and reads `Arrived` only then, when it
    // tells how far the work got.
    const auto end = qScopeGuard([&] { DropWrongNotes(items, progress.Arrived, copies); });
    work();
}

void LocalLibraryStore::DropWrongNotes(const std::vector<LocalTransfer>& items, int arrived,
                                       const std::vector<LocalFileMetadata>& copies) noexcept
try {
    QSet<QString> missing;
    QHash<QString, QString> moved;
    // With two moves and `arrived` 1, the first source goes to `moved` and the second target to
    // `missing`. Copied items that arrived are in neither, as their notes are right in both
    // places.
    for (const LocalTransfer& item : items)
        if (arrived-- <= 0)
            missing.insert(item.Target);
        else if (item.Move)
            moved.insert(item.Source, item.Target);
    QSet<QString> wrong = PathsOf(copies);
    // Of the copied notes, only those for targets that weren't reached are wrong.
    wrong.removeIf([&](const QString& path) { return KnownPlace(missing, path).isEmpty(); });
    for (const LocalFileMetadata& file : TrackedFiles())
        if (const QString source = KnownPlace(moved, file.Path); !source.isEmpty()) {
            // A source may still be there after its move, and then keeps its notes. After a mere
            // change of case the old path also seems to exist, but it is the moved file, so its
            // old note goes.
            const bool stays = QFileInfo::exists(file.Path) && !IsItself(source, moved[source]);
            if (!stays)
                wrong.insert(file.Path);
        }
    // If nothing is wrong, `Forget` returns false and the record isn't written a second time.
    Change([&](LocalLibraryData& data) { return Forget(data, wrong); });
} catch (const Exception&) { // the files are where they belong, and a note too many harms nothing
    ReportError(std::current_exception(), "LocalLibraryStore", false);
}

}
