/*
 * Gives the lists of submissions their colours and times.
 */
#include "desktop/mainwindow/submissions/SubmissionTexts.h"

#include "base/DateTime.h"
#include "ui/Theme.h"

#include <QDateTime>
#include <QStringList>

namespace Quillmere {

QColor SubmissionTexts::Color(const QString& code)
{
    static const QStringList good{"published", "duplicate", "indexed"}, bad{"rejected", "failed"};
    // A code in neither list, an empty one included, gets the secondary colour. The comparison is
    // case-sensitive, so "Failed" does too.
    return good.contains(code) ? Colors::Success : bad.contains(code) ? Colors::Error : Colors::Secondary;
}

QString SubmissionTexts::Minute(const DateTime& time)
{
    return QDateTime::fromMSecsSinceEpoch(time.ToUnixTime().count()).toString("yyyy-MM-dd HH:mm");
}

}
