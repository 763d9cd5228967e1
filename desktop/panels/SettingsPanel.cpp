/*
 * Builds the settings page from the parts that other code has put into SettingsContents. The
 * constructor makes one button for each tab that has parts, and ShowTab empties the content and
 * calls that tab's parts to fill it again. The contents are held by reference, so they must
 * outlive the panel.
 */
#include "desktop/panels/SettingsPanel.h"

#include "ui/ScrollViewer.h"
#include "ui/Theme.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

namespace {

struct TabText
{
    const char* Title;
    const char* Subtitle;
};

// Indexed by the value of SettingsTab, so the entries must keep the order of that enum.
constexpr TabText Texts[] = {
    {"通用设置", "管理启动工作区和导航偏好。"},      {"本地文件夹", "管理已添加到Tarvane的本地文件夹。"},
    {"下载位置", "设置新下载任务的保存位置。"},      {"隐私与安全", "了解本地访问、网络通信与凭据保护。"},
    {"关于Tarvane", "查看版本、更新和第三方许可。"}, {"分享链接识别", "开启后，复制百度或夸克分享链接即可自动处理。"},
};

}

SettingsPanel::SettingsPanel(const SettingsContents& contents, std::function<void()> back)
    : Border({.Background = Colors::White, .Radius = 8, .Padding = 16}),
      m_contents(contents),
      m_content(new VStack(16)),
      m_viewer(new ScrollViewer(m_content))
{
    m_content->setObjectName("settingsContent");
    auto* tabs = new VStack(4);
    tabs->setObjectName("settingsTabs");
    // The map is sorted by the enum, so the buttons come in its order whatever the order of the
    // calls to Add.
    for (const auto& [tab, parts] : contents.Parts()) {
        Button* button = tabs->Add(MakeButton(Texts[int(tab)].Title, [=, this] { ShowTab(tab); }));
        button->Set({.Height = 40, .H = Stretch});
        button->Content()->Set({.H = Align::Left});
        m_tabs[tab] = button;
    }
    TextBlock* caption = Label("应用偏好");
    caption->Set({.FontSize = 12, .Foreground = Colors::Secondary, .V = Center});
    Button* leave = MakeButton("返回工作区", std::move(back));
    leave->Set({.Style = "ghost"});
    auto* tabList = new Border({.Background = Colors::Panel, .Radius = 8, .Padding = 4}, new ScrollViewer(tabs));
    SetContent(
        new Rows("40,*", {.RowSpacing = 12},
                 {new Columns("*,104", {caption, leave}), new Columns("144,*", {.Spacing = 16}, {tabList, m_viewer})}));
    // Takes the first tab, so the contents must hold at least one part by now.
    ShowTab(contents.Parts().begin()->first);
}

void SettingsPanel::ShowTab(SettingsTab tab)
{
    // A tab that got its first part after the constructor ran has no button and is ignored as
    // well.
    if (!m_tabs.contains(tab))
        return;
    m_tab = tab;
    m_viewer->ScrollTo(0);
    m_content->Clear();
    m_content->Add(WorkspaceVisuals::Header(Texts[int(tab)].Title, Texts[int(tab)].Subtitle));
    for (const auto& [other, button] : m_tabs)
        button->Set({.Style = other == tab ? "settings-selected" : "ghost", .IsOpen = other == tab});
    for (const SettingsContents::Part& part : m_contents.Parts().at(tab))
        part(*m_content);
    for (Element* part : m_content->Children())
        part->SetSuccessor(m_tabs.at(tab)); // which takes the keyboard over from a part that is made anew
}

// The returned body lies inside the card, so what the caller adds to it appears below the texts.
StackPanel* SettingsPanel::AddSection(StackPanel& content, const QString& title, const QStringList& texts)
{
    auto* body = new VStack(12);
    for (const QString& text : texts)
        body->Add(Label(text));
    content.Add(WorkspaceVisuals::Section(title, body));
    return body;
}

TextBlock* SettingsPanel::Label(const QString& text, bool heading)
{
    return WorkspaceVisuals::Text(text, heading);
}

}
