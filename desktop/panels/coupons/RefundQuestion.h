#pragma once

#include "core/commerce/OrderRecords.h"
#include "ui/Tasks.h"

namespace Quillmere {

class Window;

/// Whether the user really wants to give the order back. Tells what comes back, and how.
Task<bool> AskAboutRefund(Window* owner, CouponOrder order);

}
