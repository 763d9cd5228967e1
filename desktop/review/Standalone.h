#pragma once

#include "ui/Window.h"

#include <QStringList>

#include <algorithm>

namespace Quillmere {

/// What follows "name=" in the first argument that begins so. Null without one.
inline QString SwitchValue(const QStringList& arguments, const QString& name)
{
    const QString prefix = name + "=";
    const auto found = std::ranges::find_if(arguments, [&](const QString& each) { return each.startsWith(prefix); });
    return found == arguments.end() ? QString() : found->sliced(prefix.size());
}

/// Closes the window on Escape. A dialog does so by itself, but not in place of the main window.
inline void CloseOnEscape(Window& window)
{
    window.PreviewKeyDown += [&window](KeyPress& key) {
        if (!key.Is(Qt::NoModifier, Qt::Key_Escape))
            return;
        key.Handled = true;
        window.Close();
    };
}

}
