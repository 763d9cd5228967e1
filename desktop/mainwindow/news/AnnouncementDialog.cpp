/*
 * Shows one announcement in a modal window of fixed size and answers true if the user chose to go
 * to the update. Closing the window in another way, or pressing the main button when no update is
 * offered, answers false.
 */
#include "desktop/mainwindow/news/AnnouncementDialog.h"

#include "core/service/News.h"
#include "desktop/panels/DialogFrame.h"
#include "ui/Kit.h"

namespace Quillmere {

namespace {

constexpr int TitleLines = 3;

QString Caption(const QString& kind)
{
    // Kinds not named here get the plain caption.
    return kind == "update" ? "版本更新" : kind == "important" ? "重要公告" : "公告";
}

/// Texts from outside can be long: the title is cut, the body scrolls.
TextBlock* TitleOf(const Announcement& announcement)
{
    auto* title = new OverflowText(announcement.Title.simplified(), {.FontSize = 20, .Weight = 700, .Wrap = true});
    // Measured with the title's own font, so that the limit stays at three whole lines if the font
    // size changes.
    title->Set({.MaxHeight = TitleLines * LineHeight(title->font())});
    return title;
}

}

Task<bool> ShowAnnouncement(Window* owner, Announcement announcement, bool offersUpdate)
{
    const QString caption = Caption(announcement.Kind);
    auto* window = new Window({.Title = caption, .Size = {480, 390}, .Fixed = true, .Owner = owner});
    bool wantsUpdate = false;
    auto* later = DialogFrame::Action("稍后提醒", "secondary", [=] { window->Close(); });
    later->Show(offersUpdate);
    // Holds wantsUpdate by reference. This works because the coroutine, and the variable with it,
    // lives on until ShowModal has ended.
    auto* done = DialogFrame::Action(offersUpdate ? "查看更新" : "知道了", "primary", [&, window] {
        wantsUpdate = offersUpdate;
        window->Close();
    });
    auto* body = new ScrollViewer(
        new TextBlock(announcement.Body, {.V = Align::Top, .FontSize = 14, .Wrap = true, .Selectable = true}));
    // The third row takes the height that the others leave, so a long body scrolls while the
    // buttons stay in view.
    window->SetContent(new Border(
        {.Background = Colors::White, .Padding = 22},
        new Rows("auto,auto,*,auto", {.RowSpacing = 12},
                 {WorkspaceVisuals::Badge(caption, Colors::Accent, Colors::SelectedBack), TitleOf(announcement), body,
                  new HStack({.Spacing = 8, .H = Align::Right}, {later, done})})));
    window->Loaded += [=] { window->Content()->Focus(); }; // what the user is typing just then presses no button
    co_await window->ShowModal();
    co_return wantsUpdate;
}

}
