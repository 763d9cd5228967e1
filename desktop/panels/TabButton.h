#pragma once

#include "ui/Button.h"

namespace Quillmere {

class OverflowText;

/// One of the views that a list can show, above it. The chosen one is underlined.
class TabButton : public Button
{
public:
    TabButton(const QString& text, std::function<void()> click, const Properties& properties = {});

    void Select(bool isSelected);
    void SetLabel(const QString& text);
    QString ShownText() const override;

private:
    OverflowText* const m_label;
    Border* const m_underline;
};

}
