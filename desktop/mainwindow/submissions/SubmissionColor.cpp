/*
 * Sorts a code by exact match into success, error or neither, so an unknown or empty code gets the
 * secondary colour.
 */
#include "desktop/mainwindow/submissions/SubmissionColor.h"

#include "ui/Theme.h"

#include <QStringList>

namespace Quillmere {

QColor SubmissionColor(const QString& code)
{
    static const QStringList good{"published", "duplicate", "indexed"}, bad{"rejected", "failed"};
    return good.contains(code) ? Colors::Success : bad.contains(code) ? Colors::Error : Colors::Secondary;
}

}
