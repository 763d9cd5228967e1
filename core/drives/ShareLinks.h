#pragma once

#include "base/Records.h"
#include "core/drives/ShareDrive.h"

namespace Quillmere {

/// A share link that was found in a text.
struct ShareDiscovery
{
    QString Provider;
    QString ShareId;
    QString Passcode = ""; // the extraction code; empty when there is none, or several that differ

    RECORD(ShareDiscovery, Provider, ShareId, Secret(Passcode))
};

/// Finds the share links of one drive, and the extraction codes that people write beside them.
class ShareLinks
{
public:
    /// Longer texts are taken for something else than a message with links.
    static constexpr qsizetype LongestText = 65'536;

    /// `links` finds them in a text, where `start` characters precede the share's id.
    ShareLinks(const ShareDrive& drive, QRegularExpression links, qsizetype start)
        : m_drive(drive), m_links(std::move(links)), m_start(start)
    {
    }

    /// The first 32 links in the text, in their order.
    std::vector<ShareDiscovery> Parse(const QString& text) const;

private:
    const ShareDrive& m_drive;
    const QRegularExpression m_links;
    const qsizetype m_start;
};

/// The part of a text that tells about one of its links, for example by a code beside it.
class LinkScopes
{
public:
    LinkScopes(const QString& text, const std::vector<QRegularExpressionMatch>& links, const char* lineBreaks);

    /// The whole text when the link is alone there, or its line when it is alone in that. Else absent.
    QString Around(const QRegularExpressionMatch& link) const;

private:
    /// The start of the line behind the link's.
    std::vector<qsizetype>::const_iterator NextLine(const QRegularExpressionMatch& link) const;

    const QString& m_text;
    const size_t m_links;
    std::vector<qsizetype> m_lineStarts = {0}; // and one behind the text
    std::map<qsizetype, int> m_linksInLine;    // by the start of the next line
};

/// The codes that the link's own address gives, in their order.
QStringList CodesInAddress(const QString& link);

}
