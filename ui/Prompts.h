#pragma once

#include "ui/Window.h"

#include <QStringList>

#include <deque>

namespace Quillmere {

/// What interrupts the user with a question. All of them return to the event loop while they wait.

struct MenuItem
{
    /// A separator has none.
    int Id = 0;
    QString Text;
    bool IsEnabled = true;
};

/// Prepares a text from elsewhere, such as a folder's name, for a menu, where a single "&" marks a shortcut.
QString AsMenuText(QString text);

/// Shows the desktop's own kind of menu at the pointer, or at a point of the window. Answers the chosen id, 0 for none.
Task<int> ShowMenu(Window* owner, std::vector<MenuItem> items, std::optional<QPoint> at = {});

/// Filters read "Excel 工作簿 (*.xlsx)". The answers are empty when the user cancels.
Task<QString> PickFolder(Window* owner, QString title);
Task<QString> PickFile(Window* owner, QString title, QString filter = {});
Task<QStringList> PickFiles(Window* owner, QString title, QString filter = {});
Task<QString> PickNewFile(Window* owner, QString title, QString name, QString filter = {});

/// Answers the index of the pressed button, -1 when the box was closed. The first button is the one to recommend.
Task<int> ShowMessage(Window* owner, QString title, QString text, QStringList buttons = {QStringLiteral("确定")});

/// While it lives, it answers all of these in the user's place, in the order given; what has no answer is cancelled.
class PresetAnswers : public QObject
{
public:
    PresetAnswers();

    std::deque<int> Menus;
    std::deque<QStringList> Files;
    std::deque<int> Messages;

    /// Titles of the pickers and texts of the messages, and the menus' items, as they were asked.
    QStringList Asked;
};

}
