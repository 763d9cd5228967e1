#pragma once

#include <QByteArray>
#include <QString>
#include <QUuid>

#include <optional>

namespace Quillmere {

/// Whether the texts are the same but for upper and lower case, whatever the locale.
bool EqualsIgnoringCase(QStringView a, QStringView b);

/// Whether there is nothing but white space, as Unicode defines it.
bool IsBlank(QStringView text);

/// Whether the character only sets the direction of the text around it. With one, "fdp.desktop" can read like a PDF.
bool IsDirectionMark(QChar c);

/// Whether the text holds a character that terminals and protocols take for a command.
bool HasControlCharacter(QStringView text);

/// At most the first `units` UTF-16 units, without half a pair at the end.
QString Truncated(const QString& text, qsizetype units);

/// Percent-encodes a text as data of an address: all but letters, digits and -._~ as their UTF-8 bytes.
QString EscapeData(const QString& text);

/// 36 characters, lower case, hyphenated: the form of paths, queries and JSON.
QString GuidText(const QUuid& id);

/// Takes every usual form: hyphenated, plain, in braces or brackets; surrounding white space is ignored.
std::optional<QUuid> ParseGuid(QStringView text);

/// Whether a text is 32 hexadecimal digits, as `QUuid::Id128` writes them.
bool IsPlainGuid(QStringView text);

/// Overwrites what a buffer held. The buffer must not be shared with another.
void Wipe(QByteArray& secret);
void Wipe(QString& secret);

}
