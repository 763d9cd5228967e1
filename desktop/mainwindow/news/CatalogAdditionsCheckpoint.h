#pragma once

#include "ui/Tasks.h"

#include <QDate>
#include <QString>

namespace Quillmere {

/// When the user was last told of new documents, and up to which one. All copies of the program share the file, so that
/// together they tell it once a day.
struct CatalogAdditionsCheckpoint
{
    struct Outcome;

    QDate Date;
    QString Cursor; // the service's own text

    bool operator==(const CatalogAdditionsCheckpoint&) const = default;

    /// Nothing when the file is missing or unusable.
    static std::optional<CatalogAdditionsCheckpoint> Read(const QString& path);

    /// Calls `dispatch`, which shows the notice and answers whether it is shown, unless another copy was faster or the
    /// day has had its notice. `expected` is what the caller last knew of the file.
    static Task<Outcome> TryDispatch(QObject* owner, QString path, std::optional<CatalogAdditionsCheckpoint> expected,
                                     CatalogAdditionsCheckpoint next, std::function<bool()> dispatch);
};

struct CatalogAdditionsCheckpoint::Outcome
{
    bool IsDispatched;
    std::optional<CatalogAdditionsCheckpoint> Stored; // what the file holds now
};

}
