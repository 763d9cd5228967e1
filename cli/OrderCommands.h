#pragma once

#include "core/commerce/OrderRecords.h"

namespace Quillmere {

class Arguments;
class Program;

/// Creates the order that the user has confirmed, saves its payment code where one is wanted, and writes the order.
void Buy(Program& program, const Arguments& arguments, CouponOrderCommand command);

}
