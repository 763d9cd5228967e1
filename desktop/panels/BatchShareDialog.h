#pragma once

#include "core/baidu/BaiduBatchShareQueue.h"
#include "ui/GridView.h"
#include "ui/Window.h"

namespace Quillmere {

class Button;

/// Shows a batch of files of the user's Baidu drive, each on its way to a share link.
class BatchShareDialog : public Window
{
public:
    struct Actions
    {
        std::function<void()> Start;
        std::function<void()> RetryFailed;
        std::function<void()> Cancel;
        std::function<void()> Renew; // a new batch
        std::function<void()> Export;
    };

    BatchShareDialog(Window* owner, ListItems<BatchShareItem>& items, const Actions& actions);

    /// Counts the items' states, and offers what is possible. A busy batch can only be cancelled.
    void Render(bool isBusy);
    void ShowMessage(const QString& text);

private:
    Element* MakeTable();

    ListItems<BatchShareItem>& m_items;
    TextBlock* const m_summary;
    TextBlock* const m_message;
    Button* const m_start;
    Button* const m_retry;
    Button* const m_cancel;
    Button* const m_renew;
    Button* const m_export;
};

/// When the link expires, in local time; empty without a link.
QString ExpiryOf(const BatchShareItem& item);

}
