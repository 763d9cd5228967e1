#include "launcher/StartProof.h"

#include "updates/UpdateFailures.h"
#include "updates/UpdateFiles.h"

#include <QFile>

namespace Quillmere {

bool StartProof::IsGiven(const std::optional<int>& exitCode)
{
    if (m_isGiven)
        return true;
    const bool isConfirmed = m_wasConfirmed || HasConfirmed();
    m_isGiven = exitCode ? isConfirmed && *exitCode == 0 : m_wasConfirmed;
    m_wasConfirmed = isConfirmed;
    if (isConfirmed)
        QFile::remove(m_file);
    return m_isGiven;
}

bool StartProof::HasConfirmed() const
{
    QByteArray content;
    return QFile::exists(m_file) && Succeeds([&] { content = UpdateFiles::BoundedText(m_file); }) &&
           content == m_token.toLatin1();
}

}
