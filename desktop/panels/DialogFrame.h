#pragma once

#include "ui/Button.h"
#include "ui/Panels.h"

namespace Quillmere {

class TextBlock;
class TextBox;
class Window;

/// What the program's small dialogs are made of.
namespace DialogFrame {

/// A double-click on it is one click: the second must not reach what the first has brought there.
Button* Action(const ButtonContent& content, const QString& style, std::function<void()> click = {});
/// In a list of folders to choose from.
Button* DirectoryRow(const QString& name, std::function<void()> click = {});

/// The whole dialog. Only the body and the status line, which may be null, scroll.
Element* Content(const QString& title, const QString& subtitle, Element* body, TextBlock* status, Elements actions);
/// The same with a body that takes the room there is, and a status line that is always in sight.
Element* FilledContent(const QString& title, const QString& subtitle, Element* body, TextBlock* status,
                       Elements actions);

/// For a dialog without fields: the button that does no harm has the focus first.
void ConfirmationKeys(Window& window, Button* first);
/// Enter in the name field submits, too. A new name most likely keeps the old one's extension. Without a field `cancel`
/// has the focus first.
void Keys(Window& window, TextBox* nameField, const Button* confirm, Button* cancel, std::function<void()> submit);

}
}
