/*
 * Small checks and conversions on texts, without state of their own, so each can be called alone.
 * The one dependency among them is that the test for a plain GUID rests on the parser.
 */
#include "base/Text.h"

#include <QRegularExpression>
#include <QUrl>

#include <openssl/crypto.h>

#include <algorithm>

namespace Quillmere {

bool EqualsIgnoringCase(QStringView a, QStringView b)
{
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

bool IsBlank(QStringView text)
{
    // An empty text counts as blank too, since no character speaks against it.
    return std::ranges::all_of(text, [](QChar c) { return c.isSpace(); });
}

bool IsDirectionMark(QChar c)
{
    return QStringView(u"\u061C\u200E\u200F\u202A\u202B\u202C\u202D\u202E\u2066\u2067\u2068\u2069").contains(c);
}

bool HasControlCharacter(QStringView text)
{
    // The category takes in tab and line feed. Direction marks are of another category, format
    // characters, and need their own check.
    return std::ranges::any_of(text, [](QChar c) { return c.category() == QChar::Other_Control; });
}

QString Truncated(const QString& text, qsizetype units)
{
    if (text.size() <= units)
        return text;
    // A high surrogate in the last place kept would lose its partner: cutting "a😀" (three units)
    // to 2 gives "a", not "a" and half an emoji.
    const bool splitsPair = units > 0 && text[units - 1].isHighSurrogate();
    return text.first(splitsPair ? units - 1 : units);
}

QString EscapeData(const QString& text)
{
    return QString::fromLatin1(QUrl::toPercentEncoding(text));
}

QString GuidText(const QUuid& id)
{
    return id.toString(QUuid::WithoutBraces);
}

std::optional<QUuid> ParseGuid(QStringView text)
{
    static const QRegularExpression digits("^[0-9a-fA-F]{8}(-[0-9a-fA-F]{4}){3}-[0-9a-fA-F]{12}$");
    QString id = text.trimmed().toString();
    if ((id.startsWith('{') && id.endsWith('}')) || (id.startsWith('(') && id.endsWith(')')))
        id = id.sliced(1).chopped(1);
    if (id.size() == 32) {
        // Each position allows for the hyphens put in before it: groups of 8, 4, 4 and 4 digits
        // end at 8, 13, 18 and 23.
        for (const int hyphen : {8, 13, 18, 23})
            id.insert(hyphen, '-');
    }
    // The pattern decides, because `QUuid` turns a text that it can't read into the null GUID,
    // which would look like a result.
    return digits.match(id).hasMatch() ? std::optional(QUuid(id)) : std::nullopt;
}

bool IsPlainGuid(QStringView text)
{
    // The length rules out the other forms that the parser takes: 36 characters with hyphens, and
    // 34 or more in braces.
    return text.size() == 32 && ParseGuid(text).has_value();
}

void Wipe(QByteArray& secret)
{
    // `data()` detaches a shared buffer first, so with a second owner only the fresh copy would be
    // overwritten. The compiler may drop a plain `memset` before a release, but not this call.
    OPENSSL_cleanse(secret.data(), size_t(secret.size()));
    secret.clear();
}

void Wipe(QString& secret)
{
    OPENSSL_cleanse(secret.data(), size_t(secret.size()) * sizeof(QChar));
    secret.clear();
}

}
