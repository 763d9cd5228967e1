#include "ui/Accessibility.h"

#include "ui/Button.h"

#include <QAccessibleWidget>

namespace Quillmere {

namespace {

QAccessible::Role RoleOf(ElementKind kind)
{
    switch (kind) {
    case ElementKind::Button: return QAccessible::Button;
    case ElementKind::CheckBox: return QAccessible::CheckBox;
    case ElementKind::ComboBox: return QAccessible::ComboBox;
    case ElementKind::GridRow: return QAccessible::ListItem;
    case ElementKind::GridView: return QAccessible::Table;
    case ElementKind::Icon:
    case ElementKind::Image: return QAccessible::Graphic;
    case ElementKind::Popup: return QAccessible::PopupMenu;
    case ElementKind::ProgressBar: return QAccessible::ProgressBar;
    case ElementKind::RadioButton: return QAccessible::RadioButton;
    case ElementKind::TextBlock: return QAccessible::StaticText;
    default: return QAccessible::Grouping;
    }
}

/// Name and value come from the element itself, so that no window has to repeat them.
class AccessibleElement : public QAccessibleWidget
{
public:
    explicit AccessibleElement(Element& element)
        : QAccessibleWidget(&element, RoleOf(element.Kind())), m_element(element)
    {
    }

    QString text(QAccessible::Text kind) const override
    {
        const QString shown = m_element.ShownText();
        const bool hasValue = m_element.Kind() == ElementKind::ComboBox || m_element.Kind() == ElementKind::ProgressBar;
        if (kind == QAccessible::Name && !hasValue && !shown.isEmpty())
            return shown;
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
        state.checkable = m_element.Kind() == ElementKind::CheckBox || m_element.Kind() == ElementKind::RadioButton;
        state.checked = (states & State::Checked) != 0;
        state.selected = (states & State::Selected) != 0;
        state.expanded = (states & State::DropDownOpen) != 0;
        state.invalid = (states & State::Invalid) != 0;
        return state;
    }

    QStringList actionNames() const override
    {
        QStringList names = QAccessibleWidget::actionNames();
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
};

QAccessibleInterface* Describe(const QString&, QObject* object)
{
    auto* element = dynamic_cast<Element*>(object);
    return element ? new AccessibleElement(*element) : nullptr;
}

}

void DescribeElementsToScreenReaders()
{
    QAccessible::installFactory(Describe);
}

}
