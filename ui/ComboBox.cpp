#include "ui/ComboBox.h"

#include "ui/Panels.h"
#include "ui/Popup.h"
#include "ui/ScrollViewer.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"

#include <QKeyEvent>

#include <cmath>

namespace Quillmere {

namespace {

constexpr int ChevronWidth = 8;
constexpr int ChevronRoom = 20;

}

/// A line of the open list.
class ComboBox::Item : public ClickElement
{
public:
    Item(const QString& text, bool isMarked)
        : ClickElement(ElementKind::GridRow,
                       {.Height = ThemeTokens::ComboItemHeight, .Padding = {5, 0}, .Radius = 5, .ToolTip = text},
                       new TextBlock(text, {.HitTest = false})),
          m_isMarked(isMarked)
    {
        setFocusPolicy(Qt::NoFocus);
    }

    void SetMarked(bool isMarked)
    {
        m_isMarked = isMarked;
        update();
    }

    QString ShownText() const override { return Content()->ShownText(); }
    QString ToolTipText() const override
    {
        return static_cast<TextBlock*>(Content())->IsCut() ? ShownText() : QString();
    }
    unsigned States() const override { return ClickElement::States() | (m_isMarked ? State::Selected : 0u); }

private:
    bool m_isMarked;
};

ComboBox::ComboBox(const QStringList& items, const Properties& properties)
    : ClickElement(ElementKind::ComboBox, properties, new TextBlock({}, {.HitTest = false})),
      m_label(static_cast<TextBlock*>(Content())),
      m_list(new VStack(0)),
      m_viewer(new ScrollViewer(m_list)),
      m_popup(new Popup(this, m_viewer, {.MaxHeight = ThemeTokens::ComboMaxHeight, .Padding = 3}))
{
    m_popup->installEventFilter(this);
    m_popup->Closed += [this] { update(); };
    SetItems(items);
}

void ComboBox::SetItems(const QStringList& items, int selected)
{
    const QString before = SelectedText();
    const int last = m_selected;
    m_items = items;
    m_selected = selected < items.size() ? selected : -1;
    m_label->SetText(SelectedText());
    InvalidateLayout();
    if (m_selected != last || SelectedText() != before)
        SelectionChanged();
}

void ComboBox::Select(int index)
{
    const int selected = index >= 0 && index < m_items.size() ? index : -1;
    if (selected == m_selected)
        return;
    m_selected = selected;
    m_label->SetText(SelectedText());
    SelectionChanged();
}

QString ComboBox::ToolTipText() const
{
    const QString own = ClickElement::ToolTipText();
    return own.isEmpty() && m_label->IsCut() ? SelectedText() : own;
}

unsigned ComboBox::States() const
{
    return ClickElement::States() | (IsOpen() ? State::DropDownOpen : 0u);
}

bool ComboBox::IsOpen() const
{
    return m_popup->IsOpen();
}

void ComboBox::Act()
{
    Click();
    Open();
}

void ComboBox::Open()
{
    if (m_items.isEmpty() || IsOpen())
        return;
    Fill();
    m_popup->Set({.MinWidth = width()});
    m_popup->Open(this, Popup::Side::Below, 2);
    Mark(m_selected);
    update();
}

void ComboBox::Fill()
{
    m_list->Clear();
    for (int i = 0; i < m_items.size(); i++) {
        auto* item = m_list->Add(new Item(m_items[i], false));
        item->Click += [this, i] { Choose(i); };
    }
}

void ComboBox::Mark(int index)
{
    m_marked = index;
    for (int i = 0; i < int(m_list->Children().size()); i++)
        static_cast<Item*>(m_list->Children()[i])->SetMarked(i == index);
    if (index >= 0)
        m_viewer->BringIntoView(m_list->Children()[index], 0);
}

void ComboBox::Choose(int index)
{
    m_popup->Close();
    Select(index);
}

bool ComboBox::eventFilter(QObject* object, QEvent* event)
{
    if (object != m_popup || event->type() != QEvent::KeyPress)
        return ClickElement::eventFilter(object, event);
    const int last = int(m_items.size()) - 1;
    switch (static_cast<QKeyEvent*>(event)->key()) {
    case Qt::Key_Up: Mark(std::max(0, m_marked - 1)); return true;
    case Qt::Key_Down: Mark(std::min(last, m_marked + 1)); return true;
    case Qt::Key_Home: Mark(0); return true;
    case Qt::Key_End: Mark(last); return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Space:
    case Qt::Key_Tab: Choose(m_marked); return true;
    default: return false;
    }
}

QSize ComboBox::MeasureContent(QSize available)
{
    double widest = 0;
    const QFontMetricsF metrics(font());
    for (const QString& item : m_items)
        widest = std::max(widest, metrics.horizontalAdvance(item));
    return {std::min(available.width(), int(std::ceil(widest)) + ChevronRoom), LineHeight(font())};
}

void ComboBox::ArrangeContent(const QRect& room)
{
    ClickElement::ArrangeContent(room.adjusted(0, 0, -ChevronRoom, 0));
}

void ComboBox::keyPressEvent(QKeyEvent* event)
{
    const bool isAlt = event->modifiers() & Qt::AltModifier;
    if (event->key() == Qt::Key_F4 || (isAlt && event->key() == Qt::Key_Down))
        Open();
    else if (event->key() == Qt::Key_Up)
        Select(std::max(0, m_selected - 1));
    else if (event->key() == Qt::Key_Down)
        Select(std::min(int(m_items.size()) - 1, m_selected + 1));
    else
        ClickElement::keyPressEvent(event);
}

void ComboBox::paintEvent(QPaintEvent* event)
{
    ClickElement::paintEvent(event);
    const QRect room = ContentRoom();
    const QPointF tip(room.right() - ChevronWidth, room.y() + room.height() / 2.0 + 2);
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(
        QPen(isEnabled() ? Colors::Secondary : Colors::DisabledText, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(QPolygonF({tip + QPointF(-4, -4), tip, tip + QPointF(4, -4)}));
}

}
