#pragma once

#include "desktop/shell/RemoteWrites.h"
#include "desktop/views/cloud/DriveFolders.h"
#include "ui/Window.h"

namespace Quillmere {

struct CloudContext;

/// Request ids of writes whose end isn't known. A repeated write keeps its id, so that it takes effect once.
using OpenRequests = std::map<RemoteWriteKey, QString>;

/// Lets the user choose a folder of their Baidu drive, and copies or moves a file or folder there, once.
class BaiduDestinationDialog : public Window
{
public:
    enum class Action { Copy, Move };

    /// `done` runs when the outcome is known, or that it can't be told.
    BaiduDestinationDialog(const CloudContext& context, const CloudFile& file, Action action,
                           std::shared_ptr<OpenRequests> requests, std::function<void()> done);

private:
    void Render();
    void TellFailure(const std::exception_ptr& failure);
    Task<> Submit();

    const CloudContext& m_context;
    const CloudFile m_file;
    const char* const m_operation;
    const std::shared_ptr<OpenRequests> m_requests;
    const std::function<void()> m_done;
    const std::stop_token m_left; // the user has gone whose drive it is

    DriveFolders m_folders; // from the program's own folder on
    bool m_isSent = false;

    TextBlock* const m_status;
    Button* const m_cancel;
    Button* const m_confirm;
};

}
