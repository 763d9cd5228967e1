#pragma once

#include "desktop/shell/Workspace.h"
#include "desktop/views/ViewContext.h"

namespace Quillmere {

class ListView;

/// What the workspaces with the user's own files and with their cloud drives have in common: a list of files through
/// which keys lead, and a menu for what is selected there.
class FileWorkspace : public QObject, public Workspace
{
public:
    void Activate() override;
    void Deactivate() override { m_isActive = false; }
    void HandleKey(KeyPress& key) override;
    void FocusResults() override;

    /// The menu about files opens.
    Event<> MenuOpening;

protected:
    explicit FileWorkspace(const ViewContext& context);

    /// The list that is shown.
    virtual ListView& List() const = 0;
    virtual void GoBack() = 0;
    virtual void GoUp() = 0;
    /// Runs the command that the key stands for. False when there is none.
    virtual bool ActByKey(const KeyPress& key) = 0;
    /// Opens the menu about what is selected now, whatever becomes of the selection meanwhile. Without a place it opens
    /// at the pointer.
    virtual Task<> ShowFileMenu(std::optional<QPoint> at) = 0;

    void OpenMenu(std::optional<QPoint> at)
    {
        MenuOpening();
        Spawn(this, ShowFileMenu(at));
    }
    /// Puts a text into the search box, as soon as that is the workspace's.
    void SetSearchText(const QString& text);

    const ViewContext m_context;

private:
    bool MoveByKey(const KeyPress& key);
    void TakeRightButton(RightButton& press);
    void ChooseAt(QPoint point);
    QPoint PlaceOfMenu() const;

    bool m_isActive = false;
    bool m_isPressed = false; // by the right button
    std::optional<QString> m_newSearchText;
};

}
