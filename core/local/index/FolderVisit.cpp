/*
 * Carries out an errand by listing the whole folder or by asking only for the changed names.
 * Either way `Add` sorts each entry into files, folders or unreadable names, after `IsLeftOut` has
 * had its say.
 */
#include "core/local/index/FolderVisit.h"

#include "base/Errors.h"
#include "core/local/index/CaselessText.h"
#include "platform/OpenFolder.h"

#include <QUtf8StringView>

#include <algorithm>

namespace Quillmere {

namespace {

void Add(const FolderErrand& errand, const OpenFolder& folder, const OpenFolder::Entry& entry, FolderFindings& findings)
{
    if (entry.Type == FileType::Other || IsLeftOut(errand.Path, entry.Name))
        return;
    // Comes before the type is looked at, so a folder with such a name is counted but not listed
    // among the folders. A file without a status by now is passed over.
    if (!QUtf8StringView(entry.Name).isValidUtf8())
        findings.Files.AddUnreadable(entry.Name);
    else if (entry.Type == FileType::Folder)
        findings.Folders.emplace(entry.Name);
    else if (const std::optional<FileStatus> file = folder.StatusOf(entry.Name))
        findings.Files.Add(entry.Name, file->Size, file->ModifiedAt);
}

}

bool IsLeftOut(const std::string& folder, std::string_view name)
{
    // Built once, as this runs for every entry. It ignores case, so "Film.PART" is left out too.
    static const CaselessText unfinished(".part");
    constexpr std::string_view ofSystem[] = {"proc", "sys", "dev"};
    return name.starts_with('.') || unfinished.IsAtEndOf(name) ||
           (folder == "/" && std::ranges::find(ofSystem, name) != std::end(ofSystem)) ||
           (folder == "/run/" && name != "media");
}

FolderFindings CarryOut(const FolderErrand& errand, OpenFolder& folder, const std::stop_token& stop)
{
    FolderFindings findings;
    // A changed name that no longer exists leaves no trace in the findings.
    if (errand.IsWhole)
        while (const std::optional<OpenFolder::Entry> entry = folder.Next()) {
            // Asked at each entry, as a folder can be long; what was found so far is lost then.
            ThrowIfCancelled(stop);
            Add(errand, folder, *entry, findings);
        }
    else
        for (const std::string& name : errand.Changed)
            if (const std::optional<FileStatus> status = folder.StatusOf(name.c_str()))
                Add(errand, folder, {name.c_str(), status->Type}, findings);
    findings.Files.Pack();
    return findings;
}

}
