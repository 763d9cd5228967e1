#include "desktop/views/FileWorkspace.h"

#include "ui/ListView.h"

namespace Quillmere {

FileWorkspace::FileWorkspace(const ViewContext& context) : m_context(context)
{
    context.Frame.PreviewRightButton.Add(this, [this](RightButton& press) { TakeRightButton(press); });
}

void FileWorkspace::Activate()
{
    m_isActive = true;
    if (m_newSearchText)
        m_context.SearchText = *std::exchange(m_newSearchText, std::nullopt);
    Search();
}

void FileWorkspace::SetSearchText(const QString& text)
{
    if (m_isActive)
        m_context.SearchText = text;
    else
        m_newSearchText = text;
}

void FileWorkspace::FocusResults()
{
    List().Focus();
}

void FileWorkspace::HandleKey(KeyPress& key)
{
    if (List().hasFocus()) // and none of its buttons
        key.Handled = ActByKey(key) || MoveByKey(key);
}

/// Takes the keys that change where the user is, clear the selection, or open the menu.
bool FileWorkspace::MoveByKey(const KeyPress& key)
{
    if (key.Is({}, Qt::Key_Backspace) || key.Is(Qt::AltModifier, Qt::Key_Left))
        GoBack();
    else if (key.Is(Qt::AltModifier, Qt::Key_Up))
        GoUp();
    else if (key.Is({}, Qt::Key_Escape))
        List().Items().Select({});
    else if (key.Is(Qt::ShiftModifier, Qt::Key_F10) || key.Is({}, Qt::Key_Menu))
        OpenMenu(PlaceOfMenu());
    else
        return false;
    return true;
}

/// Opens the menu as file managers do: about all that is selected or, if the clicked file isn't, about that alone.
void FileWorkspace::TakeRightButton(RightButton& press)
{
    const QWidget* const target = m_context.Frame.childAt(press.Point);
    press.Handled = target && Root()->isAncestorOf(target) && List().isVisible();
    const bool isChosen = std::exchange(m_isPressed, press.Handled && !press.IsUp) && press.IsUp;
    if (!press.Handled)
        return;
    if (!isChosen) // also when the button comes up: a press that has closed another menu comes no further
        ChooseAt(press.Point);
    if (press.IsUp)
        OpenMenu({});
}

void FileWorkspace::ChooseAt(QPoint point)
{
    ListView& list = List();
    list.Focus();
    const int row = list.IndexAt(list.mapFrom(&m_context.Frame, point));
    if (list.Items().IsSelected(row))
        list.Items().Choose();
    else
        list.Items().Select({row});
}

/// Where a menu opens without the pointer: beside the row that the keyboard is on.
QPoint FileWorkspace::PlaceOfMenu() const
{
    const ListView& list = List();
    const QRect row = list.BoxOf(list.KeyboardRow());
    return list.BoxInWindow().topLeft() + (row.isEmpty() ? QPoint(20, 32) : QPoint(row.x() + 20, row.center().y()));
}

}
