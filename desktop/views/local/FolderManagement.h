#pragma once

#include "ui/Panels.h"
#include "ui/Tasks.h"

#include <QStringList>

namespace Quillmere {

class LocalLibrary;
class Window;

/// What users can do with the folders that they have added.
struct FolderActions
{
    std::function<void()> Add;
    /// Takes a folder out of the program; the files stay.
    std::function<void(const QString& folder)> Remove;
    /// Shows a folder in the desktop's file manager.
    std::function<void(const QString& folder)> Show;
};

/// Shows a window with the added folders.
Task<> ManageFolders(Window* owner, Observable<QStringList>& folders, FolderActions actions);

/// The same for the settings.
class FolderSettings : public VStack
{
public:
    FolderSettings(LocalLibrary& library, FolderActions actions);

private:
    Task<> Open(LocalLibrary& library);
    void Fill(const QStringList& folders);
    void TellUnreadable();
    Element* Row(const QString& title, const QString& description, const QString& buttonText, const Properties& look,
                 std::function<void()> click);

    const FolderActions m_actions;
};

}
