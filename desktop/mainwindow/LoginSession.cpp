#include "desktop/mainwindow/LoginSession.h"

#include "base/Errors.h"
#include "platform/SecretFile.h"

#include <QFile>

namespace Quillmere {

QString LoginSession::Load() const
{
    try {
        return ReadSecretFile(m_file);
    } catch (const Exception&) {
        return {};
    }
}

void LoginSession::Save(const QString& token) const
{
    if (Load() != token)
        WriteSecretFile(m_file, token);
}

void LoginSession::Clear() const
{
    QFile::remove(m_file);
}

}
