/*
 * Walks a widget tree, records the elements that are shown in it, and turns such records into
 * text. ListShown collects them depth first, and Describe writes one line for each in the same
 * order, with words from NameOf and the state table. The records point to their elements without
 * owning them, so Source is good only while the element lives.
 */
#include "ui/ShownList.h"

#include <QStringList>

namespace Quillmere {

namespace {

// The order here is the order of the words in a line, whatever the flags' values.
constexpr std::pair<unsigned, const char*> StateNames[] = {
    {State::Disabled, "disabled"}, {State::Focused, "focused"},   {State::Pressed, "pressed"},
    {State::Checked, "checked"},   {State::DropDownOpen, "open"}, {State::Selected, "selected"},
    {State::Invalid, "invalid"},   {State::PointerOver, "hover"}};

// Plain widgets give no record, but their children are still visited. A hidden child is skipped
// with everything inside it; the root itself isn't tested.
void List(const QWidget* widget, std::vector<ShownElement>& found)
{
    if (auto* element = dynamic_cast<const Element*>(widget)) {
        // A panel has the focus and the pointer only through its children.
        const unsigned ignored = element->focusPolicy() == Qt::NoFocus ? State::Focused | State::PointerOver : 0u;
        found.push_back({element->Kind(), element->ShownText(), element->Own().Style, element->States() & ~ignored,
                         element->BoxInWindow(), const_cast<Element*>(element)});
    }
    for (const QObject* child : widget->children()) {
        if (!child->isWidgetType())
            continue;
        auto* inside = static_cast<const QWidget*>(child);
        // A dialog can be a child object of this window and still be a window of its own. Popups
        // are windows as well, but count as part of what is shown.
        const bool isOtherWindow = inside->isWindow() && inside->windowType() != Qt::Popup;
        if (!inside->isHidden() && !isOtherWindow)
            List(inside, found);
    }
}

}

std::vector<ShownElement> ListShown(const QWidget* root)
{
    std::vector<ShownElement> found;
    List(root, found);
    return found;
}

QString Describe(const std::vector<ShownElement>& elements)
{
    QStringList lines;
    for (const ShownElement& element : elements) {
        // A focused button gives `Button "保存" primary focused at 10,20 80x32`. An empty text or
        // style leaves no gap.
        QString line = QString::fromLatin1(NameOf(element.Kind));
        if (!element.Text.isEmpty())
            line += QStringLiteral(" \"%1\"").arg(element.Text);
        if (!element.Style.isEmpty())
            line += ' ' + element.Style;
        for (const auto& [state, name] : StateNames) {
            if (element.States & state)
                line += ' ' + QString::fromLatin1(name);
        }
        const QRect& box = element.Box;
        // arg() works on this literal alone, so a "%1" in the element's text stays as it is.
        lines << line + QStringLiteral(" at %1,%2 %3x%4").arg(box.x()).arg(box.y()).arg(box.width()).arg(box.height());
    }
    return lines.join('\n');
}

const char* NameOf(ElementKind kind)
{
    switch (kind) {
    case ElementKind::Border: return "Border";
    case ElementKind::Button: return "Button";
    case ElementKind::CheckBox: return "CheckBox";
    case ElementKind::ComboBox: return "ComboBox";
    case ElementKind::Custom: return "Custom";
    case ElementKind::Grid: return "Grid";
    case ElementKind::GridRow: return "GridRow";
    case ElementKind::GridView: return "GridView";
    case ElementKind::Icon: return "Icon";
    case ElementKind::Image: return "Image";
    case ElementKind::PasswordBox: return "PasswordBox";
    case ElementKind::Popup: return "Popup";
    case ElementKind::ProgressBar: return "ProgressBar";
    case ElementKind::RadioButton: return "RadioButton";
    case ElementKind::ScrollViewer: return "ScrollViewer";
    case ElementKind::StackPanel: return "StackPanel";
    case ElementKind::TextBlock: return "TextBlock";
    case ElementKind::TextBox: return "TextBox";
    }
    return "";
}

}
