#include "desktop/shell/FirstProgram.h"

#include "base/Errors.h"

namespace Quillmere {

bool FirstProgram::IsThis()
{
    try {
        if (!m_lock)
            m_lock.emplace(m_file);
    } catch (const Exception& error) { // a disk that knows no locks keeps nobody from their work
        m_isNext = error.Kind() == ErrorKind::InUse;
        return !m_isNext;
    }
    if (std::exchange(m_isNext, false) && m_takeOver)
        m_takeOver();
    return true;
}

}
