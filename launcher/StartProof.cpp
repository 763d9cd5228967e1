#include "launcher/StartProof.h"

namespace Quillmere {

bool StartProof::IsGiven(const std::optional<int>& exitCode)
{
    const bool wasConfirmed = m_isConfirmed;
    m_isConfirmed = m_isConfirmed || m_token.IsConfirmed();
    m_isGiven = m_isGiven || (exitCode ? m_isConfirmed && *exitCode == 0 : wasConfirmed);
    if (m_isGiven)
        m_token.Remove(); // not only at the end, which a launcher that is killed never sees
    return m_isGiven;
}

}
