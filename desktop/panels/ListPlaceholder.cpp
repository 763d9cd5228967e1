/*
 * Shows a title, a hint and a button in the middle of a white area. Each Tell replaces the whole
 * state, and an empty hint or button text hides its element. The state is kept because the button
 * looks up its action only when it is clicked.
 */
#include "desktop/panels/ListPlaceholder.h"

#include "ui/Kit.h"

namespace Quillmere {

ListPlaceholder::ListPlaceholder(const QString& buttonStyle)
    : Border({.Background = Colors::White}),
      m_title(new TextBlock({}, {.FontSize = 16, .H = Center, .TextAlign = Center})),
      m_hint(WorkspaceVisuals::Note({}, {.H = Center, .TextAlign = Center})),
      m_action(new Button("",
                          [this] {
                              // Called through a copy: a Tell from within the action overwrites
                              // m_state and would destroy the function while it runs.
                              const std::function<void()> action = m_state.Action; // which may tell the next state
                              action();
                          },
                          {.MinWidth = 104, .Height = 34, .H = Center, .Style = buttonStyle}))
{
    setObjectName("placeholder");
    m_title->setObjectName("title");
    m_action->setObjectName("action");
    SetContent(new VStack({.Spacing = 12, .H = Center, .V = Center}, {m_title, m_hint, m_action}));
}

void ListPlaceholder::Tell(const State& state)
{
    m_state = state;
    m_title->SetText(state.Title);
    m_hint->SetText(state.Hint);
    m_hint->Show(!state.Hint.isEmpty());
    m_action->SetText(state.ActionText);
    // A state with a button text needs an Action, since calling an empty std::function throws.
    m_action->Show(!state.ActionText.isEmpty());
}

void ListPlaceholder::LeadTo(Element* list)
{
    m_action->SetSuccessor(list);
}

}
