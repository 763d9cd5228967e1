#pragma once

#include "desktop/mainwindow/imports/ImportTask.h"
#include "ui/Border.h"

namespace Quillmere {

struct ImportDrive;
class TextBlock;
class TextBox;

/// One import in the list of them. What the user types into it stays while the import goes on.
class ImportCard : public Border
{
public:
    struct Actions
    {
        /// Continues the import. Returns why that can't be done; else nothing.
        std::function<QString(const ImportTask& task)> Continue;
        std::function<void(const ImportTask& task)> OpenFolder;
        /// Takes the focus from the card's buttons when they go.
        Element* Successor;
    };

    /// `passcode` is what the user types.
    ImportCard(const ImportDrive& drive, Observable<QString>& passcode, const Actions& actions);

    /// `refusal` tells why no import can be continued at the moment; else nothing.
    void Render(const ImportTask& task, const QString& refusal);

private:
    Element* MakeContent();
    Element* MakeActions();
    TextBox* MakePasscodeField();
    void Continue();

    const ImportDrive& m_drive;
    Observable<QString>& m_passcode;
    const Actions m_actions;
    ImportTask m_task;
    QString m_refusal;
    TextBlock* m_message = nullptr;
    TextBlock* m_hint = nullptr; // beside what it is about
    TextBox* m_field = nullptr;  // for the passcode, while one is wanted
    bool m_isTyping = false;     // the user was at the field, and goes on there when it is back
};

}
