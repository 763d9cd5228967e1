#include "desktop/shell/Activities.h"

#include "ui/Window.h"

#include <QApplication>
#include <QDialog>

#include <algorithm>

namespace Quillmere {

bool Activities::BlocksUpdate() const
{
    return AnyRunning() || std::ranges::any_of(m_unfinished, [](const auto& isUnfinished) { return isUnfinished(); });
}

bool Activities::EndBeforeSignOut() const
{
    bool isAtWork = false;
    for (const Activity& activity : m_activities) {
        if (!activity.EndBeforeSignOut || !activity.IsRunning())
            continue;
        activity.EndBeforeSignOut();
        isAtWork = true;
    }
    return isAtWork;
}

bool Activities::IsOtherWindowOpen() const
{
    return std::ranges::any_of(QApplication::topLevelWidgets(), [this](const QWidget* widget) {
        const bool isWindow = dynamic_cast<const Window*>(widget) || qobject_cast<const QDialog*>(widget);
        return isWindow && widget != &m_mainWindow && widget->isVisible();
    });
}

}
