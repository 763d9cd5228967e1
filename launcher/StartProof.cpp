#include "launcher/StartProof.h"

namespace Quillmere {

bool StartProof::IsGiven(const std::optional<int>& exitCode)
{
    const bool wasConfirmed = m_isConfirmed;
    m_isConfirmed = m_isConfirmed || m_token.IsConfirmed();
    m_isGiven = m_isGiven || (exitCode ? m_isConfirmed && *exitCode == 0 : wasConfirmed);
    return m_isGiven;
}

}
