#include "core/pipelines/submissions/SubmissionFilenameMetadata.h"

#include "core/service/TextPatterns.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <optional>

namespace Quillmere {

namespace {

constexpr qsizetype LongestNumber = 64;

/// What can stand between a number and the title beside it.
constexpr QStringView Fillers = u" \t　+＋_＿-－—–:：";

/// Replaces full-width characters by plain ones, plus signs and underscores by spaces, each in its place.
QString WithPlainCharacters(QString name)
{
    for (QChar& c : name) {
        if (c >= u'！' && c <= u'～') // full-width ASCII
            c = QChar(c.unicode() - 0xFEE0);
        if (c == u'+' || c == u'_' || c == u'　')
            c = u' ';
    }
    return name;
}

bool IsLocalPrefix(const QString& prefix)
{
    static const QRegularExpression form("^DB[0-9]{2,6}\\z");
    return form.match(prefix).hasMatch();
}

bool IsKnownPrefix(const QString& prefix)
{
    static const QSet<QString> known{"GB",  "GBJ", "GBZ",  "GJB",  "JJG", "JJF", "DL", "NB",   "JG", "JGJ",
                                     "CJJ", "CJ",  "JT",   "JTG",  "GA",  "XF",  "AQ", "SL",   "SY", "SH",
                                     "TB",  "HG",  "YB",   "JB",   "JC",  "MT",  "NY", "LY",   "FZ", "QB",
                                     "SB",  "SJ",  "YD",   "QC",   "YY",  "WS",  "HJ", "JY",   "QX", "CECS",
                                     "ISO", "IEC", "ASTM", "ASME", "EN",  "DIN", "BS", "IEEE", "JIS"};
    return known.contains(prefix) || IsLocalPrefix(prefix);
}

/// The prefix in the usual form: "GB/T" for "GBT". Empty when it isn't a standard's.
QString FormatPrefix(const QRegularExpressionMatch& match)
{
    const QString prefix = match.captured("prefix").toUpper(), kind = match.captured("kind").toUpper();
    if (!kind.isEmpty())
        return prefix + "/" + kind;
    if (IsKnownPrefix(prefix))
        return prefix;
    return prefix.endsWith('T') && IsKnownPrefix(prefix.chopped(1)) ? prefix.chopped(1) + "/T" : QString();
}

/// The number in the usual form. Empty when the match is no standard's number.
QString FormatNumber(const QRegularExpressionMatch& match)
{
    const QString prefix = FormatPrefix(match);
    const QString number = match.captured("number").simplified().remove(' ').toUpper();
    const QString text = prefix + " " + number + "-" + match.captured("year").toUpper();
    return prefix.isEmpty() || text.size() > LongestNumber ? QString() : text;
}

struct Found
{
    QString Number;
    qsizetype Start;
    qsizetype End;
};

std::optional<Found> FindOnlyNumber(const QString& name)
{
    std::optional<Found> found;
    for (const QRegularExpressionMatch& match : StandardNumberPattern().globalMatch(WithPlainCharacters(name))) {
        const QString number = FormatNumber(match);
        if (!number.isEmpty() && found)
            return {};
        if (!number.isEmpty())
            found = {number, match.capturedStart(), match.capturedEnd()};
    }
    return found;
}

QStringView WithoutFillers(QStringView text)
{
    while (!text.isEmpty() && Fillers.contains(text.front()))
        text = text.sliced(1);
    while (!text.isEmpty() && Fillers.contains(text.back()))
        text.chop(1);
    return text;
}

bool AreBrackets(QChar open, QChar close)
{
    constexpr QStringView pairs = u"()[]【】（）";
    const qsizetype at = pairs.indexOf(open);
    return at >= 0 && at % 2 == 0 && pairs[at + 1] == close;
}

QString TitleAround(QStringView before, QStringView after)
{
    before = WithoutFillers(before);
    after = WithoutFillers(after);
    if (!before.isEmpty() && !after.isEmpty() && AreBrackets(before.back(), after.front())) {
        before = WithoutFillers(before.chopped(1));
        after = WithoutFillers(after.sliced(1));
    }
    QString title = before.toString() + " " + after.toString();
    title = title.replace(FilenameSeparators(), " ").simplified();
    const bool isText = std::ranges::any_of(title, [](QChar c) { return c.isLetter() || c.isDigit(); });
    return isText ? title : QString();
}

}

SubmissionFilenameMetadata SubmissionFilenameMetadata::Read(const QString& filename)
{
    const QString name = QFileInfo(filename).completeBaseName();
    const std::optional<Found> found = FindOnlyNumber(name);
    if (!found)
        return {};
    const QStringView text = name;
    return {found->Number, TitleAround(text.first(found->Start), text.sliced(found->End))};
}

}
