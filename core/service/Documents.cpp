/*
 * Chooses a document's main version and fills in the starting values of a document that the
 * program makes.
 */
#include "core/service/Documents.h"

#include <algorithm>

namespace Quillmere {

const FileVersion* DocumentDetail::PrimaryVersion() const
{
    if (Versions.IsEmpty())
        return nullptr;
    // Without a flagged version the first one serves, so only an empty list gives null. The
    // pointer leads into Versions and depends on that list.
    const auto* primary = std::ranges::find(Versions, true, &FileVersion::IsPrimary);
    return primary != Versions.end() ? primary : Versions.begin();
}

DocumentDetail NewDocument()
{
    DocumentDetail document;
    document.Title = "未命名资料";
    document.Industry = "";
    document.Category = "";
    document.DocumentStatus = "unknown";
    document.IngestionStatus = "ingested";
    document.ReplacedBy = List<QString>::Empty();
    document.Replaces = List<QString>::Empty();
    document.DownloadAccess = "free";
    document.Tags = List<QString>::Empty();
    document.Versions = List<FileVersion>::Empty();
    return document;
}

}
