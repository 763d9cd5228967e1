#pragma once

#include "desktop/mainwindow/submissions/SubmissionUploads.h"

namespace Quillmere {

struct DocumentSummary;
class NavigationItem;
class SubmissionsWindow;

/// Leads to "我的投稿" from wherever the user begins, and keeps what is uploaded there. The window doesn't block the
/// main one, which hands it more files.
class SubmissionController : public QObject
{
public:
    /// `folder` holds the users' queues. Empty: one in the program's data folder.
    explicit SubmissionController(MainWindowState& state, const QString& folder = {});

    NavigationItem* Entry() const { return m_entry; }

    /// Opens the window, or brings it to the front. During a run nothing is added, and the user is told why.
    void Open(const FilesToSubmit& files = {});
    /// Lets the user choose files for a document of which the library has none.
    void UploadFor(const DocumentSummary& document);

private:
    Task<> OpenOnce(FilesToSubmit files);
    Task<> Show(FilesToSubmit files);
    Task<> ChooseFor(DocumentSummary document);
    void ShowWindow();
    void TakeEnd(const QString& trouble);

    MainWindowState& m_state;
    SubmissionUploads m_uploads;
    NavigationItem* const m_entry;
    QPointer<SubmissionsWindow> m_window;
    std::weak_ptr<bool> m_opening; // as long as the window is being opened
};

}
