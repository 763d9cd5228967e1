#pragma once

#include <QString>

#include <string_view>

namespace Quillmere {

/// A text that isn't empty, to be found in UTF-8 at the speed of memory, ignoring case.
class CaselessText
{
public:
    explicit CaselessText(const QString& text);

    /// The first place at or after `from`, else `npos`.
    size_t FindIn(std::string_view utf8, size_t from = 0) const;
    bool IsIn(std::string_view utf8) const { return FindIn(utf8) != utf8.npos; }
    bool IsAtEndOf(std::string_view utf8) const;

private:
    bool IsAt(const char* place) const;
    size_t FindOneByOne(std::string_view utf8, size_t from) const;

    QString m_text;
    // A byte fits if those of its bits that don't depend on the case are the text's.
    std::string m_bytes;
    std::string m_mask;
    // Whether that is enough, as for all but a few scripts.
    bool m_isExact = true;
};

}
