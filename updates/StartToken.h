#pragma once

#include <QString>

namespace Quillmere {

/// What the launcher gives to the version that it starts. By it, that version tells that it works: the file
/// `control/TOKEN.ready` then holds the token.
class StartToken
{
public:
    StartToken(const QString& root, const QString& text) : m_file(root + "/control/" + text), m_text(text) {}

    const QString& Text() const { return m_text; }

    /// For the launcher: writes ahead what `Confirm` then only has to rename, which a full disk allows.
    void Prepare() const;
    /// For the program: confirms that it works.
    void Confirm() const;

    bool IsConfirmed() const;
    void Remove() const;

private:
    QString ReadyFile() const { return m_file + ".ready"; }

    const QString m_file;
    const QString m_text;
};

}
