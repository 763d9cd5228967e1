/*
 * Writes a file through a hidden draft beside its target, then moves the draft into place, so that
 * a failed `write` leaves an existing file as it was. SaveAs asks the questions and sends Save to
 * a worker. When Save finds the name taken and may not replace, it answers false, and SaveAs asks
 * before it calls Save again.
 */
#include "desktop/shell/SaveAs.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"
#include "platform/Moves.h"

#include <QFileInfo>
#include <QScopeGuard>
#include <QUuid>

#include <filesystem>

namespace Quillmere {

namespace {

enum class Taken { Keep, Replace };

// Renames over the canonical path, so a link stays a link and the file behind it is replaced.
void Replace(const QString& from, const QString& to)
{
    const QFileInfo old(to);
    const QString place = old.exists() ? old.canonicalFilePath() : to; // where a link leads
    std::error_code error;
    std::filesystem::rename(from.toStdU16String(), place.toStdU16String(), error);
    if (error)
        ThrowSystemError(error.value(), to);
}

/// Writes the file. False when the name is taken and that file has to stay.
bool Save(const QString& path, Taken taken, const std::function<void(const QString& path)>& write)
{
    const QString draft = QFileInfo(path).absolutePath() + "/." + GuidText(QUuid::createUuid()) + Extension(path);
    // After a successful move nothing is left under the draft's name; after a failure or a refusal
    // this clears it away.
    const auto removal = qScopeGuard([=] { QFile::remove(draft); });
    write(draft);
    try {
        taken == Taken::Replace ? Replace(draft, path) : MoveWithoutReplacing(draft, path);
    } catch (const Exception& error) {
        if (error.Kind() != ErrorKind::AlreadyExists)
            throw;
        return false;
    }
    return true;
}

}

Task<QString> SaveAs(Window* owner, SaveAsOptions options, std::function<void(const QString& path)> write)
{
    const QString chosen = co_await options.Pick(owner, options.Title, options.Name, options.Filter);
    if (chosen.isEmpty())
        co_return {};
    const QString extension = Extension(options.Name);
    // With the name "List.xlsx", "a.XLSX" counts as complete, while "a" becomes "a.xlsx", a name
    // that may turn out to be taken.
    const bool isComplete = chosen.endsWith(extension, Qt::CaseInsensitive);
    const QString path = isComplete ? chosen : chosen + extension;
    // The dialog has asked about the name that the user chose, but about no other.
    if (co_await OnWorker(owner, &Save, path, isComplete ? Taken::Replace : Taken::Keep, write))
        co_return path;
    const QString question = "“" + QFileInfo(path).fileName() + "”已存在。要替换它吗？";
    if (co_await ShowMessage(owner, options.Title, question, {"取消", "替换"}) != 1)
        co_return {};
    // `write` runs a second time here, since the first draft was removed when Save answered false.
    co_await OnWorker(owner, &Save, path, Taken::Replace, write);
    co_return path;
}

}
