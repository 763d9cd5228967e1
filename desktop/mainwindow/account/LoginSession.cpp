#include "desktop/mainwindow/account/LoginSession.h"

#include "base/Errors.h"
#include "base/Json.h"
#include "platform/SecretFile.h"

#include <QFile>

namespace Quillmere {

std::optional<KeptLogin> LoginSession::Load() const
{
    try {
        return ReadJson<KeptLogin>(ReadSecretFile(m_file).toUtf8());
    } catch (const Exception&) {
        return {};
    }
}

void LoginSession::Save(const KeptLogin& login) const
{
    if (Load() != login)
        WriteSecretFile(m_file, WriteJson(login));
}

void LoginSession::Clear() const
{
    QFile::remove(m_file);
}

}
