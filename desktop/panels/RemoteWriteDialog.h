#pragma once

#include "desktop/shell/RemoteWrites.h"
#include "ui/Window.h"

namespace Quillmere {

class Account;
class Button;
class CheckBox;
class TextBlock;
class TextBox;

struct RemoteWriteOptions
{
    QString Title; ///< with the owner and the user it tells one dialog from another
    QString Description;
    TextBox* NameField = nullptr; ///< for a rename or a new folder
    QString ConfirmText;
    bool IsDangerous = false;

    /// Whose drive it is. The dialog closes when they leave, unless it still has to tell how the write ends.
    Account& User;
    /// Sends the write. Uses nothing that ends with a window. The name is empty without a field.
    std::function<Task<RemoteWriteResult>(QString name, QString requestId)> Write;
    /// Runs after a result, for example to read the folder again.
    std::function<Task<>()> After = []() -> Task<> { co_return; };
    /// Called with a message for the user when the same dialog is open already.
    std::function<void(QString)> Notify;
    std::function<RemoteWriteKey(QString name)> KeyFor;
    /// Asks the drive how a write ended; may be missing.
    std::function<Task<DialogStatus>(QString requestId)> Verify;
};

namespace DialogFrame {

/// Asks the user to confirm a write to a cloud drive, sends it once, and shows how it ended. An earlier write of the
/// same kind whose end is unknown is shown in its place. False when the same dialog is open already.
bool Remote(Window* owner, RemoteWrites& writes, RemoteWriteOptions options);

}

class RemoteWriteDialog : public Window
{
public:
    /// `place` is the dialog's place in the registry.
    RemoteWriteDialog(Window* owner, RemoteWriteLedger& ledger, std::shared_ptr<void> place,
                      RemoteWriteOptions options);

private:
    Element* MakeContent();
    QString Name() const;
    bool Owns() const { return !m_left.stop_requested(); }
    bool IsReady() const { return Owns() && m_submission.CanSubmit() && !m_isVerifying; }

    /// Shows and enables what the state asks for.
    void Render();
    void ShowStatus(const QString& text);
    void ShowPrevious(const RemoteWriteKey& key, std::shared_ptr<RemoteWriteRecord> record);

    void Submit();
    bool CheckName();
    Task<> Send(std::shared_ptr<RemoteWriteRecord> record, QString name);
    Task<> VerifyPrevious();
    void AllowNew();

    RemoteWriteLedger& m_ledger;
    std::shared_ptr<void> m_place;
    const RemoteWriteOptions m_options;
    const std::stop_token m_left; // the user has
    DialogSubmission m_submission;
    /// The earlier write on display, if any.
    std::shared_ptr<RemoteWriteRecord> m_previous;
    RemoteWriteKey m_previousKey;
    bool m_isVerifying = false;

    TextBlock* const m_nameError;
    TextBlock* const m_status;
    TextBlock* const m_warning;
    CheckBox* const m_hasEnded;
    Button* const m_verify;
    Button* const m_allow;
    TextBlock* const m_diagnostics;
    Button* const m_cancel;
    Button* const m_confirm;
};

}
