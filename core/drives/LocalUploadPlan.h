#pragma once

#include "base/Records.h"

#include <QStringList>

#include <stop_token>

namespace Quillmere {

struct LocalUploadItem
{
    QString Path;
    QString Relative; // names from the selected file or folder on, with slashes between
    bool Directory = false;
    qint64 Size = 0;

    RECORD(LocalUploadItem, Path, Relative, Directory, Size)
};

/// What a selection of files and folders puts into a drive: each folder before what it holds.
struct LocalUploadPlan
{
    List<LocalUploadItem> Items;
    qint64 Total = 0; // bytes

    /// Takes 10,000 items, and 64 folders one in another. Links are refused, and so are names that differ by case alone
    /// or that other systems don't take; the refusal names the item. What is neither file nor folder is left out.
    static LocalUploadPlan Create(const QStringList& paths, std::stop_token stop);

    RECORD(LocalUploadPlan, Items, Total)
};

}
