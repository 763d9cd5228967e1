#pragma once

#include <QColor>
#include <QString>

namespace Quillmere {

struct DateTime;

/// How the lists of submissions show what becomes of a file.
namespace SubmissionTexts {

/// Of a state in the queue or a status of the service.
QColor Color(const QString& code);
/// In local time.
QString Minute(const DateTime& time);

}
}
