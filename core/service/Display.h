#pragma once

#include <QString>

#include <optional>

/// The short texts in which users read statuses and sizes.
namespace Quillmere {

struct DocumentSummary;

namespace Display {

QString Status(const QString& code);
QString ListStatus(const DocumentSummary& summary);
QString StatusToolTip(const DocumentSummary& summary);

/// In B, KB or MB, with at most one decimal in the user's own form.
QString Size(std::optional<qint64> bytes);

/// In GB or TB with at most two decimals; smaller sizes as in `Size`.
QString Capacity(qint64 bytes);

}

}
