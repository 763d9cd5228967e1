#include "core/service/Documents.h"

namespace Quillmere {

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
