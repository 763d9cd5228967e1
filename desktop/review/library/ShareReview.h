#pragma once

#include "desktop/mainwindow/imports/ImportDrive.h"
#include "desktop/review/GuidFolder.h"
#include "desktop/review/fixtures/ShareFixture.h"
#include "desktop/review/library/AreaReview.h"

namespace Quillmere {

class ImportTasksWindow;

/// The main window's imports into one drive on a fixture. A link is taken in at once, and the user sees what becomes of
/// it; "acceptance.json" in the review's own folder tells it test drivers. There may be a long history before it.
class ShareReview : public AreaReview
{
public:
    ShareReview(const QStringList& arguments, const Clock& clock, const ImportDrive& drive);

    void Adapt(LibraryWindow::Setup& setup) override;
    void Follow(LibraryWindow& window) override;

protected:
    /// Notices the window that shows the imports.
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    QString Journal() const { return m_folder.Path + "/journal"; }
    void AddHistory() const;
    ShareImport MakeHistoric(int number) const;
    void Configure(AppSettings& settings) const;

    void Import();
    /// Takes keys of the main window, also while the settings are open.
    bool Take(const KeyPress& key);
    void TellProgress(const QString& import) const;
    void FollowTasks(ImportTasksWindow& window);
    void TellHistory(const ImportTasksWindow& window) const;

    const ImportDrive& m_drive;
    const Clock& m_clock;
    const GuidFolder m_folder{"tarvane-share-ui"};
    const std::shared_ptr<ShareFixture> m_service;
    const bool m_hasHistory;
    LibraryWindow* m_window = nullptr;
    ImportQueue* m_queue = nullptr;
    QPointer<ImportTasksWindow> m_tasks;
};

}
