#include "desktop/mainwindow/imports/ImportCard.h"

#include "desktop/mainwindow/imports/ImportDrive.h"
#include "desktop/panels/SettingsPanel.h"
#include "ui/TextInput.h"
#include "ui/WorkspaceVisuals.h"

namespace Quillmere {

ImportCard::ImportCard(const ImportDrive& drive, Observable<QString>& passcode, const Actions& actions)
    : Border({}), m_drive(drive), m_passcode(passcode), m_actions(actions)
{
}

void ImportCard::Render(const ImportTask& task, bool canContinue)
{
    ImportTask before = std::exchange(m_task, task);
    before.Message = task.Message;
    if (std::exchange(m_canContinue, canContinue) == canContinue && before == task && m_message)
        return m_message->SetText(task.Message);
    Element* const content = MakeContent(canContinue);
    if (Content())
        Content()->SetSuccessor(m_actions.Successor);
    SetContent(content);
}

Element* ImportCard::MakeContent(bool canContinue)
{
    m_message = SettingsPanel::Label(m_task.Message);
    return WorkspaceVisuals::TaskCard(m_task.Title, m_task.Status, m_message,
                                      "网盘保存位置：" +
                                          (m_task.DriveFolder.isEmpty() ? "等待分配目录" : m_task.DriveFolder),
                                      m_task.LocalFolder.isEmpty() ? "仅转存到" + QString(m_drive.Name) + "网盘"
                                                                   : "本地下载位置：" + m_task.LocalFolder,
                                      MakeActions(canContinue));
}

Element* ImportCard::MakeActions(bool canContinue)
{
    auto* actions = new HStack(8);
    const auto goOn = [this] { m_actions.Continue(m_task); };
    if (m_task.IsStopped() && m_task.LacksPasscode) {
        auto* passcode = new TextBox(m_passcode, {.Width = 140, .Height = 34, .Placeholder = "提取码（如需要）"});
        passcode->Entered += goOn;
        actions->Add(passcode);
    }
    if (m_task.IsStopped())
        actions->Add(SettingsPanel::MakeButton("继续任务", goOn))->Enable(canContinue);
    if (m_task.HasLocalFolder)
        actions->Add(SettingsPanel::MakeButton("打开文件夹", [this] { m_actions.OpenFolder(m_task); }));
    actions->Show(!actions->Children().empty());
    return actions;
}

}
