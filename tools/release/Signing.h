#pragma once

#include "updates/UpdateManifest.h"

namespace Quillmere {

/// The text that the programs accept if their build names the public half of this key. `privateKey` is in PEM.
QByteArray SignUpdate(const QByteArray& manifest, const QByteArray& privateKey);

}
