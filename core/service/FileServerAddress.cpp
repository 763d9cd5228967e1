#include "core/service/FileServerAddress.h"

#include "base/Text.h"

#include <QUrl>

#include <algorithm>

namespace Quillmere {

namespace {

/// Leaves a stray "%" alone.
QByteArray Decoded(const QByteArray& text)
{
    const auto digit = [&](qsizetype at) {
        return at < text.size() ? QByteArray("0123456789abcdef").indexOf(QChar::toLower(text[at])) : -1;
    };
    QByteArray result;
    for (qsizetype i = 0; i < text.size(); i++) {
        const bool isCode = text[i] == '%' && digit(i + 1) >= 0 && digit(i + 2) >= 0;
        result += isCode ? char(digit(i + 1) * 16 + digit(i + 2)) : text[i];
        i += isCode ? 2 : 0;
    }
    return result;
}

/// Also behind several layers of encoding.
bool CarriesCredentials(const QByteArray& query)
{
    QByteArray decoded = Decoded(Decoded(Decoded(query)));
    while (decoded.startsWith('?'))
        decoded = decoded.sliced(1);
    return std::ranges::any_of(decoded.split('&'), [](const QByteArray& parameter) {
        const QByteArray key = parameter.split('=').first().toLower();
        return key == "access_token" || key == "refresh_token" || key == "client_secret" || key == "secret_key" ||
               key == "authorization";
    });
}

}

QByteArray RequestedAddress(const QString& address)
{
    const bool isAscii = std::ranges::all_of(address, [](QChar c) { return c.unicode() < 128; });
    return isAscii ? address.toLatin1() : QUrl(address).toEncoded();
}

bool IsAllowedAddress(const QByteArray& address, const Deployment& deployment)
{
    // Characters on which parsers disagree could lead the request elsewhere than this check believes.
    const bool isPlain = std::ranges::all_of(address, [](char c) { return c > ' ' && c < 127 && c != '\\'; });
    const QUrl url = QUrl::fromEncoded(address);
    if (!isPlain || !url.isValid() || url.scheme() != "https" || url.port(443) != 443 ||
        url.authority().contains('@') || url.hasFragment())
        return false;
    const QString host = url.host(QUrl::FullyEncoded);
    const bool isServer = std::ranges::any_of(deployment.FileServerSuffixes, [&](const QString& suffix) {
        return host.endsWith(suffix, Qt::CaseInsensitive);
    });
    return isServer && !CarriesCredentials(url.query(QUrl::FullyEncoded).toLatin1());
}

}
