#pragma once

#include "core/pipelines/submissions/SubmissionQueueItem.h"
#include "ui/GridView.h"
#include "ui/Panels.h"

namespace Quillmere {

class Button;
struct MainWindowState;
class SubmissionUploads;

/// The user's queue, how far each file is, and what can be done with them.
class SubmissionQueueView : public Rows
{
public:
    SubmissionQueueView(MainWindowState& state, SubmissionUploads& uploads);

    Event<> AddingWanted;
    /// The user wants to see a document in the library. Carries its id.
    Event<const QString&> DocumentWanted;
    Event<const SubmissionQueueItem&> PrecheckWanted;

private:
    Element* MakeList();
    Element* MakePlaceholder();
    Element* MakeFooter();
    ListCell MakeActions(Bound<SubmissionQueueItem> item);

    void Render();
    void ShowRequirements() { m_requirements->Show(!m_requirements->IsShown()); }

    MainWindowState& m_state;
    SubmissionUploads& m_uploads;
    ListItems<SubmissionQueueItem> m_items;
    GridView<SubmissionQueueItem>* const m_list;
    Element* const m_placeholder;
    TextBlock* const m_requirements;
    TextBlock* const m_summary;
    Button* const m_clear;
    Button* const m_pause;
    Button* const m_submit;
};

}
