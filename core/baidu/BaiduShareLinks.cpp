/*
 * Holds the constants that set Baidu apart from other share drives, and builds the finder of its
 * links from them and the deployment's host.
 */
#include "core/baidu/BaiduShareLinks.h"

#include "core/service/TextPatterns.h"

namespace Quillmere {

const ShareDrive& BaiduShareDrive()
{
    // Built on the first call and shared by later ones. Unlike "$", "\z" doesn't let a trailing
    // line break through.
    static const ShareDrive drive{.Provider = "baidu",
                                  .ShareId = QRegularExpression("^[A-Za-z0-9_-]{1,128}\\z"),
                                  .FolderPrefix = "百度分享_",
                                  .PartialSuffix = ".baidu.part",
                                  .DiskSpaceCode = "BAIDU_SHARE_DISK_SPACE",
                                  .FileChangedCode = "BAIDU_SHARE_FILE_CHANGED",
                                  .HasVersions = true};
    return drive;
}

ShareLinks BaiduShareLinks(const Deployment& deployment)
{
    const QString start = "https://" + deployment.BaiduShareHost + "/s/1";
    // The size covers the "1" too: with a host of 13 characters it is 8 + 13 + 4 = 25.
    return {BaiduShareDrive(), BaiduShareLinkPattern(deployment), start.size()};
}

}
