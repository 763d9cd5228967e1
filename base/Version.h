#pragma once

namespace Quillmere {

/// Release and source revision, for example "1.0.0+3f2a91c4".
extern const char ProgramVersion[];

/// The release alone, for example "1.0.0".
extern const char ReleaseVersion[];

}
