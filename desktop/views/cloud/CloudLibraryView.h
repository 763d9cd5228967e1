#pragma once

#include "desktop/views/FileWorkspace.h"
#include "desktop/views/cloud/CloudActions.h"
#include "desktop/views/cloud/CloudContext.h"

namespace Quillmere {

/// The user's own Baidu and Quark drives.
class CloudLibraryView : public FileWorkspace
{
public:
    explicit CloudLibraryView(const CloudContext& context);

    Element* Root() override;
    QString Title() const override { return "我的网盘"; }
    QString Entry() const override { return Title(); }
    void Open(const QString&, bool) override {}
    QString SearchHint() const override { return "搜索当前网盘文件夹及子文件夹"; }
    std::optional<QString> Status() const override { return m_cloud.Status; }
    void Search() override;
    void Activate() override;
    void Deactivate() override;
    void Refresh() override { m_browser.Refresh(); }
    void SetWidth(int width) override;

    /// What users do with their drives. The rest of the program takes the events.
    CloudActions& Actions() { return m_actions; }
    const CloudBrowser& Browser() const { return m_browser; }
    /// What is selected in the Baidu drive, if that is shown.
    std::vector<CloudFile> SelectedInBaidu() const;
    /// Reads the shown folder again when it is in that drive, "baidu" or "quark".
    void RenewDrive(const QString& drive);

protected:
    ListView& List() const override;
    void GoBack() override { m_browser.Back(); }
    void GoUp() override { m_browser.Up(); }
    bool ActByKey(const KeyPress& key) override;
    Task<> ShowFileMenu(std::optional<QPoint> at) override;

private:
    void Listen();
    void Run(CloudCommand command) { m_actions.Run(command, Choice()); }
    CloudChoice Choice() const;
    /// Enables what is possible at the moment.
    void Render();

    const CloudContext m_cloud;
    CloudBrowser m_browser{m_cloud};
    CloudActions m_actions{m_cloud, m_browser};
};

}
