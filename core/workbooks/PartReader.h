#pragma once

#include <QBuffer>
#include <QXmlStreamReader>

namespace Quillmere {

/// Reads the XML of an Excel file that anybody may have made, element by element. What isn't sound XML, has a document
/// type, or would take time or memory out of proportion is `ErrorKind::InvalidData`.
class PartReader
{
public:
    /// Elements are looked for in one namespace.
    PartReader(const QByteArray& xml, const char* elementNamespace);

    /// Goes to the next element inside the one at this depth, however deep in it; false when that one has ended. At
    /// depth 0 lies the whole part.
    bool Next(int depth = 0);
    /// The depth of the element that was reached last, until something in it is read.
    int Depth() const { return int(m_namespaces.size()); }
    bool Is(const char* name) const;
    QString Attribute(const char* name, const char* attributeNamespace = "") const;

    /// All text in the current element, which has ended then.
    QString Text();
    void Skip() { Text(); }

private:
    bool Advance();
    void Enter();

    QByteArray m_content;
    QBuffer m_buffer{&m_content}; // read in small pieces: the reader would hold all of a text at once
    QXmlStreamReader m_xml{&m_buffer};
    const QString m_namespace;
    std::vector<qsizetype> m_namespaces; // declared so far, at each depth
};

}
