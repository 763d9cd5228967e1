#pragma once

#include "base/RequestGate.h"
#include "desktop/shell/Locations.h"
#include "desktop/views/cloud/CloudDrive.h"
#include "ui/OverflowText.h"
#include "ui/Tasks.h"

namespace Quillmere {

class Button;
class StackPanel;

/// The user's way through the folders of a drive, for dialogs in which they choose one. It has the elements for that,
/// which the dialog places.
class DriveFolders : public QObject
{
public:
    /// Reads a part of a folder. Blocks, for workers.
    using Reader = std::function<CloudAnswer(const CloudPart& part, std::stop_token stop)>;

    /// `left` fires when the user has gone whose drive it is. Nothing changes after that.
    DriveFolders(Reader read, std::stop_token left);

    OverflowText* const Place;
    Button* const Up;
    Button* const More; // also tries again what has failed
    /// A button for each folder that is shown, in a stack that lives as long as this; without the one that can't be
    /// chosen.
    StackPanel* MakeRows(const QUuid& except = {});

    /// Shows the last folder of the path.
    void Open(std::vector<CloudLocation> path);
    /// The same in another drive.
    void Open(Reader read, std::vector<CloudLocation> path);
    void Enter(const CloudFile& folder);
    void Refresh() { Open(m_path); }
    /// Lets the user go through the folders, or keeps them where they are.
    void Enable(bool isEnabled);
    bool IsEnabled() const { return m_isEnabled; }

    /// The way from where the user may begin; not empty once it was opened.
    const std::vector<CloudLocation>& Path() const { return m_path; }
    const QString& Folder() const { return m_path.back().Id; }
    /// The path in one line.
    QString PathText() const;
    /// Whether the folder is here, at least its first part. Not while another part is read, or when that has failed.
    bool IsReady() const { return m_phase == Phase::Ready; }
    bool IsReading() const { return m_phase == Phase::Reading; }
    /// Whether there are no rows, and none will come.
    bool IsBottom() const;

    /// `IsReady`, `IsEnabled` or the path may have changed.
    Event<> Changed;
    /// Another part of the shown folder is here; `isFirst` replaces what was shown. Comes before `Changed`.
    Event<const CloudPage&, bool> Arrived;
    Event<const std::exception_ptr&> Failed;

private:
    enum class Phase { Reading, Failed, Ready };

    void EnterPhase(Phase phase);
    void GoUp();
    Task<> Read();
    void Take(const CloudAnswer& answer);
    void AddRows(const CloudPage& page);

    Reader m_read;
    const std::stop_token m_left;
    std::vector<CloudLocation> m_path;
    CloudPart m_next;
    bool m_hasMore = false;
    bool m_isEnabled = true;
    Phase m_phase = Phase::Reading;
    RequestGate m_requests;
    StackPanel* m_rows = nullptr;
    QUuid m_except;
};

}
