/*
 * Chooses the tool tip: the element's own, or else, while the text is cut, its replacement or the
 * whole text.
 */
#include "ui/OverflowText.h"

namespace Quillmere {

QString OverflowText::ToolTipText() const
{
    if (!Own().ToolTip.isEmpty() || !IsOverflowing())
        return Own().ToolTip;
    return m_toolTipText.isEmpty() ? Text() : m_toolTipText;
}

}
