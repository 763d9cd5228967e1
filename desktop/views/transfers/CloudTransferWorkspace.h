#pragma once

#include "core/drives/CloudTransferPlan.h"
#include "core/pipelines/CloudTransfers.h"
#include "ui/Border.h"
#include "ui/GridView.h"

#include <set>

namespace Quillmere {

class Button;
class ProgressBar;

/// Shows a transfer from one cloud drive into the other: what is copied, where to, and how far each item is. It decides
/// nothing; whoever runs the transfer feeds it and places controls of their own in it.
class CloudTransferWorkspace : public Border
{
public:
    struct Controls
    {
        QString Source; // name of the drive, as the next
        QString Target;

        // The target's folders.
        Element* UploadRoot; // beside its title
        Element* TargetPlace;
        Element* TargetUp;
        Element* FolderName;
        Element* NewFolder;
        Element* LoadMore;

        Element* Detail; // three lines of text and more

        // At the foot.
        Element* Cache; // a line of text
        Element* CacheAction;
        Element* Abandon;
        Element* Cancel;
        Element* Confirm;
        Element* Hide;
        Element* Close;
    };

    explicit CloudTransferWorkspace(const Controls& controls);

    /// Shows what is copied. `completed` are the items that an earlier attempt has done.
    void BindPlan(const CloudTransferPlan& plan, const std::set<int>& completed = {});
    /// Shows what a folder of the target drive holds, in place of what is shown there or, with `append`, behind it.
    void Targets(const std::vector<CloudFile>& folders, bool append);
    void Progress(const CloudTransferProgress& progress);
    void WaitingForVerification();
    /// Shows how the transfer has ended, as its journal tells. What isn't confirmed has to be verified: the user sees
    /// where that begins.
    void Finish(bool isConfirmed, const CloudTransferJournal& journal);

    int CompletedItems() const;

    /// The user goes into a folder of the target drive.
    Event<const CloudFile&> TargetOpened;

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    struct SourceRow
    {
        int Index; // in the plan
        CloudFile File;
    };
    struct QueueRow
    {
        QString Path; // within what is copied
        CloudFile File;
        bool IsCompleted = false;
        QString Phase = "";
    };

    Element* MakeContent(const Controls& controls);
    Element* MakeSource(const Controls& controls);
    Element* MakeTarget(const Controls& controls);
    void MakeQueue();

    void OpenSource(int row);
    void OpenTarget(int row);
    void ShowFolder(int index);

    void ShowItem(int index, bool isCompleted, const QString& phase = "");
    void SetPhase(const QString& phase);
    void ShowState(const QString& text, const QColor& colour, double progress);
    void ShowSummary(int files, int allFiles, qint64 bytes, qint64 allBytes);

    std::vector<int> m_parents; // of the plan's items, in their order, as the rows of the queue
    ListItems<SourceRow> m_source;
    ListItems<CloudFile> m_targets;
    ListItems<QueueRow> m_queue;
    int m_folder = -1; // whose items the source shows
    int m_current = -1;
    int m_files = 0;
    qint64 m_bytes = 0;

    GridView<SourceRow>* const m_sourceTable;
    GridView<CloudFile>* const m_targetTable;
    GridView<QueueRow>* const m_queueTable;
    TextBlock* const m_place;
    TextBlock* const m_scope;
    TextBlock* const m_status;
    TextBlock* const m_summary;
    TextBlock* const m_sourceCount;
    TextBlock* const m_targetCount;
    Button* const m_up;
    ProgressBar* const m_progress;
};

}
