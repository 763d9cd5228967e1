/*
 * Writes a small PDF by hand. `MakePdf` adds the objects in the order of their numbers, on which
 * the references between them rely, and `PdfWriter` notes where each begins so that `Finish` can
 * append the table and trailer. Another fixed object would shift the numbers of the pages and
 * their texts.
 */
#include "sampleservice/Pdf.h"

#include <vector>

namespace Quillmere::Sample {

namespace {

/// What fills every page below its first line.
QByteArray MakeFiller()
{
    QByteArray text;
    for (int line = 2; line <= 48; line++)
        text += "(" + QByteArray::number(line) + "  This file is real, its content is not.) Tj T*\n";
    return text + "ET";
}

QByteArray PageText(const QByteArray& title, int page)
{
    static const QByteArray filler = MakeFiller();
    return "BT /F1 11 Tf 56 780 Td 15 TL\n(" + title + ", page " + QByteArray::number(page) + ") Tj T*\n" + filler;
}

/// Objects in their order, and the table that tells where each begins.
class PdfWriter
{
public:
    void Add(const QByteArray& object)
    {
        m_offsets.push_back(m_file.size());
        m_file += QByteArray::number(qsizetype(m_offsets.size())) + " 0 obj\n" + object + "\nendobj\n";
    }

    QByteArray Finish()
    {
        const QByteArray size = QByteArray::number(qsizetype(m_offsets.size()) + 1);
        // Must be taken before the table is appended, since it tells where the table begins.
        const QByteArray start = QByteArray::number(m_file.size());
        m_file += "xref\n0 " + size + "\n0000000000 65535 f \n";
        // The format wants entries of exactly 20 bytes, hence the ten digits and the space before
        // the line break.
        for (const qsizetype offset : m_offsets)
            m_file += QByteArray::number(offset).rightJustified(10, '0') + " 00000 n \n";
        return m_file + "trailer\n<< /Size " + size + " /Root 1 0 R >>\nstartxref\n" + start + "\n%%EOF\n";
    }

private:
    QByteArray m_file = "%PDF-1.4\n";
    std::vector<qsizetype> m_offsets;
};

}

QByteArray MakePdf(const QByteArray& title, int pages)
{
    // Objects 1 to 3 are the same in every file; each page follows with its text.
    QByteArray kids;
    // Pages get the even numbers from 4 and their texts the odd ones after them: two pages are 4
    // and 6, with texts 5 and 7.
    for (int page = 0; page < pages; page++)
        kids += QByteArray::number(4 + 2 * page) + " 0 R ";

    PdfWriter writer;
    writer.Add("<< /Type /Catalog /Pages 2 0 R >>");
    writer.Add("<< /Type /Pages /MediaBox [0 0 595 842] /Count " + QByteArray::number(pages) + " /Kids [" + kids +
               "] >>");
    writer.Add("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
    for (int page = 0; page < pages; page++) {
        writer.Add("<< /Type /Page /Parent 2 0 R /Resources << /Font << /F1 3 0 R >> >> /Contents " +
                   QByteArray::number(5 + 2 * page) + " 0 R >>");
        const QByteArray text = PageText(title, page + 1);
        writer.Add("<< /Length " + QByteArray::number(text.size()) + " >>\nstream\n" + text + "\nendstream");
    }
    return writer.Finish();
}

}
