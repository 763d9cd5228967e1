#include "ui/Prompts.h"

#include "ui/Button.h"
#include "ui/Panels.h"
#include "ui/TextBlock.h"
#include "ui/Theme.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QCompleter>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QLineEdit>
#include <QListView>
#include <QMenu>
#include <QMessageBox>
#include <QScopeGuard>
#include <QScreen>
#include <QTimer>

namespace Quillmere {

namespace {

PresetAnswers* Preset()
{
    for (QObject* child : qApp->children()) {
        if (auto* answers = dynamic_cast<PresetAnswers*>(child))
            return answers;
    }
    return nullptr;
}

template <class T>
T TakeFirst(std::deque<T>& answers, T none)
{
    if (answers.empty())
        return none;
    T answer = std::move(answers.front());
    answers.pop_front();
    return answer;
}

/// Deletes a question's window as soon as it is answered, not only with its owner.
auto DeleteAtEnd(QObject* window)
{
    return qScopeGuard([window = QPointer(window)] { delete window; });
}

/// Fetches the keyboard back: when a dialog ends, some desktops give it to the main window instead of its owner.
void ExpectKeyboard(Window* owner)
{
    auto* const moment = new QObject(owner);
    QTimer::singleShot(QApplication::doubleClickInterval(), moment, &QObject::deleteLater);
    for (Window* above = owner->Owner(); above; above = above->Owner())
        above->Activated.Add(moment, [owner] { owner->activateWindow(); });
}

/// Qt's own file dialog, or the desktop's where that has one.
class FileDialog : public QFileDialog
{
public:
    FileDialog(Window* owner, const QString& title, const QString& filter)
        : QFileDialog(owner, title, {}, filter), m_files(findChild<QFileSystemModel*>())
    {
        connect(this, &QDialog::finished, owner, [owner] { ExpectKeyboard(owner); });
        if (!m_files) // the desktop shows its own dialog
            return;
        connect(m_files, &QFileSystemModel::directoryLoaded, this, [this](const QString& folder) {
            m_hasRead |= folder == LastFolder;
            DeleteWhenRead();
        });
        // While a path is typed, Qt selects the folders on its way, and may take those for the answer.
        auto* const name = findChild<QLineEdit*>("fileNameEdit");
        disconnect(name, &QLineEdit::textChanged, this, nullptr);
        connect(name, &QLineEdit::textEdited, findChild<QListView*>("listView"), &QListView::clearSelection);
        connect(name, &QLineEdit::textChanged, this, [this] { setFileMode(fileMode()); }); // which looks at the answer
        // Without an owner, Wayland puts the list of completions anywhere.
        QWidget* const completions = name->completer()->popup();
        completions->setParent(this, completions->windowFlags());
        // While the list of completions is open, no window learns that it has the keyboard.
        connect(this, &QDialog::finished, name, [name] { name->setCompleter(nullptr); });
    }

    /// Ends the dialog. `delete` would wait until Qt has read each folder that the user has looked into: for good, on a
    /// dead network drive. Qt reads one after another, so all are read when one more is.
    void End()
    {
        hide();
        setParent(nullptr);
        m_isOver = true;
        for (auto* question : findChildren<QMessageBox*>())
            question->close();
        if (m_files)
            m_files->fetchMore(m_files->index(LastFolder));
        DeleteWhenRead();
    }

protected:
    /// Qt may ask something meanwhile, and goes on here after the answer.
    void accept() override
    {
        m_isAccepting = true;
        QFileDialog::accept();
        m_isAccepting = false;
        DeleteWhenRead();
    }

private:
    void DeleteWhenRead()
    {
        if (m_isOver && !m_isAccepting && (!m_files || m_hasRead))
            deleteLater();
    }

    /// A small folder that always answers, and that no user looks into.
    static constexpr const char* LastFolder = "/proc/self/fdinfo";

    QFileSystemModel* const m_files;
    bool m_hasRead = false; // the last folder, and so all
    bool m_isOver = false;
    bool m_isAccepting = false;
};

Task<QStringList> Pick(Window* owner, QString title, QString name, QString filter, QFileDialog::FileMode mode)
{
    if (PresetAnswers* preset = Preset()) {
        preset->Asked << title;
        co_return TakeFirst(preset->Files, {});
    }
    const QPointer dialog(new FileDialog(owner, title, filter));
    const auto end = qScopeGuard([dialog] {
        if (dialog)
            dialog->End();
    });
    dialog->setFileMode(mode);
    dialog->setOption(QFileDialog::ShowDirsOnly, mode == QFileDialog::Directory);
    if (mode == QFileDialog::AnyFile) {
        dialog->setAcceptMode(QFileDialog::AcceptSave);
        dialog->setDefaultSuffix(QFileInfo(name).suffix());
        dialog->selectFile(name);
    }
    dialog->open();
    const bool isAnswered = co_await Happened(owner, dialog.data(), &QFileDialog::finished);
    co_return isAnswered && dialog->result() == QDialog::Accepted ? dialog->selectedFiles() : QStringList();
}

/// Where to open a menu at the pointer: beside it when there is room neither below nor above. Qt would put the menu at
/// the screen's top then, with any command under the pointer.
QPoint AtPointer(const QMenu& menu, const Window& owner)
{
    constexpr int gap = 4; // with less, Qt takes this for the pointer's place
    // Where nobody knows how the window stands on the screen, only what lies over the window surely fits.
    const QRect room = Window::HavePlaces() ? owner.screen()->availableGeometry() : owner.geometry();
    const QPoint pointer = QCursor::pos();
    const QSize size = menu.sizeHint();
    if (pointer.y() + size.height() <= room.bottom() || pointer.y() - size.height() >= room.top())
        return pointer;
    const bool fitsBehind = pointer.x() + gap + size.width() <= room.right();
    return pointer + QPoint(fitsBehind ? gap : -gap - size.width(), 0);
}

}

PresetAnswers::PresetAnswers() : QObject(qApp) {}

QString AsMenuText(QString text)
{
    return text.replace('&', QStringLiteral("&&"));
}

Task<int> ShowMenu(Window* owner, std::vector<MenuItem> items, std::optional<QPoint> at)
{
    if (PresetAnswers* preset = Preset()) {
        for (const MenuItem& item : items)
            preset->Asked << item.Text;
        co_return TakeFirst(preset->Menus, 0);
    }
    const QPointer menu(new QMenu(owner));
    const auto deletion = DeleteAtEnd(menu);
    int chosen = 0;
    for (const MenuItem& item : items) {
        QAction* action = item.Id == 0 ? menu->addSeparator() : menu->addAction(item.Text);
        action->setEnabled(item.IsEnabled);
        QObject::connect(action, &QAction::triggered, menu, [&chosen, id = item.Id] { chosen = id; });
    }
    menu->popup(at ? owner->mapToGlobal(*at) : AtPointer(*menu, *owner));
    // The menu hides before it tells what was chosen, but the task goes on after both.
    co_await Happened(owner, menu.data(), &QMenu::aboutToHide);
    co_return chosen;
}

Task<QString> PickFolder(Window* owner, QString title)
{
    co_return (co_await Pick(owner, title, {}, {}, QFileDialog::Directory)).value(0);
}

Task<QString> PickFile(Window* owner, QString title, QString filter)
{
    co_return (co_await Pick(owner, title, {}, filter, QFileDialog::ExistingFile)).value(0);
}

Task<QStringList> PickFiles(Window* owner, QString title, QString filter)
{
    return Pick(owner, title, {}, filter, QFileDialog::ExistingFiles);
}

Task<QString> PickNewFile(Window* owner, QString title, QString name, QString filter)
{
    co_return (co_await Pick(owner, title, name, filter, QFileDialog::AnyFile)).value(0);
}

Task<int> ShowMessage(Window* owner, QString title, QString text, QStringList buttons)
{
    if (PresetAnswers* preset = Preset()) {
        preset->Asked << text;
        co_return TakeFirst(preset->Messages, -1);
    }
    int pressed = -1;
    auto* actions = new HStack({.Spacing = 8, .H = Align::Right});
    auto* content = new Rows("*,auto", {.Background = Colors::White, .Padding = 20, .Spacing = 20},
                             {new TextBlock(text, {.Wrap = true, .Selectable = true, .V = Align::Top}), actions});
    auto* window = new Window({.Title = title, .Fixed = true, .Owner = owner}, content);
    for (int i = 0; i < buttons.size(); i++) {
        const auto press = [&pressed, window, i] {
            pressed = i;
            window->Close();
        };
        // The one to recommend stands at the right, as in all dialogs.
        actions->Insert(0, new Button(buttons[i], press, {.Style = i == 0 ? "primary" : "secondary", .MinWidth = 104}));
    }
    static_cast<Button*>(actions->Children().back())->FocusVisibly();
    window->SetSize({420, content->Measure({420, Unlimited}).height()});
    co_await window->ShowModal();
    co_return pressed;
}

}
