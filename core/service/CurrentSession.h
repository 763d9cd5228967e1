#pragma once

#include <QString>

#include <functional>

namespace Quillmere {

/// Gives the session's token of the moment, empty when nobody is signed in. Calls that last long take this in place of
/// a token, because the user may sign in again meanwhile. Safe to ask from any thread.
using CurrentSession = std::function<QString()>;

}
