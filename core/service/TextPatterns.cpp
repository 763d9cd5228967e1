#include "core/service/TextPatterns.h"

#include "base/Deployment.h"

namespace Quillmere {

namespace {

/// Compiled at once, so that threads only read it. White space is what Unicode calls so.
QRegularExpression Pattern(const QString& text, bool ignoresCase = false)
{
    QRegularExpression pattern(text, QRegularExpression::UseUnicodePropertiesOption);
    if (ignoresCase)
        pattern.setPatternOptions(pattern.patternOptions() | QRegularExpression::CaseInsensitiveOption);
    pattern.optimize();
    return pattern;
}

constexpr auto LinkCharacter = R"([^\s<>"，。；）】])";

/// `hosts` is one, or some with bars between them.
QRegularExpression LinkPattern(const QString& hosts, const QString& share)
{
    return Pattern("https://(?:" + hosts + ")/s/" + share, true);
}

QString Query()
{
    return QString("(?:\\?%1+)?").arg(LinkCharacter);
}

}

const QRegularExpression& StandardNumberPattern()
{
    static const QRegularExpression pattern =
        Pattern(R"((?<![A-Z0-9])(?<prefix>DB[0-9]{2,6}T?|T(?=\s*/)|[A-Z]{2,12})(?:\s*/\s*(?<kind>[A-Z]{1,5}))?\s*)"
                R"((?<number>[A-Z]?\s*[0-9]+(?:\s*\.\s*[0-9]+)*)\s*[-‐‑‒–—―−]\s*)"
                R"((?<year>(?:18|19|20)[0-9]{2}[ER]?)(?![A-Z0-9]|\.[0-9]))",
                true);
    return pattern;
}

const QRegularExpression& FilenameSeparators()
{
    static const QRegularExpression pattern = Pattern("(?<![+＋])[+＋](?![+＋])|[_＿]");
    return pattern;
}

const QRegularExpression& InvalidXml()
{
    static const QRegularExpression pattern = Pattern(R"([\x00-\x08\x0B\x0C\x0E-\x1F\x{FFFE}\x{FFFF}])");
    return pattern;
}

const QRegularExpression& Codes()
{
    // The white space is possessive: a long run of it would otherwise be tried in every division.
    static const QRegularExpression pattern =
        Pattern(R"((?:提取码|提取密码|访问码|密码)\s*+[:：]?\s*+([A-Za-z0-9]{4,8})(?![A-Za-z0-9]))");
    return pattern;
}

QRegularExpression BaiduShareLinkPattern(const Deployment& deployment)
{
    return LinkPattern(QRegularExpression::escape(deployment.BaiduShareHost), "1[A-Za-z0-9_-]+" + Query());
}

QRegularExpression QuarkShareLinkPattern(const Deployment& deployment)
{
    return LinkPattern(QRegularExpression::escape(deployment.QuarkShareHost), "[A-Za-z0-9]+" + Query());
}

QRegularExpression AnyShareLinkPattern(const Deployment& deployment)
{
    return LinkPattern(QRegularExpression::escape(deployment.BaiduShareHost) + "|" +
                           QRegularExpression::escape(deployment.QuarkShareHost),
                       QString(LinkCharacter) + "+");
}

}
