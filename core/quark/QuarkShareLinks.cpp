#include "core/quark/QuarkShareLinks.h"

#include "core/service/TextPatterns.h"

namespace Quillmere {

const ShareDrive& QuarkShareDrive()
{
    static const ShareDrive drive{.Provider = "quark",
                                  .ShareId = QRegularExpression("^[A-Za-z0-9]{6,64}\\z"),
                                  .FolderPrefix = "夸克分享_",
                                  .PartialSuffix = ".quark.part",
                                  .DiskSpaceCode = "QUARK_SHARE_DISK_SPACE",
                                  .FileChangedCode = "QUARK_FILE_CHANGED",
                                  .HasEarlierNames = true};
    return drive;
}

ShareLinks QuarkShareLinks(const Deployment& deployment)
{
    const QString start = "https://" + deployment.QuarkShareHost + "/s/";
    return {QuarkShareDrive(), QuarkShareLinkPattern(deployment), start.size()};
}

}
