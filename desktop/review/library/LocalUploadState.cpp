/*
 * Takes a snapshot of the upload window for the review's file, read from the live elements at the
 * moment of the call. Make first looks for a dialog that isn't closed among the application's
 * top-level windows, and answers with the defaults if there is none. Otherwise it reads the texts,
 * the buttons and whether a transfer runs, and adds the three panes only for a TransferDialog.
 */
#include "desktop/review/library/LocalUploadState.h"

#include "desktop/review/UiReviewProbe.h"
#include "desktop/views/transfers/CloudTransferWorkspace.h"
#include "desktop/views/transfers/TransferDialog.h"
#include "ui/Button.h"

#include <QApplication>

namespace Quillmere {

namespace {

/// The window that puts files into a drive; also a hidden one, whose transfer goes on.
const SendDialog* FindDialog()
{
    // topLevelWidgets() lists hidden windows too, so IsClosed() decides here and not visibility.
    // The first match wins.
    for (const QWidget* window : QApplication::topLevelWidgets()) {
        const auto* dialog = dynamic_cast<const SendDialog*>(window);
        if (dialog && !dialog->IsClosed())
            return dialog;
    }
    return nullptr;
}

// The view must hold elements named "source", "target", "queue" and "completion", and a ListView
// in each of the three panes, because what is found is dereferenced at once.
TransferPanesState PanesOf(const CloudTransferWorkspace& view)
{
    const auto box = [&](const char* pane) { return BoxOf(FindElement(view, pane)); };
    const auto count = [&](const char* pane) {
        return FindAll<ListView>(*FindElement(view, pane)).front()->Items().Count();
    };
    const QRectF source = box("source"), target = box("target"), queue = box("queue");
    return {.SourceCount = count("source"),
            .TargetCount = count("target"),
            .QueueCount = count("queue"),
            .CompletedItems = view.CompletedItems(),
            .CompletionText = Present(FindElement(view, "completion")->ShownText()),
            .SourceX = source.x(),
            .SourceY = source.y(),
            .SourceWidth = source.width(),
            .SourceHeight = source.height(),
            .TargetX = target.x(),
            .TargetY = target.y(),
            .TargetWidth = target.width(),
            .TargetHeight = target.height(),
            .QueueX = queue.x(),
            .QueueY = queue.y(),
            .QueueWidth = queue.width(),
            .QueueHeight = queue.height()};
}

/// The window's buttons, in the order in which people use them; the target's folders last.
List<UploadButtonState> ButtonsOf(const SendDialog& dialog)
{
    std::vector<UploadButtonState> buttons;
    const auto add = [&](const Element* button) {
        const QPointF middle = BoxOf(button).center();
        buttons.push_back({button->objectName(), button->isEnabled(), middle.x(), middle.y()});
    };
    // The order of these names is the order in the result. A name that the dialog lacks is skipped
    // and leaves no gap.
    for (const char* name : {"baidu", "quark", "up", "uploadRoot", "confirm", "cache", "cancel", "hide"}) {
        if (const Element* button = FindElement(dialog, name))
            add(button);
    }
    // Folder buttons depend on what the target holds, so they are found by the prefix of their
    // names.
    for (const Button* button : FindAll<Button>(dialog)) {
        if (button->objectName().startsWith("folder:"))
            add(button);
    }
    return buttons;
}

}

LocalUploadState LocalUploadState::Make()
{
    const SendDialog* dialog = FindDialog();
    if (!dialog)
        return {};
    // Null for another kind of SendDialog. This one pointer decides about the checks, the layout
    // flag and the panes.
    const auto* transfer = dynamic_cast<const TransferDialog*>(dialog);
    LocalUploadState state{.Open = true,
                           .PendingRequests = dialog->IsRunning() ? 1 : 0,
                           .AutomaticChecks = transfer ? transfer->Checks() : 0,
                           .FtpLayout = transfer != nullptr,
                           .Status = Present(FindElement(*dialog, "status")->ShownText()),
                           .Location = Present(FindElement(*dialog, "location")->ShownText()),
                           .Buttons = ButtonsOf(*dialog)};
    // The cast is unchecked: a TransferDialog must have a CloudTransferWorkspace as its content.
    if (transfer)
        state.Panes = PanesOf(static_cast<const CloudTransferWorkspace&>(*transfer->Content()));
    return state;
}

}
