#pragma once

#include <QByteArray>

namespace Quillmere {

/// The throw-away key that tests sign releases with.
QByteArray ReleaseKey();

}
