#pragma once

#include "desktop/mainwindow/imports/ImportTask.h"
#include "ui/Border.h"

namespace Quillmere {

struct ImportDrive;
class TextBlock;

/// One import in the list of them. What the user types into it stays while the import goes on.
class ImportCard : public Border
{
public:
    struct Actions
    {
        std::function<void(const ImportTask& task)> Continue;
        std::function<void(const ImportTask& task)> OpenFolder;
        /// Takes the focus from the card's buttons when they go.
        Element* Successor;
    };

    /// `passcode` is what the user types.
    ImportCard(const ImportDrive& drive, Observable<QString>& passcode, const Actions& actions);

    void Render(const ImportTask& task, bool canContinue);

private:
    Element* MakeContent(bool canContinue);
    Element* MakeActions(bool canContinue);

    const ImportDrive& m_drive;
    Observable<QString>& m_passcode;
    const Actions m_actions;
    ImportTask m_task;
    bool m_canContinue = false;
    TextBlock* m_message = nullptr;
};

}
