/*
 * Copies live objects of the import feature into flat records: the progress of one import, the
 * page of the tasks window and its buttons. Totals, status and the running count come from the
 * import, the queue and the fixture, while row names, scroll offset and buttons are read from the
 * window's elements. So a record sets what the queue holds beside what is drawn. It is true only
 * for the moment of the call.
 */
#include "desktop/review/library/ShareStates.h"

#include "core/drives/ShareImport.h"
#include "desktop/mainwindow/imports/ImportQueue.h"
#include "desktop/mainwindow/imports/ImportTasksWindow.h"
#include "desktop/panels/Pager.h"
#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/fixtures/ShareFixture.h"
#include "ui/ScrollViewer.h"

namespace Quillmere {

namespace {

int CompletedFilesOf(const ShareImport& import)
{
    // A completed import with Download set takes its number from Cloud, so Cloud must be set by
    // then. Otherwise the entries of Completed are counted: three entries give 3.
    const bool hasForgotten = import.IsCompleted() && import.Download; // which files it had
    return hasForgotten ? import.Cloud->Files : int(import.Completed.size());
}

}

ShareProgressState ShareProgressState::Of(const ShareImport& import, const ImportQueue& queue,
                                          const ShareFixture& service)
{
    return {.Status = import.Status,
            .Message = import.Message,
            .Starts = service.Starts,
            .Observations = service.Observations,
            .Downloads = service.Downloads,
            .Jobs = queue.Count(),
            .CompletedFiles = CompletedFilesOf(import),
            .Destination = import.Destination(queue.Drive().Share())};
}

HistoryButtonState HistoryButtonState::Of(const Element* button)
{
    const QRectF box = BoxOf(button);
    return {.Text = Present(button->ShownText()),
            .Enabled = button->IsEnabledItself(),
            .Visible = button->IsShown(),
            .Edges = ElementEdges::Of(button),
            .Width = box.width(),
            .Height = box.height(),
            .X = box.center().x(),
            .Y = box.center().y()};
}

ShareHistoryState ShareHistoryState::Of(const ImportTasksWindow& window, const ImportQueue& queue)
{
    // One list feeds Total, PageCount and RunningCount, so they agree with each other.
    // RenderedCount comes from the drawn rows that have a name and may be smaller.
    const std::vector<const ImportTask*> tasks = queue.Mine();
    const std::vector<QString> rows = NamesOfRows(FindElement(window, "tasks"));
    const QString& drive = queue.Drive().Share().Provider;
    const auto button = [&](const char* name) { return HistoryButtonState::Of(FindElement(window, name)); };
    return {.Selected = drive,
            .Provider = drive,
            .Handle = HandleOf(&window),
            .Closed = window.IsClosed(),
            .Size = WindowSize::Of(window),
            .PageNumber = window.Page(),
            .PageSize = ImportTasksWindow::PageSize,
            .PageCount = Pager::CountPages(int(tasks.size()), ImportTasksWindow::PageSize),
            .Total = int(tasks.size()),
            .RenderedCount = int(rows.size()),
            .RowIds = rows,
            .Scroll = static_cast<const ScrollViewer*>(FindElement(window, "page"))->Offset(),
            .RunningCount = int(std::ranges::count_if(tasks, &ImportTask::IsUnderWay)),
            .Previous = button("previous"),
            .Next = button("next"),
            .Running = button("running")};
}

}
