#pragma once

#include "core/service/SharedLinks.h"
#include "desktop/shell/Workspace.h"

#include <QTimer>

namespace Quillmere {

struct MainWindowState;
struct UserShareItem;
class UserSharesPanel;

/// Links that users share with one another: to open and to copy, to report when they are dead, and to contribute.
class UserSharesWorkspace : public QObject, public Workspace
{
public:
    explicit UserSharesWorkspace(MainWindowState& state,
                                 std::chrono::milliseconds refreshInterval = std::chrono::seconds(30));

    Element* Root() override;
    QString Title() const override { return "用户分享"; }
    QString Entry() const override { return "用户分享"; }
    void Open(const QString& entry, bool isReturning) override;
    QString SearchHint() const override { return "搜索分享名称或编号"; }
    void Search() override;
    void Activate() override;
    void Deactivate() override { m_isActive = false; }
    void FocusResults() override;
    void Refresh() override;

private:
    void RefreshQuietly();
    void CloseWindows();
    void Upload();
    void Report(const UserShareItem& share);

    /// Sends something to the service, where it arrives whatever becomes of the window that it comes from.
    template <class Result, class Subject>
    Task<Result> Send(Result (SharedLinks::*function)(const QString&, const Subject&, std::stop_token) const,
                      Subject subject);

    MainWindowState& m_state;
    UserSharesPanel* const m_panel;
    QPointer<Window> m_upload;
    QPointer<Window> m_report;
    const std::shared_ptr<int> m_beingSent = std::make_shared<int>();
    QTimer m_refresh;
    bool m_isActive = false;
};

}
