#pragma once

#include "ui/Window.h"

namespace Quillmere {

class Button;
struct DocumentShare;
class LocalShell;
class TextBlock;

/// Shows the share link to a document, and hands it to the clipboard.
class DocumentShareDialog : public Window
{
public:
    DocumentShareDialog(Window* owner, const QString& title, LocalShell& shell);

    void ShowLink(const DocumentShare& share);
    void ShowStatus(const QString& text);

private:
    /// `done` and `failed` tell the user how it went.
    void Copy(const QString& done, const QString& failed);

    const QString m_document;
    LocalShell& m_shell;
    QString m_text;
    TextBlock* const m_link;
    TextBlock* const m_code;
    TextBlock* const m_status;
    Button* const m_copy;
};

}
