#pragma once

#include "desktop/views/cloud/CloudBrowser.h"
#include "ui/Prompts.h"

namespace Quillmere {

/// What users can do with their cloud drives, by menu.
enum class CloudCommand {
    None,
    Open,
    Download,
    Refresh,
    Upload,
    NewFolder,
    Rename,
    Move,
    Copy,
    Delete,
    Search,
    Share,
    ShareTasks,
    Transfer,
    TransferTasks,
    Submit,
    Account,
    Tasks,
    CancelUpload,
};

/// What a command is about. It stays the same, whatever is selected while a menu is open.
struct CloudChoice
{
    std::vector<CloudFile> Files;
    CloudPlace Place;

    bool IsEmpty() const { return Files.empty(); }
    const CloudFile& First() const { return Files.front(); }
};

/// What the menu depends on beside the choice.
struct CloudMenuState
{
    bool IsSignedIn = false;
    bool IsReady = false;     // the folder can be changed
    bool IsUploading = false; // into the Quark drive
    bool HasSharing = false;  // has begun, and can be gone on with
    bool HasTransfer = false; // the same between the drives
    /// Whether somebody in the program takes the command.
    std::function<bool(CloudCommand)> IsOffered;
};

std::vector<MenuItem> MenuFor(const CloudChoice& choice, const CloudMenuState& state);

}
