#pragma once

#include <QObject>

#include <algorithm>

class QKeyEvent;
class QMouseEvent;

namespace Quillmere {

class TextBlock;

/// Lets people select a shown text and copy it: by dragging, a double-click on a word, Ctrl+A and Ctrl+C, and the menu.
/// A text that gets the focus is selected as a whole first.
class TextSelection : public QObject
{
public:
    explicit TextSelection(TextBlock& text);

    /// Where the selection begins and ends, in characters of the text.
    int Start() const { return std::min(m_anchor, m_end); }
    int End() const { return std::max(m_anchor, m_end); }
    void Select(int anchor, int end);

private:
    bool eventFilter(QObject* object, QEvent* event) override;
    bool TakeMouse(const QMouseEvent& event);
    bool TakeKey(const QKeyEvent& event);
    void SelectAll();
    void SelectWordAt(int index);
    void Copy() const;
    void ShowMenu(const QPoint& at);

    TextBlock& m_text;
    int m_anchor = 0;
    int m_end = 0;
};

}
