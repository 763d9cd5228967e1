#include "core/drives/ShareLinks.h"

#include "core/service/TextPatterns.h"

#include <QUrl>

#include <algorithm>

namespace Quillmere {

namespace {

constexpr size_t MostLinks = 32;

/// Whether the address goes on after the link in a way that leads elsewhere.
bool GoesOn(const QString& text, const QRegularExpressionMatch& link)
{
    return link.capturedEnd() < text.size() && QStringView(u"#%-./:@\\_").contains(text[link.capturedEnd()]);
}

/// The one code that people wrote in the text; empty when there are several.
QString WrittenCode(const QString& text)
{
    QStringList codes;
    for (const QRegularExpressionMatch& match : Codes().globalMatch(text))
        codes += match.captured(1);
    codes.removeDuplicates();
    return codes.size() == 1 ? codes.first() : "";
}

}

std::vector<ShareDiscovery> ShareLinks::Parse(const QString& text) const
{
    std::vector<ShareDiscovery> found;
    if (text.size() > LongestText)
        return found;
    std::vector<QRegularExpressionMatch> links;
    for (const QRegularExpressionMatch& link : m_links.globalMatch(text))
        links.push_back(link);
    const LinkScopes scopes(text, links, "\n");

    for (const QRegularExpressionMatch& link : links) {
        if (found.size() == MostLinks)
            break;
        const QString address = link.captured();
        const QString id = address.section('?', 0, 0).sliced(m_start);
        if (GoesOn(text, link) || address.contains('#') || !m_drive.ShareId.match(id).hasMatch())
            continue;
        const QStringList ownCodes = CodesInAddress(address);
        const QString code = ownCodes.isEmpty() ? WrittenCode(scopes.Around(link)) : ownCodes.last();
        const auto known = std::ranges::find(found, id, &ShareDiscovery::ShareId);
        if (known == found.end())
            found.push_back({m_drive.Provider, id, code});
        else
            known->Passcode = known->Passcode.isEmpty() || code.isEmpty() || known->Passcode == code ? code : "";
    }
    return found;
}

LinkScopes::LinkScopes(const QString& text, const std::vector<QRegularExpressionMatch>& links, const char* lineBreaks)
    : m_text(text), m_links(links.size())
{
    for (qsizetype i = 0; i < text.size(); i++) {
        if (QLatin1StringView(lineBreaks).contains(text[i]))
            m_lineStarts.push_back(i + 1);
    }
    m_lineStarts.push_back(text.size() + 1);
    for (const QRegularExpressionMatch& link : links)
        m_linksInLine[*NextLine(link)]++;
}

QString LinkScopes::Around(const QRegularExpressionMatch& link) const
{
    if (m_links == 1)
        return m_text;
    const auto next = NextLine(link);
    const qsizetype start = *std::prev(next);
    return m_linksInLine.at(*next) > 1 ? QString() : m_text.sliced(start, *next - 1 - start);
}

std::vector<qsizetype>::const_iterator LinkScopes::NextLine(const QRegularExpressionMatch& link) const
{
    return std::ranges::upper_bound(m_lineStarts, link.capturedStart());
}

QStringList CodesInAddress(const QString& link)
{
    static const QRegularExpression form("^[A-Za-z0-9]{4,16}\\z");
    QStringList codes;
    static const QRegularExpression queryStart("^[^?]*\\?*");
    for (const QString& parameter : QString(link).remove(queryStart).split('&')) {
        const QString name = parameter.section('=', 0, 0);
        const QString value = QUrl::fromPercentEncoding(parameter.section('=', 1).toUtf8());
        if ((name == "pwd" || name == "passcode") && form.match(value).hasMatch())
            codes += value;
    }
    return codes;
}

}
