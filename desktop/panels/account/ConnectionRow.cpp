/*
 * Lays out a cloud drive in two boxes, the status with its buttons above and the account details
 * below, and refreshes both from a DriveConnection. Apply can be repeated with new data; it leaves
 * opened details open as long as the drive is bound. The buttons get no click handlers here, so
 * pressing one takes effect only through what is attached to the public members.
 */
#include "desktop/panels/account/ConnectionRow.h"

#include "desktop/panels/AccountVisuals.h"
#include "desktop/panels/account/AccountPresentation.h"
#include "ui/OverflowText.h"
#include "ui/Theme.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

TextBlock* Line(const Properties& properties = {})
{
    auto* line = new OverflowText({}, {.FontSize = 12, .Foreground = Colors::Secondary});
    line->Set(properties);
    return line;
}

Element* Box(int padding, Element* content)
{
    return new Border({.Padding = {10, padding}, .Background = Colors::Panel, .Radius = 8}, content);
}

Button* Action(const QString& text, const QString& style)
{
    return new Button(text, {.Height = 32, .MinWidth = 64, .MinHeight = 0, .Style = style});
}

}

ConnectionRow::ConnectionRow(const QString& drive)
    : VStack(4),
      Connect(Action("连接", "secondary")),
      Details(Action("详情", "ghost")),
      Unbind(Action("解绑" + drive, "ghost")),
      m_status(Line({.V = Center})),
      m_account(Line()),
      m_capacity(WorkspaceVisuals::Note({})),
      m_details(Box(4, new Columns("*,auto", {.Spacing = 8},
                                   {new VStack({.V = Center, .Spacing = 3}, {m_account, m_capacity}), Unbind})))
{
    TextBlock* title = AccountVisuals::Label(drive, 13);
    title->Set({.V = Center});
    Unbind->Set({.MinWidth = 0, .Foreground = Colors::Error});
    // The captions change or repeat from row to row, so the Names carry the drive to tell the
    // buttons apart.
    Connect->Set({.Name = "连接" + drive});
    Details->Set({.Name = drive + "详情"});
    // Where the keyboard goes on when a button itself hides because there is nothing left for it to do.
    Connect->SetSuccessor(Details);
    Details->SetSuccessor(Connect);
    Unbind->SetSuccessor(Connect);
    m_capacity->Show(true);
    m_details->Show(false);
    Add(Box(2, new Columns("88,*,auto,auto", {.MinHeight = 32, .Spacing = 8}, {title, m_status, Connect, Details})));
    Add(m_details);
}

void ConnectionRow::Apply(const DriveConnection& connection, bool isEnabled)
{
    const QString action = connection.Action();
    m_status->SetText(connection.Status());
    m_status->Set({.Foreground = connection.IsWarning() ? Colors::Warning : Colors::Secondary});
    m_account->SetText(connection.Account);
    m_account->Show(!connection.Account.isEmpty());
    m_capacity->SetText(connection.Capacity());
    Connect->SetText(action);
    // An empty action hides Connect altogether, whereas `isEnabled` merely decides whether it can
    // be pressed.
    Connect->Show(!action.isEmpty());
    Connect->Enable(isEnabled);
    Details->Show(connection.IsBound);
    Details->Enable(isEnabled);
    // Unbind needs the drive's own consent, too. It is disabled rather than hidden, so the details
    // keep their layout.
    Unbind->Enable(isEnabled && connection.CanUnbind);
    // An unbound drive has no Details button left to fold the box with, so the box has to close
    // here.
    if (!connection.IsBound)
        Expand(false);
}

void ConnectionRow::Expand(bool isExpanded)
{
    m_details->Show(isExpanded);
    Details->SetText(isExpanded ? "收起" : "详情");
}

}
