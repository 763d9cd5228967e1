#pragma once

#include "ui/Tasks.h"

#include <QStringList>

namespace Quillmere {

class Clipboard;
class Window;

/// The files that the user copied or cut in this or another program.
struct LocalClipboardFiles
{
    QStringList Paths; // as the other program gave them: they may lead over links
    bool Move = false;
    quint32 Sequence = 0; // the clipboard's, to tell later whether it still holds them
};

/// What the desktop does with local files, texts and links on the program's behalf. Failures carry messages for the
/// user.
class LocalShell
{
public:
    explicit LocalShell(Clipboard& clipboard) : m_clipboard(clipboard) {}

    void CopyFiles(const QStringList& paths, bool move);
    bool HasFiles() const;
    LocalClipboardFiles ReadFiles() const;
    /// Leaves on the clipboard only what a move has left behind, unless the clipboard has changed since.
    void KeepAfterMove(const QStringList& left, quint32 sequence);

    void CopyText(const QString& text);

    // Links that the user hands to others: wherever they copy them again, they don't want the files themselves.

    void CopyOwnLink(const QString& text);
    void KeepOwnLink(const QString& text) { m_ownLinks += text + '\n'; }
    bool IsOwnLink(const QString& shareId) const { return m_ownLinks.contains(shareId); }
    /// Forgets these links, for the next user.
    void ForgetOwnLinks() { m_ownLinks.clear(); }

    /// The clipboard's text. Empty when there is none, or more than anybody means to hand over.
    QString ReadText() const;

    /// Opens a file with the program that the user chose for such files.
    static Task<> Open(Window* owner, QString path);
    static Task<> OpenWith(Window* owner, QString path);
    static Task<> Reveal(Window* owner, QString path);
    static Task<> Properties(Window* owner, QString path);
    /// Opens a web address in the user's browser.
    static Task<> OpenAddress(Window* owner, QString address);

private:
    Clipboard& m_clipboard;
    QString m_ownLinks;
};

}
