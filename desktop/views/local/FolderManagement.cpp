/*
 * Shows the added folders in two ways: as a modal window and as sections of the settings. Both
 * build their rows anew from an observable list whenever it changes, and pass each click to the
 * `FolderActions` they were given. Nothing here changes the list: a removed folder disappears from
 * view because the list reports the change, not because its button was clicked.
 */
#include "desktop/views/local/FolderManagement.h"

#include "desktop/panels/DialogFrame.h"
#include "desktop/panels/SettingsPanel.h"
#include "desktop/views/local/LocalLibrary.h"
#include "desktop/views/local/LocalPlace.h"
#include "ui/Kit.h"

namespace Quillmere {

namespace {

// The row's button captures by value, so it holds its own copies of `folder` and `actions` and can
// be clicked long after this call has returned.
void ListFolders(Panel& list, const QStringList& folders, const FolderActions& actions)
{
    list.Clear();
    if (folders.isEmpty())
        list.Add(new TextBlock("还没有添加文件夹。", {.FontSize = 13}));
    for (const QString& folder : folders) {
        Button* remove = DialogFrame::Action("从Tarvane移除", "ghost", [=] { actions.Remove(folder); });
        remove->Set({.Height = 32});
        list.Add(
            new Columns("*,auto", {.Spacing = 8},
                        {new OverflowText(folder, {.V = Center, .FontSize = 12, .Foreground = Colors::Text}), remove}));
    }
}

}

Task<> ManageFolders(Window* owner, Observable<QStringList>& folders, FolderActions actions)
{
    auto* window = new Window({.Title = "管理本地文件夹", .Size = {600, 420}, .MinSize = {480, 300}, .Owner = owner});
    auto* list = new VStack(12);
    Button* close = DialogFrame::Action("关闭", "secondary", [=] { window->Close(); });
    window->SetContent(DialogFrame::Content("已添加的本地文件夹", "从Tarvane移除后将停止管理，电脑上的实际文件会保留。",
                                            list, nullptr, {close}));
    DialogFrame::ConfirmationKeys(*window, close);
    // `folders` is captured by reference, as the handler must read the present list; it has to
    // outlive the window. The rest is copied.
    const auto fill = [=, &folders] { ListFolders(*list, folders, actions); };
    folders.Changed.Add(list, [=] {
        // Filling throws away the rows, and with them the button that was just clicked. The focus
        // goes to the close button, which stays, so that the keyboard still has a place in the
        // window.
        fill();
        close->Focus();
    });
    // The handler above runs on changes only, so the first rows are filled in by hand.
    fill();
    co_await window->ShowModal();
}

FolderSettings::FolderSettings(LocalLibrary& library, FolderActions actions) : VStack(16), m_actions(std::move(actions))
{
    library.Folders.Changed.Add(this, [this, &library] { Fill(library.Folders); });
    Spawn(this, Open(library));
}

// The folders are known only once the library is open, so the first `Fill` waits for that. If
// opening fails, a message takes the place of the sections.
Task<> FolderSettings::Open(LocalLibrary& library)
{
    try {
        co_await For(this, library.Open());
        Fill(library.Folders);
    } catch (const std::exception&) {
        TellUnreadable();
    }
}

Element* FolderSettings::Row(const QString& title, const QString& description, const QString& buttonText,
                             const Properties& look, std::function<void()> click)
{
    Button* button = SettingsPanel::MakeButton<OneClickButton>(buttonText, std::move(click));
    button->Set({.MinWidth = 104});
    // Set after the common width, so that what a caller gives in `look` has the last word.
    button->Set(look);
    return WorkspaceVisuals::SettingRow(title, description, button);
}

// Rebuilds everything. With no folders there are still the heading and the section for adding one.
void FolderSettings::Fill(const QStringList& folders)
{
    Show(false); // so that the keyboard's user goes on outside
    Clear();
    SettingsPanel::AddSection(
        *this, "已添加的文件夹",
        {"以下文件夹已添加到Tarvane。移除后，Tarvane将不再管理该文件夹；电脑上的实际文件不会被删除。"});
    for (const QString& folder : folders) {
        StackPanel* about = SettingsPanel::AddSection(*this, FolderName(folder), {folder});
        // `folder` is copied into the click handlers, since the list it comes from may have
        // changed by the time of the click.
        about->Add(
            Row("文件夹位置", "在电脑上打开此文件夹。", "打开文件夹", {}, [=, this] { m_actions.Show(folder); }));
        about->Add(Row("Tarvane管理", "从Tarvane移除后，该文件夹将不再显示在本地文件列表中；磁盘文件不会被删除。",
                       "从Tarvane移除", {.Style = "ghost", .Foreground = Colors::Error},
                       [=, this] { m_actions.Remove(folder); }));
    }
    Button* add = SettingsPanel::MakeButton("添加本地文件夹", [this] { m_actions.Add(); });
    add->Set({.MinWidth = 144, .H = Align::Left});
    StackPanel* more = SettingsPanel::AddSection(*this, "添加本地文件夹");
    more->Add(add);
    more->Add(SettingsPanel::Label("只会搜索你主动添加到Tarvane的本地文件夹，不会搜索未添加的目录。"));
    Show(true);
}

void FolderSettings::TellUnreadable()
{
    Add(SettingsPanel::Label(
        "无法读取本地文件夹。Tarvane暂时无法读取已保存的文件夹记录。请检查本地数据文件及磁盘访问权限，"
        "然后重新打开Tarvane。原有文件夹记录会保留。"));
    // This button has no action and is there just to be seen, so it has to stay disabled.
    Button* add = SettingsPanel::MakeButton("添加本地文件夹", {});
    add->Set({.H = Align::Left, .Enabled = false});
    Add(add);
}

}
