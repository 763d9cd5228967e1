#pragma once

#include "ui/Button.h"

#include <QElapsedTimer>
#include <QStringList>

namespace Quillmere {

class Popup;
class ScrollViewer;
class StackPanel;
class TextBlock;

/// Shows one of several texts and lets the user choose another from a list. Typing goes to the text that begins so.
class ComboBox : public ClickElement
{
public:
    explicit ComboBox(const QStringList& items = {}, const Properties& properties = {});

    const QStringList& Items() const { return m_items; }
    /// Raises one change at the most. A list that is open shows the new items.
    void SetItems(const QStringList& items, int selected = 0);
    /// The items' texts come from a function.
    template <class T>
    void SetItems(const std::vector<T>& items, const std::function<QString(const T&)>& text, int selected = 0)
    {
        QStringList texts;
        for (const T& item : items)
            texts.append(text(item));
        SetItems(texts, selected);
    }

    /// -1 for none.
    int SelectedIndex() const { return m_selected; }
    void Select(int index);
    QString SelectedText() const { return m_items.value(m_selected); }

    bool IsOpen() const;
    void Open();

    /// Also fires when the program selects an item.
    Event<> SelectionChanged;

    QString ShownText() const override { return SelectedText(); }
    /// The whole text when it is cut.
    QString ToolTipText() const override;
    unsigned States() const override;

protected:
    void Act() override;
    QSize MeasureContent(QSize available) override;
    void ArrangeContent(const QRect& room) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    class Item;

    void ShowList();
    /// Marks the line on which pointer and keys are.
    void Mark(int index);
    void MarkInView(int index);
    void Choose(int index);
    void GoToTyped(const QString& text);
    int FindTyped(int from) const;
    bool eventFilter(QObject* object, QEvent* event) override;

    QStringList m_items;
    int m_selected = -1;
    int m_marked = -1;
    QString m_typed;
    QElapsedTimer m_sinceTyped;
    TextBlock* const m_label;
    StackPanel* const m_list;
    ScrollViewer* const m_viewer;
    Popup* const m_popup;
};

}
