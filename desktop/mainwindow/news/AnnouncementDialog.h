#pragma once

#include "ui/Tasks.h"

namespace Quillmere {

struct Announcement;
class Window;

/// Shows the announcement until the user closes it. With `offersUpdate` they can put it off or go to the update at
/// once; answers whether they did.
Task<bool> ShowAnnouncement(Window* owner, Announcement announcement, bool offersUpdate);

}
