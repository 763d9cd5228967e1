#include "desktop/shell/FirstProgram.h"

#include "base/Errors.h"

namespace Quillmere {

bool FirstProgram::IsThis()
{
    try {
        if (!m_lock)
            m_lock.emplace(m_file);
    } catch (const Exception& error) { // a disk that knows no locks keeps nobody from their work
        return error.Kind() != ErrorKind::InUse;
    }
    return true;
}

}
