#pragma once

#include "ui/TextBlock.h"

namespace Quillmere {

/// Text that tells the whole of itself in its tool tip while it is cut. A tool tip of its own comes first.
class OverflowText : public TextBlock
{
public:
    using TextBlock::TextBlock;

    /// What the tool tip tells in place of the element's own text.
    void SetToolTipText(const QString& text) { m_toolTipText = text; }
    QString ToolTipText() const override;

    bool IsOverflowing() const { return !Text().isEmpty() && !size().isEmpty() && IsCut(); }

private:
    QString m_toolTipText;
};

}
