/*
 * Shows one import with its message, its folders and the buttons that fit its state. Render
 * compares the new task with the one shown and either changes the message in place or builds the
 * whole content anew. The passcode itself lives outside the card, so it survives a rebuild; the
 * focus is carried over by hand.
 */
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

void ImportCard::Render(const ImportTask& task, const QString& refusal)
{
    ImportTask before = std::exchange(m_task, task);
    // Makes the comparison below blind to the message, so that progress in the text alone never
    // rebuilds the card under the user's hands.
    before.Message = task.Message;
    // The exchange stands first so that the new refusal is kept whatever the other conditions say.
    // On the first call `m_message` is null and the content gets built.
    if (std::exchange(m_refusal, refusal) == refusal && before == task && m_message)
        return m_message->SetText(task.Message);
    // Asked before MakeContent replaces the field. While the field is gone, the user counts as
    // typing for as long as the successor holds the focus; if they move elsewhere, a returning
    // field doesn't pull them back.
    m_isTyping = m_field ? m_field->HasFocus() : m_isTyping && m_actions.Successor->HasFocus();
    Element* const content = MakeContent();
    if (Content())
        Content()->SetSuccessor(m_actions.Successor);
    SetContent(content);
    if (m_field && m_isTyping)
        m_field->Focus();
}

Element* ImportCard::MakeContent()
{
    m_message = SettingsPanel::Label(m_task.Message);
    return WorkspaceVisuals::TaskCard(m_task.Title, m_task.Status, m_message,
                                      "网盘保存位置：" +
                                          (m_task.DriveFolder.isEmpty() ? "等待分配目录" : m_task.DriveFolder),
                                      m_task.LocalFolder.isEmpty() ? "仅转存到" + QString(m_drive.Name) + "网盘"
                                                                   : "本地下载位置：" + m_task.LocalFolder,
                                      MakeActions());
}

Element* ImportCard::MakeActions()
{
    auto* actions = new HStack(8);
    m_field = m_task.IsStopped() && m_task.LacksPasscode ? actions->Add(MakePasscodeField()) : nullptr;
    if (m_task.IsStopped())
        actions->Add(SettingsPanel::MakeButton("继续任务", [this] { Continue(); }))->Enable(m_refusal.isEmpty());
    if (m_task.HasLocalFolder)
        actions->Add(SettingsPanel::MakeButton("打开文件夹", [this] { m_actions.OpenFolder(m_task); }));
    m_hint = WorkspaceVisuals::Note(m_task.IsStopped() ? m_refusal : "", {.V = Center});
    auto* row = new Columns("auto,*", {.Spacing = 12}, {actions, m_hint});
    row->Show(!actions->Children().empty());
    return row;
}

TextBox* ImportCard::MakePasscodeField()
{
    auto* field =
        new TextBox(m_passcode, {.Width = 140, .Height = 34, .Placeholder = "提取码（如需要）", .Latin = true});
    field->Entered += [this] { Continue(); };
    return field;
}

// Success changes nothing here, as the new state arrives through Render. A refusal appears beside
// the buttons, and the user can go on typing.
void ImportCard::Continue()
{
    const QString refusal = m_actions.Continue(m_task);
    if (refusal.isEmpty())
        return;
    m_hint->SetText(refusal);
    m_hint->Show(true);
    if (m_field)
        m_field->Focus();
}

}
