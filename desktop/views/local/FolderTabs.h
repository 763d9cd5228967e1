#pragma once

#include "ui/Border.h"
#include "ui/Tasks.h"

#include <QStringList>

namespace Quillmere {

class Button;
class Panel;
class TabButton;
class Window;

/// A tab for all files and one for each added folder. A menu leads to those for which there is no room.
class FolderTabs : public Border
{
public:
    /// `open` gets the chosen folder; an empty one stands for all files.
    FolderTabs(Window& frame, std::function<void(const QString& folder)> open);

    void SetFolders(const QStringList& folders);
    void Select(const QString& folder);

private:
    struct Tab
    {
        QString Folder;
        TabButton* Button;
        int Width;
    };

    void Add(const QString& folder, const QString& label);
    void Fit();
    Task<> ChooseHidden();

    Window& m_frame;
    const std::function<void(const QString& folder)> m_open;
    QStringList m_folders;
    std::vector<Tab> m_tabs;
    QString m_selected = "";
    Panel* const m_row;
    Button* const m_more;
};

}
