#pragma once

#include "ui/Panels.h"
#include "ui/TextBlock.h"

namespace Quillmere {

/// The blocks that recur on every page. Each call makes a new element.
namespace WorkspaceVisuals {

TextBlock* Text(const QString& text, bool heading = false);
/// A small grey text. One that is blank at first begins hidden.
TextBlock* Note(const QString& text, const Properties& properties = {});
Element* Header(const QString& title, const QString& subtitle = {});
Element* Section(const QString& title, Element* content);
Element* Card(Element* content);
Element* Frame(Element* list);
Element* Toolbar(Element* content);
Element* SettingRow(const QString& label, const QString& description, Element* control);
Element* Badge(const QString& text, const QColor& foreground, const QColor& background);
/// Says why a list is empty, and what to do.
Element* Empty(const QString& title, const QString& hint = {});
Element* TaskCard(const QString& title, const QString& status, Element* progress, const QString& detail,
                  const QString& note, Element* actions);
/// The status of a share import, for example "saving".
Element* ShareBadge(const QString& status);

}

/// The main window's frame.
namespace AppShell {

Element* Create(Element* topBar, Element* content);
/// The caption of a group in the sidebar.
Element* Group(const QString& caption);

}

}
