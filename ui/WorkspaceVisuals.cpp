#include "ui/WorkspaceVisuals.h"

#include "base/Text.h"
#include "ui/Border.h"
#include "ui/Theme.h"

#include <algorithm>

namespace Quillmere {

namespace {

struct BadgeLook
{
    const char* Status;
    const char* Text;
    QColor Foreground;
    QColor Background;
};

constexpr BadgeLook ShareBadges[] = {
    {"queued", "等待处理", Colors::Secondary, Colors::White},
    {"inspecting", "正在统计", Colors::Accent, Colors::SelectedBack},
    {"saving", "正在转存", Colors::Accent, Colors::SelectedBack},
    {"downloading", "正在下载", Colors::Accent, Colors::SelectedBack},
    {"verifying", "等待核验", Colors::Warning, Colors::WarningBack},
    {"attention", "需要处理", Colors::Warning, Colors::WarningBack},
    {"paused", "已暂停", Colors::Warning, Colors::WarningBack},
    {"completed", "已完成", Colors::Success, Colors::SuccessBack},
    {"failed", "失败", Colors::Error, Colors::ErrorBack},
};
constexpr BadgeLook UnknownShare = {"", "状态待确认", Colors::Secondary, Colors::White};

TextBlock* Title(const QString& text)
{
    TextBlock* title = WorkspaceVisuals::Text(text);
    title->Set({.Weight = 700});
    return title;
}

}

TextBlock* WorkspaceVisuals::Text(const QString& text, bool heading)
{
    return new TextBlock(text, {.FontSize = heading ? 20 : 14, .Foreground = Colors::Text, .Wrap = true});
}

TextBlock* WorkspaceVisuals::Note(const QString& text, const Properties& properties)
{
    auto* note =
        new TextBlock(text, {.FontSize = 12, .Foreground = Colors::Secondary, .Wrap = true, .Visible = !IsBlank(text)});
    note->Set(properties);
    return note;
}

Element* WorkspaceVisuals::Header(const QString& title, const QString& subtitle)
{
    TextBlock* heading = Text(title, true);
    heading->Set({.Weight = 700});
    return new VStack(4, {heading, Note(subtitle)});
}

Element* WorkspaceVisuals::Section(const QString& title, Element* content)
{
    return Card(new VStack(12, {Title(title), content}));
}

Element* WorkspaceVisuals::Card(Element* content)
{
    return new Border({.Background = Colors::Panel, .Border = Colors::Border, .Radius = 8, .Padding = 16}, content);
}

Element* WorkspaceVisuals::Frame(Element* list)
{
    // The padding keeps the list's square corners off the round ones.
    return new Border({.Border = Colors::Border, .Radius = 8, .Padding = 2}, list);
}

Element* WorkspaceVisuals::Toolbar(Element* content)
{
    return new Border({.Background = Colors::Panel, .Radius = 8, .Padding = {12, 4}}, content);
}

Element* WorkspaceVisuals::SettingRow(const QString& label, const QString& description, Element* control)
{
    control->Set({.Column = 1, .V = Center});
    return new Columns("*,auto", {.Spacing = 12}, {new VStack(4, {Text(label), Note(description)}), control});
}

Element* WorkspaceVisuals::Badge(const QString& text, const QColor& foreground, const QColor& background)
{
    return new Border({.Background = background, .Radius = 8, .Padding = {8, 3}, .H = Align::Left},
                      new TextBlock(text, {.FontSize = 12, .Foreground = foreground}));
}

Element* WorkspaceVisuals::Empty(const QString& title, const QString& hint)
{
    TextBlock* heading = Title(title);
    heading->Set({.H = Center, .TextAlign = Center});
    return new VStack({.Spacing = 8, .MaxWidth = 420, .Margin = 24, .H = Center, .V = Center},
                      {heading, Note(hint, {.H = Center, .TextAlign = Center})});
}

Element* WorkspaceVisuals::TaskCard(const QString& title, const QString& status, Element* progress,
                                    const QString& detail, const QString& note, Element* actions)
{
    progress->Set({.FontSize = 12});
    return Card(new VStack(12, {Title(title), ShareBadge(status), progress, Note(detail), Note(note), actions}));
}

Element* WorkspaceVisuals::ShareBadge(const QString& status)
{
    const auto* known = std::find_if(std::begin(ShareBadges), std::end(ShareBadges),
                                     [&](const BadgeLook& look) { return status == QLatin1String(look.Status); });
    const BadgeLook& look = known == std::end(ShareBadges) ? UnknownShare : *known;
    return Badge(QString::fromUtf8(look.Text), look.Foreground, look.Background);
}

Element* AppShell::Create(Element* topBar, Element* content)
{
    return new Rows("44,*", {topBar, content});
}

Element* AppShell::Group(const QString& caption)
{
    return new TextBlock(caption, {.FontSize = 12, .Foreground = Colors::Secondary, .Margin = {16, 6, 0, 2}});
}

}
