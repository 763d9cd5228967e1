/*
 * Searches bytes, not letters: a mask drops the bits that change with the case, and a place fits
 * if its masked bytes are the text's. `FindIn` tests 16 places at once by the first and last byte,
 * has `IsAt` check those that fit, and leaves the end to `FindOneByOne`. Where masks let too much
 * through, `IsAt` also compares as Qt does.
 */
#include "core/local/index/CaselessText.h"

#include <QList>

#include <bit>
#include <cstring>

namespace Quillmere {

namespace {

constexpr size_t BlockSize = 16;
using Block = unsigned char __attribute__((vector_size(BlockSize)));
using BlockBits = bool __attribute__((ext_vector_type(BlockSize)));

/// Compares many places of a text with one byte.
struct ByteFilter
{
    /// A bit for each place that fits.
    uint16_t operator()(const char* text) const
    {
        Block block;
        std::memcpy(&block, text, BlockSize);
        return std::bit_cast<uint16_t>(__builtin_convertvector((block & Mask) == Byte, BlockBits));
    }

    const Block Byte;
    const Block Mask;
};

/// Which bits of its UTF-8 a letter changes with its case. Forms of another length count as other letters.
std::string ChangingBits(char32_t letter)
{
    const std::string bytes = QString::fromUcs4(&letter, 1).toStdString();
    std::string bits(bytes.size(), 0);
    for (const char32_t form : {QChar::toLower(letter), QChar::toUpper(letter)}) {
        const std::string other = QString::fromUcs4(&form, 1).toStdString();
        // For "a", 0x61 ^ 0x41 gives 0x20; a digit gives 0.
        for (size_t i = 0; i < bits.size() && other.size() == bytes.size(); ++i)
            bits[i] = char(bits[i] | (bytes[i] ^ other[i]));
    }
    return bits;
}

int CountBits(const std::string& bytes)
{
    int count = 0;
    for (const char byte : bytes)
        count += std::popcount(static_cast<unsigned char>(byte));
    return count;
}

}

CaselessText::CaselessText(const QString& text) : m_text(text), m_bytes(text.toStdString())
{
    for (const char32_t letter : text.toUcs4()) {
        const std::string bits = ChangingBits(letter);
        // One changing bit admits just the two forms. Cyrillic "р" (D1 80) and "Р" (D0 A0) differ
        // in two bits, which admit four byte pairs, so `IsAt` must compare the letters.
        m_isExact &= CountBits(bits) <= 1;
        for (const char byte : bits)
            m_mask += char(~byte);
    }
    for (size_t i = 0; i < m_bytes.size(); ++i)
        m_bytes[i] = char(m_bytes[i] & m_mask[i]);
}

size_t CaselessText::FindIn(std::string_view utf8, size_t from) const
{
    // An empty text would wrap around here.
    const size_t last = m_bytes.size() - 1;
    const auto filter = [&](size_t byte) {
        return ByteFilter{Block() + static_cast<unsigned char>(m_bytes[byte]),
                          Block() + static_cast<unsigned char>(m_mask[byte])};
    };
    const ByteFilter isFirst = filter(0), isLast = filter(last);
    // Both loads must stay inside the text. With 3 bytes to find in 40, blocks start at 0 and 16;
    // the one at 32 would need 50 bytes, so the rest goes one by one.
    for (; from + last + BlockSize <= utf8.size(); from += BlockSize) {
        const char* block = utf8.data() + from;
        unsigned places = isFirst(block) & isLast(block + last);
        // Clears the lowest bit each time, so places are tried from left to right and the first
        // hit is the earliest.
        for (; places != 0; places &= places - 1)
            if (const int place = std::countr_zero(places); IsAt(block + place))
                return from + size_t(place);
    }
    return FindOneByOne(utf8, from);
}

bool CaselessText::IsAtEndOf(std::string_view utf8) const
{
    return utf8.size() >= m_bytes.size() && IsAt(utf8.data() + utf8.size() - m_bytes.size());
}

size_t CaselessText::FindOneByOne(std::string_view utf8, size_t from) const
{
    for (; from + m_bytes.size() <= utf8.size(); ++from)
        if (IsAt(utf8.data() + from))
            return from;
    return utf8.npos;
}

bool CaselessText::IsAt(const char* place) const
{
    for (size_t i = 0; i < m_bytes.size(); ++i)
        if ((place[i] & m_mask[i]) != m_bytes[i])
            return false;
    return m_isExact || QString::fromUtf8(place, qsizetype(m_bytes.size())).compare(m_text, Qt::CaseInsensitive) == 0;
}

}
