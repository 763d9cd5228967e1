#pragma once

#include "ui/Border.h"

namespace Quillmere {

class Button;
class TextBlock;

/// Stands in a list's place while there is nothing to list: says why, and offers what helps.
class ListPlaceholder : public Border
{
public:
    struct State
    {
        QString Title;
        QString Hint = "";
        QString ActionText = "";
        std::function<void()> Action = {};
    };

    explicit ListPlaceholder(const QString& buttonStyle = "primary");

    void Tell(const State& state);
    /// Lets the keyboard go on in the list when the pressed button hides, even if the list isn't filled yet.
    void LeadTo(Element* list);

private:
    State m_state;
    TextBlock* const m_title;
    TextBlock* const m_hint;
    Button* const m_action;
};

}
