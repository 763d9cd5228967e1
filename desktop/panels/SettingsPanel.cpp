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

/// In the order of the tabs.
constexpr TabText Tabs[] = {
    {"通用设置", "管理启动工作区和导航偏好。"},      {"本地文件夹", "管理已添加到Tarvane的本地文件夹。"},
    {"下载位置", "设置新下载任务的保存位置。"},      {"隐私与安全", "了解本地访问、网络通信与凭据保护。"},
    {"关于Tarvane", "查看版本、更新和第三方许可。"}, {"分享链接识别", "开启后，复制百度或夸克分享链接即可自动处理。"},
};

}

SettingsPanel::SettingsPanel(std::function<void(int tab, StackPanel& content)> populate, std::function<void()> back)
    : Border({.Background = Colors::White, .Radius = 8, .Padding = 16}),
      m_populate(std::move(populate)),
      m_content(new VStack(16)),
      m_viewer(new ScrollViewer(m_content))
{
    auto* tabs = new VStack(4);
    for (const TabText& tab : Tabs) {
        const int index = int(m_tabs.size());
        m_tabs.push_back(tabs->Add(MakeButton(tab.Title, [this, index] { ShowTab(index); })));
        m_tabs.back()->Set({.Height = 40, .H = Stretch});
        m_tabs.back()->Content()->Set({.H = Align::Left});
    }
    TextBlock* caption = Label("应用偏好");
    caption->Set({.FontSize = 12, .Foreground = Colors::Secondary, .V = Center});
    Button* leave = MakeButton("返回工作区", std::move(back));
    leave->Set({.Style = "ghost"});
    auto* tabList = new Border({.Background = Colors::Panel, .Radius = 8, .Padding = 4}, new ScrollViewer(tabs));
    SetContent(
        new Rows("40,*", {.RowSpacing = 12},
                 {new Columns("*,104", {caption, leave}), new Columns("144,*", {.Spacing = 16}, {tabList, m_viewer})}));
    ShowTab(General);
}

void SettingsPanel::ShowTab(int tab)
{
    if (tab < 0 || tab >= int(m_tabs.size()))
        return;
    m_tab = tab;
    m_viewer->ScrollTo(0);
    m_content->Clear();
    m_content->Add(WorkspaceVisuals::Header(Tabs[tab].Title, Tabs[tab].Subtitle));
    for (int i = 0; i < int(m_tabs.size()); i++)
        m_tabs[i]->Set({.Style = i == tab ? "settings-selected" : "ghost"});
    m_populate(tab, *m_content);
}

TextBlock* SettingsPanel::Label(const QString& text, bool heading)
{
    return WorkspaceVisuals::Text(text, heading);
}

Button* SettingsPanel::MakeButton(const QString& text, std::function<void()> click)
{
    return new Button(text, std::move(click), {.Style = "secondary", .Height = 34, .Padding = {12, 0}});
}

}
