/*
 * Describes elements, windows and spoken notices to Qt's accessibility layer. Describe is
 * installed as a factory: Qt hands it an object and gets the fitting interface back.
 * AccessibleElement asks its element anew for text and state, and for a list it also offers
 * AccessibleRows as a table. Announce makes an object that is never drawn and reports it as shown,
 * which brings it to the same factory, so the factory must be installed first.
 */
#include "ui/Accessibility.h"

#include "ui/Button.h"
#include "ui/ListView.h"
#include "ui/ShownList.h"
#include "ui/Window.h"

#include <QAccessibleWidget>
#include <QTimer>

#include <memory>

namespace Quillmere {

namespace {

// A kind without a case here is presented as a mere group, so a new kind that can be operated
// needs its own line.
QAccessible::Role RoleOf(ElementKind kind)
{
    switch (kind) {
    case ElementKind::Button: return QAccessible::Button;
    case ElementKind::CheckBox: return QAccessible::CheckBox;
    case ElementKind::ComboBox: return QAccessible::ComboBox;
    case ElementKind::GridRow: return QAccessible::ListItem;
    case ElementKind::GridView: return QAccessible::List;
    case ElementKind::Icon:
    case ElementKind::Image: return QAccessible::Graphic;
    case ElementKind::Popup: return QAccessible::PopupMenu;
    case ElementKind::ProgressBar: return QAccessible::ProgressBar;
    case ElementKind::RadioButton: return QAccessible::RadioButton;
    case ElementKind::TextBlock: return QAccessible::StaticText;
    default: return QAccessible::Grouping;
    }
}

/// All rows of a list and their selection, but of the rows themselves only those in sight. In Qt's terms they are the
/// cells of a table with one column.
class AccessibleRows : public QAccessibleTableInterface
{
public:
    explicit AccessibleRows(const ListView& list) : m_list(list), m_items(list.Items()) {}

    int rowCount() const override { return m_items.Count(); }
    int columnCount() const override { return 1; }
    // Null for a row that has no element at the moment, although rowCount() includes it. The
    // column is ignored, as there is only one.
    QAccessibleInterface* cellAt(int row, int) const override
    {
        return QAccessible::queryAccessibleInterface(m_list.ElementOf(row));
    }

    int selectedRowCount() const override { return int(m_items.Selected().size()); }
    // The two ends come from separate calls, so Selected() has to return the same container each
    // time and not a copy.
    QList<int> selectedRows() const override { return {m_items.Selected().begin(), m_items.Selected().end()}; }
    bool isRowSelected(int row) const override { return m_items.IsSelected(row); }
    bool selectRow(int row) override { return SetSelected(row, true); }
    bool unselectRow(int row) override { return SetSelected(row, false); }

    // Can be less than selectedRowCount(): with rows 2 and 500 selected and only row 2 in sight,
    // there are two rows but one cell.
    int selectedCellCount() const override { return int(selectedCells().size()); }
    QList<QAccessibleInterface*> selectedCells() const override
    {
        QList<QAccessibleInterface*> cells;
        for (const int row : m_items.Selected())
            cells.append(cellAt(row, 0));
        cells.removeAll(nullptr);
        return cells;
    }

    // Selection goes by rows. The column doesn't count as selected even when all its rows are.
    int selectedColumnCount() const override { return 0; }
    QList<int> selectedColumns() const override { return {}; }
    bool isColumnSelected(int) const override { return false; }
    bool selectColumn(int) override { return false; }
    bool unselectColumn(int) override { return false; }

    QAccessibleInterface* caption() const override { return nullptr; }
    QAccessibleInterface* summary() const override { return nullptr; }
    QString columnDescription(int) const override { return {}; }
    QString rowDescription(int) const override { return {}; }
    void modelChange(QAccessibleTableModelChangeEvent*) override {}

private:
    bool SetSelected(int row, bool isSelected)
    {
        // The list can only toggle, so a row that is already as wanted is left alone; otherwise
        // selecting it twice would unselect it.
        if (row >= 0 && row < m_items.Count() && m_items.IsSelected(row) != isSelected)
            m_items.Toggle(row);
        // Read back from the list, so a toggle that had no effect is reported as a failure.
        return m_items.IsSelected(row) == isSelected;
    }

    const ListView& m_list;
    // Fetched once, in the constructor, so it must remain the list's own object for as long as
    // this one lives.
    ItemRows& m_items;
};

/// What a row tells: the texts of its cells.
QString TextsInside(const Element& row)
{
    QStringList texts;
    for (const ShownElement& element : ListShown(&row)) {
        // Empty cells are skipped: "Ann", "" and "3" become "Ann, 3" with no gap between the
        // commas.
        if (element.Kind == ElementKind::TextBlock && !element.Text.isEmpty())
            texts << element.Text;
    }
    return texts.join(QStringLiteral(", "));
}

/// The list that an element is a row of. Null for what isn't one.
const ListView* ListOf(const Element& row)
{
    // A row lies in a viewport and the viewport in the list, hence two steps up. A row of a combo
    // box fails the cast and gives null.
    const QWidget* viewport = row.Kind() == ElementKind::GridRow ? row.parentWidget() : nullptr;
    return viewport ? dynamic_cast<const ListView*>(viewport->parentWidget()) : nullptr;
}

/// Name and value come from the element itself, so that no window has to repeat them.
class AccessibleElement : public QAccessibleWidget
{
public:
    explicit AccessibleElement(Element& element)
        : QAccessibleWidget(&element, RoleOf(element.Kind())), m_element(element)
    {
    }

    QAccessible::Role role() const override
    {
        // Asks whether IsOpen is set at all, not whether it is true. An element that can open is a
        // radio button even while closed; state() reports the value as checked.
        return m_element.Own().IsOpen ? QAccessible::RadioButton : QAccessibleWidget::role();
    }

    QString text(QAccessible::Text kind) const override
    {
        const QString shown = ListOf(m_element) ? TextsInside(m_element) : m_element.ShownText();
        const bool hasValue = m_element.Kind() == ElementKind::ComboBox || m_element.Kind() == ElementKind::ProgressBar;
        // A combo box named "Size" that shows "Large" is read as "Size, Large", and one without a
        // name as "Large". Other elements are named by what they show. If nothing is shown, Qt's
        // own name is used.
        if (kind == QAccessible::Name && !shown.isEmpty()) {
            // Nothing else brings a value that is a text to a screen reader.
            const QString name = hasValue ? QAccessibleWidget::text(kind) : QString();
            return name.isEmpty() ? shown : name + ", " + shown;
        }
        if (kind == QAccessible::Value && hasValue)
            return shown;
        if (kind == QAccessible::Description)
            return m_element.ToolTipText();
        return QAccessibleWidget::text(kind);
    }

    QAccessible::State state() const override
    {
        QAccessible::State state = QAccessibleWidget::state();
        const unsigned states = m_element.States();
        // Goes by role() and not by the element's kind, so that elements with IsOpen are included.
        state.checkable = role() == QAccessible::CheckBox || role() == QAccessible::RadioButton;
        state.checked = (states & State::Checked) != 0 || m_element.Own().IsOpen.value_or(false);
        state.selected = (states & State::Selected) != 0;
        state.expanded = (states & State::DropDownOpen) != 0;
        state.invalid = (states & State::Invalid) != 0;
        if (const ListView* list = ListOf(m_element)) {
            state.selectable = true;
            state.focusable = true;
            // The keyboard's focus is on the list widget, not on its rows. The row on which the
            // keyboard stands is reported in its place, or a screen reader wouldn't follow the
            // arrow keys.
            state.focused = list->hasFocus() && list->ElementOf(list->KeyboardRow()) == &m_element;
        } else if (m_element.Kind() == ElementKind::GridRow) { // of an open combo box
            state.selectable = true;
            state.focusable = true;
            // There is no list to ask here, so the selected row passes for the focused one.
            state.focused = state.selected;
        }
        return state;
    }

    void* interface_cast(QAccessible::InterfaceType type) override
    {
        const auto* list = dynamic_cast<const ListView*>(&m_element);
        if (type != QAccessible::TableInterface || !list)
            return QAccessibleWidget::interface_cast(type);
        // Made at the first request and kept, since Qt gets a plain pointer that it doesn't own.
        if (!m_rows)
            m_rows = std::make_unique<AccessibleRows>(*list);
        // Qt casts the void pointer straight back to this interface, so it must be converted to
        // exactly this type first.
        return static_cast<QAccessibleTableInterface*>(m_rows.get());
    }

    QStringList actionNames() const override
    {
        QStringList names = QAccessibleWidget::actionNames();
        // Put first, ahead of the actions that every widget has. A disabled element doesn't offer
        // it.
        if (dynamic_cast<ClickElement*>(&m_element) && m_element.isEnabled())
            names.prepend(pressAction());
        return names;
    }

    void doAction(const QString& name) override
    {
        auto* button = dynamic_cast<ClickElement*>(&m_element);
        if (button && name == pressAction())
            button->Press();
        else
            QAccessibleWidget::doAction(name);
    }

private:
    Element& m_element;
    std::unique_ptr<AccessibleRows> m_rows;
};

/// A text to be said by itself, apart from any element. It lives as long as a screen reader may ask for it.
class Announcement : public QObject
{
public:
    Announcement(QObject* window, const QString& text) : QObject(window), Text(text)
    {
        // The window owns the object, so it goes with the window or after a minute, whichever is
        // first. As the timer is bound to the object, it does nothing if the window was quicker.
        QTimer::singleShot(std::chrono::minutes(1), this, &QObject::deleteLater);
    }

    const QString Text;
};

class AccessibleAnnouncement : public QAccessibleObject
{
public:
    using QAccessibleObject::QAccessibleObject;

    // Places the notice below its window in the tree, though the window doesn't list it among its
    // widgets.
    QAccessibleInterface* parent() const override { return QAccessible::queryAccessibleInterface(object()->parent()); }
    QAccessibleInterface* child(int) const override { return nullptr; }
    int childCount() const override { return 0; }
    int indexOfChild(const QAccessibleInterface*) const override { return -1; }
    QString text(QAccessible::Text kind) const override
    {
        return kind == QAccessible::Name ? static_cast<const Announcement*>(object())->Text : QString();
    }
    QAccessible::Role role() const override { return QAccessible::Notification; }
    QAccessible::State state() const override { return {}; }
};

QAccessibleInterface* Describe(const QString&, QObject* object)
{
    if (dynamic_cast<Announcement*>(object))
        return new AccessibleAnnouncement(object);
    if (auto* window = dynamic_cast<Window*>(object))
        return new QAccessibleWidget(window, window->Owner() ? QAccessible::Dialog : QAccessible::Window);
    auto* element = dynamic_cast<Element*>(object);
    // Null makes Qt go on to its other factories, which is how ordinary widgets keep their usual
    // description.
    return element ? new AccessibleElement(*element) : nullptr;
}

}

void DescribeElementsToScreenReaders()
{
    QAccessible::installFactory(Describe);
}

void Announce(const QWidget* window, const QString& text)
{
    // With no screen reader at work nothing is created, so frequent calls cost next to nothing.
    if (!QAccessible::isActive() || text.isEmpty())
        return;
    // Belongs to the top-level window, whichever widget was passed. It has to outlive the event,
    // because a screen reader may ask for the text later.
    QAccessibleEvent appeared(new Announcement(window->window(), text), QAccessible::ObjectShow);
    QAccessible::updateAccessibility(&appeared);
}

}
