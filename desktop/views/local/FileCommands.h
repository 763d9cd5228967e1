#pragma once

#include "desktop/views/local/LocalListing.h"
#include "ui/Prompts.h"

namespace Quillmere {

/// What users can do in the list of their own files, by menu and by key.
enum class FileCommand {
    None,
    Open,
    OpenWith,
    Reveal,
    Cut,
    Copy,
    Paste,
    CopyPath,
    Rename,
    Recycle,
    EditNotes,
    Properties,
    NewFolder,
    Refresh,
    AddFolder,
    ManageFolders,
    Upload = 17,
    Submit,
};

/// What a command is about. It stays the same, whatever is selected while a menu or question is open.
struct FileChoice
{
    std::vector<LocalEntry> Entries;
    /// Where new folders and pasted files go; empty where there is no such place.
    QString Folder;

    bool IsOne() const { return Entries.size() == 1; }
    bool IsOneFile() const { return IsOne() && !Entries[0].File.IsDirectory; }
    QStringList Paths() const;
    QStringList FilePaths() const; // without folders
};

/// What the menu depends on beside the choice.
struct FileMenuState
{
    bool CanPaste = false; // the clipboard holds files
    bool HasFolders = false;
    bool CanUpload = false;
    bool CanSubmit = false;
    bool IsSuggested = false; // the program has selected the entries: the user may mean the open folder
};

std::vector<MenuItem> MenuFor(const FileChoice& choice, const FileMenuState& state);

/// The command that a key stands for in the list; `None` for other keys.
FileCommand CommandFor(const KeyPress& key);

}
