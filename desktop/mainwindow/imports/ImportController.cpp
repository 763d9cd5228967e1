/*
 * Ties the two import queues, the link recognition and the user's controls together. The
 * recognition is given both queues and calls Start to learn whether it may work; Start also loads
 * the stored imports, once. Each queue's Saved event goes out again with the name of its drive's
 * provider.
 */
#include "desktop/mainwindow/imports/ImportController.h"

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/imports/ImportSettings.h"

namespace Quillmere {

ImportController::ImportController(MainWindowState& state, const ImportsSetup& setup)
    : m_state(state),
      m_quarkQueue(state, ImportDrive::Quark, setup),
      m_baiduQueue(state, ImportDrive::Baidu, setup),
      m_links(state, {&m_quarkQueue, &m_baiduQueue}, [this] { return Start(); }),
      m_quark(state, m_quarkQueue, m_links),
      m_baidu(state, m_baiduQueue, m_links)
{
    for (ImportQueue* queue : {&m_quarkQueue, &m_baiduQueue})
        queue->Saved += [=, this] { Saved(queue->Drive().Share().Provider); };
    state.SettingsTabs.Add(SettingsTab::ShareLinks, [this](StackPanel& content) { FillSettings(content); });
}

bool ImportController::Start()
{
    if (!m_state.First.IsThis())
        return false;
    // The flag is touched only once the user may import, so a permission that comes later still
    // loads the imports at the next call.
    if (m_state.May.Import && !std::exchange(m_hasStarted, true))
        Spawn(this, Load());
    return m_state.May.RecognizeLinks;
}

// Whatever isn't Baidu's provider name, an unknown one included, leads to Quark.
DriveImports& ImportController::Into(const QString& drive)
{
    return drive == m_baiduQueue.Drive().Share().Provider ? m_baidu : m_quark;
}

Task<> ImportController::Load()
{
    co_await m_quarkQueue.Load();
    co_await m_baiduQueue.Load();
    // Waits for both queues, so that links are handed on only when the stored imports are known.
    m_links.HandOn();
}

void ImportController::ShowTasks(const QString& drive)
{
    if (!m_state.RequireFirst())
        return;
    Start();
    Into(drive).ShowTasks();
}

void ImportController::FillSettings(StackPanel& content)
{
    if (!m_state.First.IsThis()) {
        SettingsPanel::AddSection(content, "自动识别", {MainWindowState::NotTheFirst});
        return;
    }
    Start();
    SettingsPanel::AddSection(content, "自动识别")->Add(new RecognitionSettings(m_state, m_links));
    SettingsPanel::AddSection(content, "夸克网盘")->Add(new ImportSettings(m_state, m_quark));
    SettingsPanel::AddSection(content, "百度网盘")->Add(new ImportSettings(m_state, m_baidu));
}

}
