/*
 * Puts a fixture behind the main window's client, signs its user in once the window has loaded,
 * and offers keys that provoke certain situations. Adapt prepares the setup, Follow hooks onto the
 * window's events, and TakeKey changes the fixture or shows a notice.
 */
#include "desktop/review/library/WorkspaceReview.h"

#include "base/Files.h"
#include "core/LibraryClient.h"
#include "core/pipelines/submissions/SubmissionQueue.h"
#include "desktop/review/ReviewFiles.h"

namespace Quillmere {

namespace {

/// Where one file waits to be submitted.
QString MakeQueue()
{
    const QString place = ReviewFiles::MakeFolder("tarvane-ui-v5"), folder = place + "/queue",
                  file = place + "/original-files/原创界面验收资料.txt";
    // The folder must exist before the file is written, and the file comes before the queue that
    // is given its path.
    MakeFolderOf(file);
    ReplaceFile(file, "Original UI review fixture. No production upload.");
    SubmissionQueue(WorkspaceFixture::User().Id, folder, place, [] {}).Add({file});
    return folder;
}

}

WorkspaceReview::WorkspaceReview(const QStringList& arguments, const Clock& clock)
    : Service(std::make_shared<WorkspaceFixture>(arguments.contains("--ui-test-workspace"), clock)),
      m_isWhole(arguments.contains("--ui-test-workspace"))
{
}

void WorkspaceReview::Adapt(LibraryWindow::Setup& setup)
{
    setup.CreateClient = [this] { return Service->Connect(); };
    if (m_isWhole)
        setup.SubmissionsFolder = MakeQueue();
}

void WorkspaceReview::Follow(LibraryWindow& window)
{
    MainWindowState& state = window.State();
    window.Loaded += [&state] { state.User.SignIn(WorkspaceFixture::Session, WorkspaceFixture::User()); };
    // The check for a shown notice keeps the kind of the last one after it has gone.
    state.Notices.Changed += [this, &state] {
        if (state.Notices.IsShown())
            LastNotice = state.Notices.Current().Kind;
    };
}

bool WorkspaceReview::TakeKey(LibraryWindow& window, const KeyPress& key)
{
    if (key.Modifiers != (Qt::ControlModifier | Qt::ShiftModifier))
        return false;
    switch (key.Key) {
    case Qt::Key_F6: return true; // the file is written at each key
    // The assignment yields true, which also reports the key as taken. Nothing here sets the flag
    // back.
    case Qt::Key_F7: return Service->FailsFavoriteWrite = true;
    case Qt::Key_F8: window.State().Notices.Show({.Text = "原创冒烟提示：可继续操作当前工作区。"}); return true;
    default: return false;
    }
}

}
