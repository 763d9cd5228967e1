#pragma once

#include <QCollator>

namespace Quillmere {

/// Puts names in the order of the user's language, ignoring case. Comparing keys is much faster than comparing names,
/// so lists get them ready-made. Not for several threads at once.
class NameOrder
{
public:
    NameOrder() { m_collator.setCaseSensitivity(Qt::CaseInsensitive); }

    QCollatorSortKey KeyOf(const QString& name) const { return m_collator.sortKey(name); }

private:
    QCollator m_collator;
};

}
