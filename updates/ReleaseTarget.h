#pragma once

namespace Quillmere {

/// What the releases for this system are made of, and where the newest one is announced.
struct ReleaseTarget
{
    static constexpr char Product[] = "Tarvane";
    static constexpr char Program[] = "Quillmere";
    static constexpr char Launcher[] = "Tarvane";
    static constexpr char Notices[] = "THIRD-PARTY-NOTICES.txt";
    static constexpr const char* RequiredFiles[] = {Program, Notices};
    static constexpr char SignedText[] = "release.signed.json"; // beside a version's files, and beside a package
    static constexpr char Platform[] = "linux-x64";
    static constexpr char Feed[] = "/updates/stable/linux-x64/latest.json"; // at the service's host
};

}
