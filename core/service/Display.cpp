/*
 * Turns status codes and byte counts into the short texts that users read. ListStatus and
 * StatusToolTip build on Status and let a pending ingestion go before the document's own status.
 * Size and Capacity choose the unit by threshold and leave rounding and the locale's decimal point
 * to InUnits.
 */
#include "core/service/Display.h"

#include "base/Text.h"
#include "core/service/Documents.h"

#include <QLocale>
#include <QStringList>

#include <cmath>

namespace Quillmere::Display {

namespace {

constexpr qint64 Kilo = 1024, Mega = 1024 * Kilo, Giga = 1024 * Mega, Tera = 1024 * Giga;

/// Halves are rounded away from zero; zeros at the end and group separators are left out.
QString InUnits(qint64 bytes, qint64 unit, int decimals, const char* name)
{
    // 1300 bytes in KB with one decimal: 1.2695 times 10 rounds to 13, which gives "1.3 KB". 2048
    // bytes give "2 KB", as the shortest form has no trailing zero.
    const double scale = std::pow(10, decimals);
    const double rounded = std::round(double(bytes) / double(unit) * scale) / scale;
    return QString::number(rounded, 'f', QLocale::FloatingPointShortest).replace('.', QLocale().decimalPoint()) + name;
}

}

QString Status(const QString& code)
{
    if (code == "current")
        return "现行";
    if (code == "upcoming")
        return "即将实施";
    if (code == "superseded")
        return "已替代";
    if (code == "withdrawn")
        return "已废止";
    // A code that isn't listed reads the same as "unknown".
    return code == "not_applicable" ? "不适用" : "待核实";
}

QString ListStatus(const DocumentSummary& summary)
{
    return summary.IngestionStatus == "pending_ingest" ? "待入库" : Status(summary.DocumentStatus);
}

QString StatusToolTip(const DocumentSummary& summary)
{
    QString text = Status(summary.DocumentStatus);
    if (summary.DocumentStatus == "upcoming" && !IsBlank(summary.EffectiveOn))
        text += " · 实施日期 " + summary.EffectiveOn;
    // Must precede the returns below, which would hide that there is no file yet.
    if (summary.IngestionStatus == "pending_ingest")
        return "待入库：尚无已核验文件，暂不可下载。标准状态：" + text;
    if (summary.DocumentStatus == "superseded") {
        const QStringList numbers(summary.ReplacedBy.begin(), summary.ReplacedBy.end());
        return numbers.isEmpty() ? "已被替代，替代标准号待核实。" : "由 " + numbers.join("、") + " 替代";
    }
    return summary.DocumentStatus == "unknown" ? "该资料的状态尚未核实，请以发布机构的信息为准。" : text;
}

QString Size(std::optional<qint64> bytes)
{
    if (!bytes)
        return "—";
    if (*bytes < Kilo)
        return QString::number(*bytes) + " B";
    // A threshold belongs to the larger unit: 1023 bytes are "1023 B", 1024 are "1 KB".
    return *bytes < Mega ? InUnits(*bytes, Kilo, 1, " KB") : InUnits(*bytes, Mega, 1, " MB");
}

QString Capacity(qint64 bytes)
{
    if (bytes < Giga)
        return Size(bytes);
    return bytes < Tera ? InUnits(bytes, Giga, 2, " GB") : InUnits(bytes, Tera, 2, " TB");
}

}
