#pragma once

#include "ui/Tasks.h"

namespace Quillmere {

struct CouponOrder;
class Window;

/// Whether the user really wants to give the order back. Tells what comes back, and how.
Task<bool> AskAboutRefund(Window* owner, CouponOrder order);

}
