#pragma once

#include "ui/Button.h"
#include "ui/Panels.h"

namespace Quillmere {

class TextBlock;
class TextBox;
class Window;

/// What the program's small dialogs are made of.
namespace DialogFrame {

/// A button that takes a double-click for one click: the second must not reach what the first has brought there.
Button* Action(const ButtonContent& content, const QString& style, std::function<void()> click = {});
/// A button for a folder, in a list of folders to choose from.
Button* DirectoryRow(const QString& name, std::function<void()> click = {});

/// The whole dialog. Only the body and the status line, which may be null, scroll.
Element* Content(const QString& title, const QString& subtitle, Element* body, TextBlock* status, Elements actions);
/// The same with a body that takes the room there is, and a status line that is always in sight.
Element* FilledContent(const QString& title, const QString& subtitle, Element* body, TextBlock* status,
                       Elements actions);

/// Gives the first focus in a dialog without fields to the button that does no harm.
void ConfirmationKeys(Window& window, Button* first);
/// Gives the first focus to the name field, where Enter submits, too. The old name is selected without its extension,
/// which a new one most likely keeps. Without a field `cancel` has the focus first.
void Keys(Window& window, TextBox* nameField, const Button* confirm, Button* cancel, std::function<void()> submit);

}
}
