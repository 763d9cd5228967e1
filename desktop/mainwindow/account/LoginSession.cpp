/*
 * Holds the newest login in memory and brings the file into line with it. Write takes Writing
 * before Mutex, and Load releases Mutex again before the file is written, so Keep needn't wait for
 * that.
 */
#include "desktop/mainwindow/account/LoginSession.h"

#include "base/Errors.h"
#include "base/Json.h"
#include "platform/SecretFile.h"

#include <QFile>

namespace Quillmere {

std::optional<KeptLogin> LoginSession::Read() const
{
    try {
        return ReadJson<KeptLogin>(ReadSecretFile(m_file).toUtf8());
    } catch (const Exception&) {
        return {};
    }
}

std::optional<KeptLogin> LoginSession::Load() const
{
    const std::lock_guard lock(m_newest->Mutex);
    // The outer optional tells whether Keep was called in this run: a kept sign-out is an empty
    // login and doesn't fall back to the file.
    return m_newest->Login ? *m_newest->Login : Read();
}

void LoginSession::Keep(const std::optional<KeptLogin>& login) const
{
    const std::lock_guard lock(m_newest->Mutex);
    m_newest->Login = login;
}

void LoginSession::Write() const
{
    const std::lock_guard turn(m_newest->Writing);
    // Loaded only once it is this call's turn, so a Write that had to wait takes the newest login.
    const std::optional<KeptLogin> login = Load();
    if (!login)
        QFile::remove(m_file);
    else if (Read() != login)
        WriteSecretFile(m_file, WriteJson(*login));
}

}
