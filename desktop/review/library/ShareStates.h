#pragma once

#include "desktop/review/windows/Places.h"

#include <QCoreApplication>

namespace Quillmere {

class ImportQueue;
class ImportTasksWindow;
class ShareFixture;
struct ShareImport;

/// How far an import of a share link has come, and what the service was asked for it.
struct ShareProgressState
{
    QString Status;
    QString Message;
    int Starts = 0;
    int Observations = 0;
    int Downloads = 0;
    int Jobs = 0; // imports into the same drive
    int CompletedFiles = 0;
    QString Destination;

    RECORD(ShareProgressState, Status, Message, Starts, Observations, Downloads, Jobs, CompletedFiles, Destination)

    static ShareProgressState Of(const ShareImport& import, const ImportQueue& queue, const ShareFixture& service);
};

struct HistoryButtonState
{
    QString Text;
    bool Enabled = false;
    bool Visible = false;
    std::optional<ElementEdges> Edges;
    double Width = 0;
    double Height = 0;
    double X = 0; // the middle
    double Y = 0;

    RECORD(HistoryButtonState, Text, Enabled, Visible, Inline(Edges), Width, Height, X, Y)

    static HistoryButtonState Of(const Element* button);
};

/// Which page the user sees of the list of imports into a drive.
struct ShareHistoryState
{
    QString Mode = "isolated-share-history-review";
    QString Selected; // the drive
    QString Provider; // the same
    qint64 ProcessId = QCoreApplication::applicationPid();
    qint64 Handle = 0;
    bool Closed = false;
    std::optional<WindowSize> Size;
    int PageNumber = 1;
    int PageSize = 0;
    int PageCount = 1;
    int Total = 0;
    int RenderedCount = 0;
    List<QString> RowIds;
    int Scroll = 0;
    int RunningCount = 0;
    std::optional<HistoryButtonState> Previous;
    std::optional<HistoryButtonState> Next;
    std::optional<HistoryButtonState> Running;

    RECORD(ShareHistoryState, Mode, Selected, Provider, ProcessId, Handle, Closed, Inline(Size), PageNumber, PageSize,
           PageCount, Total, RenderedCount, RowIds, Scroll, RunningCount, Previous, Next, Running)

    static ShareHistoryState Of(const ImportTasksWindow& window, const ImportQueue& queue);
};

}
