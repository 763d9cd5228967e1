#pragma once

#include "desktop/panels/DownloadPresentation.h"
#include "ui/OneClickButton.h"
#include "ui/Panels.h"
#include "ui/TextBlock.h"

namespace Quillmere {

class DownloadProgressRing;

/// The main window's download and what the user can do with it.
class DownloadTaskPanel : public Border
{
public:
    struct Actions
    {
        std::function<void()> Close;
        std::function<void()> Pause;
        std::function<void()> Cancel;
        std::function<void()> Retry;
        std::function<void()> OpenFolder;
        std::function<void()> OpenFile;
    };

    explicit DownloadTaskPanel(const Actions& actions);

    void Render(const DownloadPresentation& download);
    /// Puts the keyboard's focus on the button that does no harm.
    void FocusClose() { m_close->Focus(); }

private:
    Element* MakeActions();
    Element* MakeTask();
    void RenderActions(const DownloadPresentation& download);

    bool m_isPausable = false;
    Button* const m_close;
    Button* const m_cancel;
    /// One button for both, so that the keyboard's focus stays on it.
    Button* const m_pauseOrRetry;
    Button* const m_openFolder;
    Button* const m_openFile;
    Element* const m_actions;

    DownloadProgressRing* const m_ring;
    TextBlock* const m_name;
    TextBlock* const m_state;
    TextBlock* const m_amount;
    TextBlock* const m_detail;
    TextBlock* const m_empty;
    Element* const m_task;
};

}
