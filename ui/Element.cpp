/*
 * Gives widgets a common box model, styling, focus handling and a two-pass layout. Set merges
 * given properties into m_own and then asks for a new layout or just a repaint. A layout change
 * travels up through LayoutParent to the root, which gathers further changes into one posted
 * request; the root then arranges its content, and Arrange passes the places down, with Measure
 * answering from a small cache that InvalidateLayout empties. Colours are computed on each
 * painting from style, own properties and current states. Focus lost by hiding or disabling is
 * remembered, to be restored later or handed to a successor.
 */
#include "ui/Element.h"

#include "ui/FocusOrder.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"

#include <QApplication>
#include <QEvent>

#include <tuple>

namespace Quillmere {

namespace {

// A change to one of these can alter sizes or places, so Set lays out anew. A property that is in
// neither this list nor the next is not stored in m_own; Set has to deal with it separately.
constexpr auto ShapeMembers =
    std::tuple(&Properties::Row, &Properties::Column, &Properties::RowSpan, &Properties::ColumnSpan, &Properties::Width,
               &Properties::Height, &Properties::MinWidth, &Properties::MinHeight, &Properties::MaxWidth,
               &Properties::MaxHeight, &Properties::Margin, &Properties::Padding, &Properties::H, &Properties::V,
               &Properties::Spacing, &Properties::RowSpacing, &Properties::FontSize, &Properties::Weight,
               &Properties::Wrap, &Properties::BorderThickness, &Properties::Style);

// A change to one of these needs a repaint but no new layout.
constexpr auto PaintMembers = std::tuple(
    &Properties::TextAlign, &Properties::Foreground, &Properties::Background, &Properties::Border, &Properties::Radius,
    &Properties::ToolTip, &Properties::Name, &Properties::Placeholder, &Properties::MaxLength, &Properties::ReadOnly,
    &Properties::Latin, &Properties::IsOpen, &Properties::Selectable);

/// Whether the colour is to be seen. `alpha` alone takes an invalid colour for opaque.
bool IsDrawn(const QColor& color)
{
    return color.isValid() && color.alpha() > 0;
}

bool IsSet(int value)
{
    return value != Unset;
}
bool IsSet(Align value)
{
    return value != Align::Natural;
}
bool IsSet(const Thickness& value)
{
    // Left stands for the whole thickness: if it is unset, the other sides are ignored.
    return value.Left != Unset;
}
bool IsSet(const QColor& value)
{
    return value.isValid();
}
bool IsSet(const QString& value)
{
    // An empty string that isn't null counts as given, so it can clear an earlier text.
    return !value.isNull();
}
bool IsSet(const std::optional<bool>& value)
{
    return value.has_value();
}

template <class T>
bool Take(T& own, const T& given)
{
    // A value left unset keeps the present one, which is why Set can be called with just the
    // properties to change.
    if (!IsSet(given) || own == given)
        return false;
    own = given;
    return true;
}

bool TakeAll(const auto& members, Properties& own, const Properties& given)
{
    // Uses | and not ||, which would stop at the first changed member and leave the rest untaken.
    return std::apply([&](auto... member) { return (Take(own.*member, given.*member) | ...); }, members);
}

int Or(int value, int otherwise)
{
    return value == Unset || value == Auto ? otherwise : value;
}

// An own length beats both limits, and the least beats the most. With limits of 100 and 300, a
// length of 500 becomes 300 and one of 50 becomes 100.
int Bounded(int length, int own, int least, int most)
{
    return own >= 0 ? own : std::max(Or(least, 0), std::min(length, Or(most, Unlimited)));
}

// Unlimited stays Unlimited, so that it is still recognised further down. A length smaller than
// the deduction gives 0.
int Less(int length, int by)
{
    return length >= Unlimited ? Unlimited : std::max(0, length - by);
}

/// Where a box of this length starts, and its length.
std::pair<int, int> Aligned(Align align, int start, int room, int wanted, Align small)
{
    const int length = std::min(room, wanted);
    if (align == Align::Natural || align == Stretch)
        align = small;
    const int free = room - length;
    // With a start of 10, a room of 100 and a length of 40, 60 are free: Center starts at 10 + 30
    // = 40, Right at 70.
    return {start + (align == Center ? free / 2 : align == Align::Right ? free : 0), length};
}

}

Element::Element(ElementKind kind, const Properties& properties) : m_kind(kind)
{
    m_style = ThemeTokens::Find(kind, {});
    resize(0, 0); // or Qt takes it for pointed at when it is shown, until it gets its place
    ApplyStates();
    Set(properties);
}

void Element::Set(const Properties& properties)
{
    // Size is short for Width and Height. The copy has no valid Size, so the second call goes on
    // past this step.
    if (properties.Size.isValid()) {
        Properties apart = properties;
        apart.Size = {};
        apart.Width = properties.Size.width();
        apart.Height = properties.Size.height();
        return Set(apart);
    }
    const bool isReshaped = TakeAll(ShapeMembers, m_own, properties);
    const bool isRepainted = TakeAll(PaintMembers, m_own, properties);
    if (IsSet(properties.FontSize) || IsSet(properties.Weight))
        ApplyFont();
    // Comes after TakeAll, because the style is looked up by the name that is now in m_own.
    if (!properties.Style.isNull()) {
        m_style = ThemeTokens::Find(m_kind, m_own.Style);
        ApplyStates();
    }
    const QString& name = m_own.Name.isEmpty() ? m_own.ToolTip : m_own.Name;
    if (name != accessibleName()) // screen readers hear of each call, and are lost among them
        setAccessibleName(name);
    // Visible, Enabled and HitTest are not kept in m_own but carried out at once, also when no
    // other property has changed.
    if (properties.Visible)
        Show(*properties.Visible);
    if (properties.Enabled)
        Enable(*properties.Enabled);
    if (properties.HitTest)
        setAttribute(Qt::WA_TransparentForMouseEvents, !*properties.HitTest);
    if (!isReshaped && !isRepainted)
        return;
    PropertiesChanged();
    if (isReshaped)
        InvalidateLayout();
    update();
}

void Element::ApplyFont()
{
    QFont font; // what it leaves open comes from the element around
    if (m_own.FontSize > 0)
        font.setPixelSize(m_own.FontSize);
    if (m_own.Weight > 0)
        font.setWeight(QFont::Weight(m_own.Weight));
    setFont(font);
}

void Element::ApplyStates()
{
    // With this attribute Qt repaints the widget when the pointer enters or leaves, which is
    // needed only if the style has looks for states.
    setAttribute(Qt::WA_Hover, m_style && !m_style->States.empty());
}

// Clearing the flag undoes an earlier explicit hide, so the element counts as shown and comes up
// together with its parent.
void Element::Show(bool on)
{
    // A widget that has no parent yet would come up as a window.
    if (on && !parentWidget())
        setAttribute(Qt::WA_WState_ExplicitShowHide, false);
    else
        setVisible(on);
}

// Qt calls a widget hidden until it has really been shown. One that nobody hid explicitly counts
// as shown here, so it can be measured before its window appears.
bool Element::IsShown() const
{
    return !isHidden() || !testAttribute(Qt::WA_WState_ExplicitShowHide);
}

// Hides at once, which frees its place in the layout and passes on the focus. The deletion waits
// for the event loop, so that code still running in the element can finish.
void Element::Discard()
{
    setVisible(false);
    deleteLater();
}

void Element::setVisible(bool visible)
{
    const bool wasShown = IsShown();
    // Must happen before the hiding, while the focus is still inside. Otherwise Qt would move it
    // to another widget, and there would be nothing to remember.
    if (!visible && !isWindow())
        GiveUpFocus();
    QWidget::setVisible(visible);
    if (wasShown == visible)
        return;
    InvalidateLayout();
    if (!visible)
        PassFocusOn();
}

void Element::Enable(bool on)
{
    // Done before disabling for the same reason as in setVisible; changeEvent takes the focus back
    // when the element is enabled again.
    if (!on)
        GiveUpFocus();
    setEnabled(on);
}

/// Leaves the focus to the window, also when that is behind another, such as the picker that was opened here.
void Element::GiveUpFocus()
{
    QWidget* const holder = window()->focusWidget();
    if (!holder || (holder != this && !isAncestorOf(holder)))
        return;
    // The reason is remembered too: an element that reported Focused gets the focus back as if by
    // Tab, another one as if by the mouse.
    m_focusToRestore = holder;
    const auto* focused = dynamic_cast<Element*>(m_focusToRestore.get());
    m_restoreReason = !focused                             ? Qt::OtherFocusReason
                      : focused->States() & State::Focused ? Qt::TabFocusReason
                                                           : Qt::MouseFocusReason;
    window()->setFocus(Qt::OtherFocusReason);
}

// The successor gets itself as the widget to focus. If it isn't visible or enabled yet,
// TakeFocusBack leaves that standing until its showEvent or changeEvent tries again.
void Element::PassFocusOn()
{
    if (!m_focusToRestore || !m_successor)
        return;
    m_focusToRestore = nullptr;
    m_successor->m_focusToRestore = m_successor;
    m_successor->m_restoreReason = m_restoreReason;
    m_successor->TakeFocusBack();
}

void Element::TakeFocusBack()
{
    if (!m_focusToRestore || !isVisible() || !isEnabled())
        return;
    const QWidget* const focused = window()->focusWidget();
    // Restores the focus only if it still lies with the window or nowhere, so an element that the
    // user has gone to meanwhile keeps it. The memory is cleared in both cases.
    if (!focused || focused == window())
        m_focusToRestore->setFocus(m_restoreReason);
    m_focusToRestore = nullptr;
}

bool Element::focusNextPrevChild(bool next)
{
    // Asked when the focused element is disabled or hidden: the focus then stays with the window.
    if (!isEnabled() || !isVisible())
        return false;
    // Qt's own version passes the request up through the parents, so it ends at the window, where
    // MoveFocus picks the next element.
    return isWindow() ? MoveFocus(this, next) : QWidget::focusNextPrevChild(next);
}

// Unlike Qt's hasFocus, this is also true when a descendant has the focus.
bool Element::HasFocus() const
{
    const QWidget* focused = QApplication::focusWidget();
    return focused && (focused == this || isAncestorOf(focused));
}

void Element::Focus()
{
    setFocus(Qt::OtherFocusReason);
}

Element* Element::CreateToolTip() const
{
    if (m_createToolTip)
        return m_createToolTip();
    const QString text = ToolTipText();
    return text.isEmpty() ? nullptr
                          : new TextBlock(text, {.MaxWidth = 420, .MaxHeight = 420, .FontSize = 12, .Wrap = true});
}

QRect Element::BoxInWindow() const
{
    return {mapTo(window(), QPoint()), size()};
}

unsigned Element::States() const
{
    return (isEnabled() ? 0u : State::Disabled) | (underMouse() ? State::PointerOver : 0u) |
           (HasFocus() ? State::Focused : 0u);
}

// Lays the looks over each other: the style's normal look, then the element's own colours, then
// the matching states in their order. A state applies only if all bits of its When are set, so one
// for pointer and focus together needs both.
Look Element::CurrentLook() const
{
    Look look = m_style ? m_style->Normal : Look();
    look.Take({m_own.Background, m_own.Foreground, m_own.Border});
    if (!m_style || m_style->States.empty())
        return look;
    const unsigned states = States();
    for (const Style::StateLook& state : m_style->States) {
        if ((states & state.When) == state.When)
            look.Take(state.Colors);
    }
    return look;
}

// Without a colour of its own the element takes that of the nearest element around it, and at the
// root the theme's text colour.
QColor Element::Foreground() const
{
    const QColor own = CurrentLook().Foreground;
    if (own.isValid())
        return own;
    const Element* around = LayoutParent();
    return around ? around->Foreground() : Colors::Text;
}

void Element::paintEvent(QPaintEvent*)
{
    const Look look = CurrentLook();
    if (!IsDrawn(look.Background) && !IsDrawn(look.Border) && !IsDrawn(look.FocusRing))
        return;
    const int radius = Or(m_own.Radius, m_style ? m_style->Radius : 0);
    QPainter painter(this);
    DrawBox(painter, rect(), look.Background, look.Border,
            Or(m_own.BorderThickness, m_style                 ? m_style->BorderThickness
                                      : look.Border.isValid() ? 1
                                                              : 0),
            radius);
    if (IsDrawn(look.FocusRing))
        DrawFocusRing(painter, rect(), radius, look.FocusRing);
}

// A pen is centred on its path, so the path moves in by half the thickness to keep the border
// inside the box. For a box of 16 by 16 with radius 8 and thickness 1, the inset is 0.5 and the
// corner min(8, 8) - 0.5 = 7.5.
void DrawBox(QPainter& painter, const QRectF& box, const QColor& background, const QColor& border, double thickness,
             double radius)
{
    const bool hasBorder = thickness > 0 && IsDrawn(border);
    if (!hasBorder && radius == 0) {
        painter.fillRect(box, background.isValid() ? background : Qt::transparent);
        return;
    }
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(background.isValid() ? QBrush(background) : Qt::NoBrush);
    painter.setPen(hasBorder ? QPen(border, thickness) : Qt::NoPen);
    const double inset = hasBorder ? thickness / 2 : 0;
    const double corner = std::max(0.0, std::min(radius, std::min(box.width(), box.height()) / 2) - inset);
    painter.drawRoundedRect(box.adjusted(inset, inset, -inset, -inset), corner, corner);
    painter.restore();
}

// The coloured ring covers the outer 2 pixels and the white one starts right inside it, which sets
// the ring apart from the element's own fill.
void DrawFocusRing(QPainter& painter, const QRectF& box, double radius, const QColor& color)
{
    DrawBox(painter, box.adjusted(2, 2, -2, -2), {}, Colors::White, 1.5, radius - 2);
    DrawBox(painter, box, {}, color, 2, radius);
}

Thickness Element::Margin() const
{
    return IsSet(m_own.Margin) ? m_own.Margin : Thickness(0);
}

// Padding and border together: a padding of 5 and a border of 1 keep the content 6 away from the
// edge.
Thickness Element::Inset() const
{
    const Thickness padding = IsSet(m_own.Padding) ? m_own.Padding : m_style ? m_style->Padding : Thickness(0);
    const int border = Or(m_own.BorderThickness, m_style ? m_style->BorderThickness : m_own.Border.isValid() ? 1 : 0);
    return {padding.Left + border, padding.Top + border, padding.Right + border, padding.Bottom + border};
}

QSize Element::Bounded(QSize size) const
{
    // The style's least height counts only while the element's own is unset. An own value of Auto
    // therefore lifts it, since Bounded reads that as 0.
    const int minHeight = m_own.MinHeight == Unset && m_style ? m_style->MinHeight : m_own.MinHeight;
    return {Quillmere::Bounded(size.width(), m_own.Width, m_own.MinWidth, m_own.MaxWidth),
            Quillmere::Bounded(size.height(), m_own.Height, minHeight, m_own.MaxHeight)};
}

// Sizes include the margin, and a hidden element takes no room. An answer of 120 wide for a room
// of 300 also serves a room of 200 of the same height, but not one of 100.
QSize Element::Measure(QSize available)
{
    if (!IsShown() && !isWindow())
        return {0, 0};
    for (const Answer& answer : m_answers) {
        // What fits into the narrower room too stays as it is.
        if (answer.Available.height() == available.height() && answer.Available.width() >= available.width() &&
            (answer.Available == available || answer.Wanted.width() <= available.width()))
            return answer.Wanted;
    }
    const QSize wanted = MeasureBox(available);
    // When the cache is full, the oldest answer is overwritten.
    m_answers[m_nextAnswer++ % m_answers.size()] = {available, wanted};
    return wanted;
}

// With margins of 10 and insets of 6 on both sides, an available width of 200 leaves 180 for the
// box and 168 for the content. Content that takes 80 makes a box of 92, and 112 is returned.
QSize Element::MeasureBox(QSize available)
{
    const Thickness margin = Margin();
    const Thickness inset = Inset();
    const QSize room(Less(available.width(), margin.Width()), Less(available.height(), margin.Height()));
    const int width = m_own.Width >= 0 ? m_own.Width : std::min(room.width(), Or(m_own.MaxWidth, Unlimited));
    const int height = m_own.Height >= 0 ? m_own.Height : std::min(room.height(), Or(m_own.MaxHeight, Unlimited));
    const QSize content = MeasureContent({Less(width, inset.Width()), Less(height, inset.Height())});
    return Bounded(content + QSize(inset.Width(), inset.Height())) + QSize(margin.Width(), margin.Height());
}

void Element::Arrange(const QRect& slot)
{
    const Thickness margin = Margin();
    const QRect room = slot.adjusted(margin.Left, margin.Top, -margin.Right, -margin.Bottom);
    const QSize full = Bounded(room.size());
    QSize wanted = full;
    const bool isStretched = m_own.H <= Stretch && m_own.V <= Stretch;
    // Only an axis that isn't stretched needs the wanted size, so a fully stretched element is
    // placed without measuring.
    if (!isStretched) {
        wanted = Measure({slot.width(), Unlimited}) - QSize(margin.Width(), margin.Height());
        if (m_own.H <= Stretch)
            wanted.setWidth(full.width());
        if (m_own.V <= Stretch)
            wanted.setHeight(full.height());
    }
    // A stretched element can still be smaller than its slot because of its own or greatest size.
    // It then stands at the left and in the middle of the height: 40 high in a room of 100, it
    // starts 30 down.
    const auto [x, width] = Aligned(m_own.H, room.x(), std::max(0, room.width()), wanted.width(), Align::Left);
    const auto [y, height] = Aligned(m_own.V, room.y(), std::max(0, room.height()), wanted.height(), Center);
    const bool isResized = size() != QSize(width, height);
    setGeometry(x, y, width, height);
    // An element with an unchanged size and a fresh layout is skipped together with everything
    // inside it.
    if (isResized || m_isLayoutStale)
        ArrangeInside();
    if (isResized)
        SizeChanged();
}

void Element::ArrangeInside()
{
    // Cleared before the content is arranged, so that an invalidation raised during that work
    // isn't lost.
    m_isLayoutStale = false;
    ArrangeContent(ContentRoom());
}

QRect Element::ContentRoom() const
{
    const Thickness inset = Inset();
    return rect().adjusted(inset.Left, inset.Top, -inset.Right, -inset.Bottom);
}

// Skips plain widgets in between and doesn't look beyond the window. A layout root has no parent
// in this sense, so changes inside it don't reach the elements around it.
Element* Element::LayoutParent() const
{
    if (m_isLayoutRoot || isWindow())
        return nullptr;
    for (QWidget* parent = parentWidget(); parent; parent = parent->isWindow() ? nullptr : parent->parentWidget()) {
        if (auto* element = dynamic_cast<Element*>(parent))
            return element;
    }
    return nullptr;
}

void Element::InvalidateLayout()
{
    Element* root = this;
    for (Element* element = this; element; element = element->LayoutParent()) {
        element->m_answers = {};
        element->m_isLayoutStale = true;
        root = element;
    }
    // A tree without a parent or a native window is still being put together. It posts nothing;
    // Adopt invalidates again once it is attached.
    const bool isStillBuilt = !root->parentWidget() && !root->testAttribute(Qt::WA_WState_Created);
    if (root->m_isLayoutPosted || isStillBuilt)
        return;
    root->m_isLayoutPosted = true;
    QCoreApplication::postEvent(root, new QEvent(QEvent::LayoutRequest));
}

void Element::LayoutNow()
{
    if (Element* parent = LayoutParent())
        return parent->LayoutNow();
    // Makes a request that is still in the queue do nothing when it arrives.
    m_isLayoutPosted = false;
    ArrangeInside();
}

void Element::Adopt(Element* child, QWidget* parent)
{
    // Read before setParent, because Qt hides a widget when its parent changes.
    const bool isShown = child->IsShown();
    child->setParent(parent ? parent : this);
    child->Show(isShown);
    InvalidateLayout();
}

void Element::Replace(QPointer<Element>& place, Element* child, QWidget* parent)
{
    if (child == place)
        return;
    // The place already holds the new child when the old one is discarded, so a layout caused by
    // that no longer finds the old one there.
    const QPointer<Element> before = std::exchange(place, child);
    if (child)
        Adopt(child, parent);
    else
        InvalidateLayout();
    if (!before)
        return;
    // Has to come before Discard, whose hiding hands the focus to the successor.
    if (child && child->focusPolicy() != Qt::NoFocus)
        before->SetSuccessor(child);
    before->Discard();
}

bool Element::event(QEvent* event)
{
    if (event->type() != QEvent::LayoutRequest)
        return QWidget::event(event);
    // Qt sends these too, for each child that is shown or hidden.
    if (m_isLayoutPosted && !LayoutParent())
        LayoutNow();
    // Also cleared if the element has gained a layout parent since posting, as the layout is then
    // the new root's task.
    m_isLayoutPosted = false;
    return true;
}

void Element::changeEvent(QEvent* event)
{
    if (event->type() == QEvent::FontChange)
        InvalidateLayout();
    if (event->type() == QEvent::EnabledChange || event->type() == QEvent::ActivationChange)
        update();
    // Qt sends this to the children as well when an ancestor is enabled, so a remembered focus
    // returns in that case too.
    if (event->type() == QEvent::EnabledChange)
        TakeFocusBack();
    QWidget::changeEvent(event);
}

void Element::showEvent(QShowEvent* event)
{
    QWidget::showEvent(event);
    TakeFocusBack();
}

void Element::resizeEvent(QResizeEvent* event)
{
    QWidget::resizeEvent(event);
    // Arrange already lays out an element that has a layout parent. Only a root, which gets its
    // size from elsewhere, has to do it here.
    if (LayoutParent())
        return;
    ArrangeInside();
    SizeChanged();
}

}
