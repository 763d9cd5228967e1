#include "ui/Accessibility.h"

#include "ui/Button.h"

#include <QAccessibleWidget>
#include <QTimer>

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

/// A text that is nowhere to be pointed at. It lives as long as a screen reader may ask for it.
class Announcement : public QObject
{
public:
    Announcement(QObject* window, const QString& text) : QObject(window), Text(text)
    {
        QTimer::singleShot(std::chrono::minutes(1), this, &QObject::deleteLater);
    }

    const QString Text;
};

class AccessibleAnnouncement : public QAccessibleObject
{
public:
    using QAccessibleObject::QAccessibleObject;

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
    auto* element = dynamic_cast<Element*>(object);
    return element ? new AccessibleElement(*element) : nullptr;
}

}

void DescribeElementsToScreenReaders()
{
    QAccessible::installFactory(Describe);
}

void Announce(const QWidget* window, const QString& text)
{
    if (!QAccessible::isActive() || text.isEmpty())
        return;
    QAccessibleEvent appeared(new Announcement(window->window(), text), QAccessible::ObjectShow);
    QAccessible::updateAccessibility(&appeared);
}

}
