#pragma once

#include "desktop/views/transfers/SendDialog.h"

namespace Quillmere {

class LocalUpload;

/// Uploads files and folders of this computer. As long as it is open, it goes on after a failure with what isn't in
/// the drive yet.
class UploadDialog : public SendDialog
{
public:
    /// Begins at the end of the way `inBaidu`, if there is one.
    UploadDialog(const CloudContext& context, const QStringList& paths, const std::vector<CloudLocation>& inBaidu);

    bool IsRunning() const override { return m_isRunning; }
    bool IsUnfinished() const override;

private:
    Element* MakeBody();
    void Choose(const CloudDrive& drive);
    void TellFolder(const CloudPage& page, bool isFirst);
    void Render() override;
    void DecideClose(CloseRequest& request);

    Task<> Run();
    void End(const std::exception_ptr& failure);

    const QStringList m_paths;
    std::shared_ptr<LocalUpload> m_upload; // null before the first try
    bool m_isRunning = false;
    bool m_isSent = false; // all of it, into the shown folder

    Button* const m_baidu;
    Button* const m_quark;
    Button* const m_close;
    Button* const m_confirm;
};

}
