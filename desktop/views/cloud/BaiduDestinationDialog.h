#pragma once

#include "core/service/CloudFiles.h"
#include "desktop/shell/Locations.h"
#include "desktop/shell/RemoteWrites.h"
#include "ui/Window.h"

namespace Quillmere {

class Button;
struct CloudContext;
class StackPanel;
class TextBlock;

/// Request ids of writes whose end isn't known. Who repeats one sends it with the same id, so that it takes effect
/// once.
using OpenRequests = std::map<RemoteWriteKey, QString>;

/// Lets the user choose a folder of their Baidu drive, and copies or moves a file or folder there, once.
class BaiduDestinationDialog : public Window
{
public:
    enum class Action { Copy, Move };

    /// `done` runs when the drive has answered.
    BaiduDestinationDialog(const CloudContext& context, const CloudFile& file, Action action,
                           std::shared_ptr<OpenRequests> requests, std::function<void()> done);

private:
    enum class Phase { Reading, Failed, Ready, Sent };

    void Enter(Phase phase);
    void Open(const CloudLocation& folder);
    void GoUp();
    void ShowFolder();

    Task<> Prepare();
    Task<> Read();
    void Add(const CloudPage& page);
    void TellFailure(const std::exception_ptr& failure);
    Task<> Submit();

    const CloudContext& m_context;
    const CloudFile m_file;
    const char* const m_operation;
    const std::shared_ptr<OpenRequests> m_requests;
    const std::function<void()> m_done;
    const std::stop_token m_left; // the user has gone whose drive it is

    std::vector<CloudLocation> m_path; // from the program's own folder on
    int m_offset = 0;
    bool m_hasMore = false;

    TextBlock* const m_place;
    Button* const m_up;
    StackPanel* const m_folders;
    Button* const m_more;
    TextBlock* const m_status;
    Button* const m_cancel;
    Button* const m_confirm;
};

}
