#pragma once

#include "core/pipelines/submissions/SubmissionQueueItem.h"
#include "ui/Window.h"

namespace Quillmere {

class Button;
struct MainWindowState;
class SubmissionHistoryView;
class SubmissionQueueView;
class SubmissionUploads;
class TabButton;
class TextBlock;

/// "我的投稿": what the user submits from this computer, and what has become of all that they have submitted. It is for
/// the user who is signed in; whoever opens the window closes it when that user has left.
class SubmissionsWindow : public Window
{
public:
    SubmissionsWindow(MainWindowState& state, SubmissionUploads& uploads);

    void ShowQueue() { Choose(true); }
    void Refresh();
    /// Tells what came of something that the user did, or of the run.
    void Tell(const QString& text) { Tell(Subject::Action, text); }

private:
    /// What the line above the lists is about.
    enum class Subject { Action, Service, Statuses, Saving };

    Element* MakeTabs();
    void Listen();
    /// An empty text takes back only what was told about the same subject.
    void Tell(Subject subject, const QString& text);
    void Choose(bool isQueue);
    void ChooseHistory();
    void ShowUploads();
    void ChooseFiles();
    Task<> AddFiles();
    Task<> ReadStatuses();
    Task<> ShowDetails(SubmissionRecord record);
    Task<> ViewDocument(QString id);

    MainWindowState& m_state;
    SubmissionUploads& m_uploads;
    Subject m_subject = Subject::Service;
    Button* const m_add;
    TabButton* const m_historyTab;
    TabButton* const m_queueTab;
    TextBlock* const m_status;
    SubmissionHistoryView* const m_history;
    SubmissionQueueView* const m_queue;
};

}
