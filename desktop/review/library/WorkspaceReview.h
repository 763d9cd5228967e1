#pragma once

#include "desktop/review/fixtures/WorkspaceFixture.h"
#include "desktop/review/library/AreaReview.h"

namespace Quillmere {

/// The main window's workspaces on a fixture, with a user who is signed in from the beginning.
class WorkspaceReview : public AreaReview
{
public:
    WorkspaceReview(const QStringList& arguments, const Clock& clock);

    void Adapt(LibraryWindow::Setup& setup) override;
    void Follow(LibraryWindow& window) override;
    bool TakeKey(LibraryWindow& window, const KeyPress& key) override;

    const std::shared_ptr<WorkspaceFixture> Service;
    /// The kind of the notice that the user has seen last.
    NotificationKind LastNotice = NotificationKind::Information;

private:
    const bool m_isWhole;
};

}
