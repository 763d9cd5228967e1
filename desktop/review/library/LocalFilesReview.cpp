#include "desktop/review/library/LocalFilesReview.h"

#include "base/Files.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/shell/FileCells.h"
#include "desktop/views/local/LocalFileGrid.h"
#include "desktop/views/local/LocalFilesPanel.h"

#include <QApplication>

using namespace std::chrono_literals;

namespace Quillmere {

LocalFilesReview::LocalFilesReview(const QStringList& arguments, bool isUiTest)
    : m_folder(ReviewFiles::MakeFolder("tarvane-ui-v3")),
      m_isSlow(isUiTest && arguments.contains("--ui-test-local-delay")),
      m_isFirst(isUiTest && arguments.contains("--ui-test-local"))
{
    if (arguments.contains("--ui-test-settings-corrupt"))
        ReplaceFile(m_folder + "/library.json", "{ isolated corrupt fixture");
}

void LocalFilesReview::Adapt(LibraryWindow::Setup& setup)
{
    setup.LocalFiles = {.Folder = m_folder, .Delay = m_isSlow ? 2500ms : 0ms, .Status = setup.ConnectedText};
    if (m_isFirst)
        setup.FirstWorkspace = {.Local = true};
}

void LocalFilesReview::Follow(LibraryWindow& window)
{
    m_list = window.LocalFiles().Browser().Panel()->Grid();
    qApp->installEventFilter(this);
    Spawn(this, [&files = window.LocalFiles().Library()]() -> Task<> {
        try {
            co_await files.Open();        // whether that works is told before anybody looks at the files
        } catch (const std::exception&) { // which the view tells the user
        }
    });
}

/// Notes the cells that are made. Each is polished once, before it is shown, and perhaps before it stands in its list.
bool LocalFilesReview::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() == QEvent::Polish) {
        if (const auto* cell = dynamic_cast<const FileNameCell*>(object))
            m_newCells.emplace_back(cell);
    }
    return AreaReview::eventFilter(object, event);
}

int LocalFilesReview::CreatedCells()
{
    for (const QPointer<const QWidget>& cell : std::exchange(m_newCells, {}))
        m_createdCells += cell && m_list->isAncestorOf(cell);
    return m_createdCells;
}

}
