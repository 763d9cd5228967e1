#pragma once

#include "ui/Prompts.h"

namespace Quillmere {

struct SaveAsOptions
{
    QString Title;
    QString Name;   // to begin with; the file gets its extension, whatever the user enters
    QString Filter; // "Excel 工作簿 (*.xlsx)"
    /// Asks the user for the path.
    std::function<Task<QString>(Window* owner, QString title, QString name, QString filter)> Pick = &PickNewFile;
};

/// Lets the user choose where to save a file, and saves it there. A file is replaced only with the user's consent.
/// `write` makes the file under the path that it gets, on a worker. Answers the file's path, empty when the user
/// cancels.
Task<QString> SaveAs(Window* owner, SaveAsOptions options, std::function<void(const QString& path)> write);

}
