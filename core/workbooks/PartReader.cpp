#include "core/workbooks/PartReader.h"

#include "base/Errors.h"

namespace Quillmere {

namespace {

// Excel's own files stay far below. Without these limits, a few hundred kilobytes could keep the XML reader busy for
// minutes: it compares every attribute with all others of its element, and every prefix with all that are declared.
constexpr int MostAttributes = 100;
constexpr qsizetype MostNamespaces = 100;
constexpr size_t MostDepth = 100; // each level takes memory

[[noreturn]] void Refuse(const QString& reason)
{
    throw Exception(ErrorKind::InvalidData, "Workbook: " + reason);
}

/// Refuses elements with too many attributes, counted by their quoted values. Comments and the like can count, too, but
/// are rare and short here.
void CheckAttributes(const QByteArray& xml)
{
    if (xml.contains('\0'))
        Refuse("UTF-16");
    bool isInTag = false;
    char quote = 0;
    int attributes = 0;
    for (const char c : xml) {
        if (c == '<') { // never part of a value
            isInTag = true;
            quote = 0;
            attributes = 0;
        } else if (!isInTag) {
            continue;
        } else if (quote) {
            quote = c == quote ? 0 : quote;
        } else if (c == '"' || c == '\'') {
            quote = c;
            if (++attributes > MostAttributes)
                Refuse("An element with too many attributes");
        } else if (c == '>') {
            isInTag = false;
        }
    }
}

}

PartReader::PartReader(const QByteArray& xml, const char* elementNamespace)
    : m_content(xml), m_namespace(elementNamespace)
{
    CheckAttributes(m_content);
    m_buffer.open(QIODevice::ReadOnly);
}

bool PartReader::Next(int depth)
{
    while (Advance()) {
        if (m_xml.isStartElement())
            return true;
        if (m_xml.isEndElement() && Depth() < depth)
            return false;
    }
    return false;
}

bool PartReader::Is(const char* name) const
{
    return m_xml.name() == QLatin1String(name) && m_xml.namespaceUri() == m_namespace;
}

QString PartReader::Attribute(const char* name, const char* attributeNamespace) const
{
    return m_xml.attributes().value(QLatin1String(attributeNamespace), QLatin1String(name)).toString();
}

QString PartReader::Text()
{
    QString text;
    const int depth = Depth();
    while (Advance() && Depth() >= depth) {
        if (m_xml.isCharacters())
            text += m_xml.text();
    }
    return text;
}

/// Goes to the next piece of whatever kind. False at the end of the part.
bool PartReader::Advance()
{
    switch (m_xml.readNext()) {
    case QXmlStreamReader::Invalid: Refuse(m_xml.errorString());
    case QXmlStreamReader::DTD: Refuse("A document type");
    case QXmlStreamReader::StartDocument:
        // In other encodings, the check of the attributes would see other characters than the reader.
        if (!m_xml.documentEncoding().isEmpty() && m_xml.documentEncoding().compare(u"utf-8", Qt::CaseInsensitive) != 0)
            Refuse("Another encoding than UTF-8");
        return true;
    case QXmlStreamReader::StartElement: Enter(); return true;
    case QXmlStreamReader::EndElement: m_namespaces.pop_back(); return true;
    case QXmlStreamReader::EndDocument: return false;
    default: return true;
    }
}

void PartReader::Enter()
{
    const qsizetype outside = m_namespaces.empty() ? 0 : m_namespaces.back();
    m_namespaces.push_back(outside + m_xml.namespaceDeclarations().size());
    if (m_namespaces.size() > MostDepth || m_namespaces.back() > MostNamespaces)
        Refuse("Elements nested too deeply");
}

}
