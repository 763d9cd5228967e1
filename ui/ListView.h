#pragma once

#include "ui/Element.h"
#include "ui/ListItems.h"

class QScrollBar;

namespace Quillmere {

class ListRow;

/// A part of a row. It is created once and then shows one item after the other.
struct ListCell
{
    Element* Content;
    /// Makes it show the item that stands in its row now.
    std::function<void()> Bind;
};

/// What lists and tiles have in common: however many items there are, only the rows in sight exist. It is one tab stop;
/// from there Tab goes through the buttons of the current row, and back to the header, whose captions the arrows reach.
/// Points and boxes count from the element's corner.
class ListView : public Element
{
public:
    ~ListView() override;

    int Offset() const;
    void ScrollTo(int offset);
    void BringIntoView(int row);
    int IndexAt(QPoint point) const;
    /// The row's place in the element. Empty when it isn't in sight.
    QRect BoxOf(int row) const;

    ItemRows& Items() const { return m_items; }
    /// What shows this row. Null when it isn't in sight.
    Element* ElementOf(int row) const;
    /// The row that the keyboard is on, the first one to begin with; -1 in an empty list.
    int KeyboardRow() const;

    /// Covers the rows while it is shown, but not the header. Whoever has used its buttons goes on in the list.
    void SetOverlay(Element* overlay);

    Event<> Scrolled;
    Event<int> DoubleClick;

protected:
    /// Items stand in lines of equal height.
    struct Lines
    {
        int Height;
        int ItemWidth;
        int ItemsPerLine = 1;
    };

    ListView(ElementKind kind, ItemRows& items, const Properties& properties);

    /// `row` always tells which row the cells stand in.
    virtual std::vector<ListCell> CreateCells(const int& row) = 0;
    virtual void ArrangeCells(const std::vector<ListCell>& cells, QSize room) = 0;
    virtual Lines LinesFor(int width) const = 0;
    /// Room above the rows, laid out by the derived class.
    virtual int HeaderHeight() const { return 0; }

    /// Where Tab leads while the focus is in the list: to the list itself and the current row's buttons.
    virtual std::vector<QWidget*> TabStops();
    /// Neither Tab nor a click brings the focus to the buttons in the list: the list does.
    static constexpr auto FocusByList = Qt::FocusPolicy(Qt::WheelFocus & ~Qt::StrongFocus);

    /// Deletes all rows; the next layout makes new ones. Call it before `CreateCells` begins to create other cells.
    void DeleteRows();
    int RowsWidth() const;

    QSize MeasureContent(QSize available) override;
    void ArrangeContent(const QRect& room) override;
    void focusInEvent(QFocusEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    friend class ListRow;

    void Take(ItemsChange change);
    void Scroll();
    void TellPointer();
    void ArrangeRows();
    void PlaceRows();
    void ShowStates();
    ListRow* Find(int row) const;
    int ContentHeight(const Lines& lines) const;
    QRect BoxInViewport(int row) const;
    void ShowKeyboard(bool on);
    void TellKeyboardRow();
    int RowFor(int key) const;

    ItemRows& m_items;
    QWidget* const m_viewport;
    QScrollBar* const m_bar;
    QPointer<Element> m_overlay;
    std::vector<ListRow*> m_rows;
    Lines m_lines{1, 1};
    int m_offset = 0;
    bool m_hasFocus = false;
    bool m_showsKeyboard = false;
};

}
