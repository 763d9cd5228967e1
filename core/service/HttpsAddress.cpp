/*
 * Decides whether an address from outside may be used, and in which exact bytes it is sent.
 * RequestedAddress yields the bytes, ReadHttpsAddress checks and parses them, and HasParameter
 * then searches the query of the parsed result.
 */
#include "core/service/HttpsAddress.h"

#include <QRegularExpression>

#include <algorithm>

namespace Quillmere {

namespace {

/// Undoes percent-encoding. Leaves a stray "%" alone.
QByteArray Decoded(const QByteArray& text)
{
    const auto digit = [&](qsizetype at) {
        // Past the end this is -1, so a "%4" that ends the text stays as it is.
        return at < text.size() ? QByteArray("0123456789abcdef").indexOf(QChar::toLower(text[at])) : -1;
    };
    QByteArray result;
    for (qsizetype i = 0; i < text.size(); i++) {
        const bool isCode = text[i] == '%' && digit(i + 1) >= 0 && digit(i + 2) >= 0;
        result += isCode ? char(digit(i + 1) * 16 + digit(i + 2)) : text[i];
        // Skips both digits, so one call undoes one layer: "%2541" becomes "%41", not "A".
        i += isCode ? 2 : 0;
    }
    return result;
}

}

QByteArray RequestedAddress(const QString& address)
{
    const bool isAscii = std::ranges::all_of(address, [](QChar c) { return c.unicode() < 128; });
    return isAscii ? address.toLatin1() : QUrl(address).toEncoded();
}

std::optional<QUrl> ReadHttpsAddress(const QByteArray& address)
{
    // The end is \z because $ would also match before a final line break.
    static const QRegularExpression form(R"(^https://[a-z0-9._-]+(:443)?([/?][^\x00-\x20#\\\x7F-\xFF]*)?\z)",
                                         QRegularExpression::CaseInsensitiveOption);
    const QUrl url = QUrl::fromEncoded(address);
    const bool isPlain = form.match(QString::fromLatin1(address)).hasMatch() && url.isValid();
    return isPlain ? std::optional(url) : std::nullopt;
}

bool HasParameter(const QUrl& address, std::initializer_list<QByteArrayView> names, int layers)
{
    QByteArray query = address.query(QUrl::FullyEncoded).toLatin1();
    for (int layer = 0; layer < layers; layer++)
        query = Decoded(query);
    while (query.startsWith('?'))
        query = query.sliced(1);
    // Splitting comes after decoding, so an encoded "&" separates parameters too. Only the query's
    // side is lowered: `names` must be in lower case.
    return std::ranges::any_of(query.split('&'), [&](const QByteArray& parameter) {
        return std::ranges::find(names, parameter.split('=').first().toLower()) != names.end();
    });
}

}
