#pragma once

namespace Quillmere {

extern const char HelpText[];

}
