#pragma once

#include "desktop/review/fixtures/CatalogueFixture.h"
#include "desktop/review/library/AccountReview.h"
#include "desktop/review/library/CloudReview.h"
#include "desktop/review/library/DownloadReview.h"
#include "desktop/review/library/LibraryReviewMode.h"
#include "desktop/review/library/LocalFilesReview.h"
#include "desktop/review/library/ReadOnlyCatalogue.h"
#include "desktop/review/library/ShareReview.h"
#include "desktop/review/library/WorkspaceReview.h"

namespace Quillmere {

/// What the reviewed main window works with in place of the user's own. It is made before the window and outlives it.
class LibraryFixtures
{
public:
    /// `connect` makes new connections to the real service.
    LibraryFixtures(const QStringList& arguments, const LibraryReviewMode& mode, const Clock& clock,
                    const std::function<HttpClients()>& connect);

    LibraryWindow::Setup Adapt(LibraryWindow::Setup setup) const;

    const QStringList Arguments;
    const LibraryReviewMode Mode;
    bool IsWorkspaceReview() const { return Mode.IsUiTest && Arguments.contains("--ui-test-workspace"); }

    const std::shared_ptr<CatalogueFixture> Catalogue;
    const ReadOnlyCatalogue RealCatalogue;
    const std::unique_ptr<LocalFilesReview> LocalFiles;
    const std::unique_ptr<AccountReview> Accounts;

    // Areas that the command line names; else null.

    const std::unique_ptr<DownloadReview> Downloads;
    const std::unique_ptr<CloudReview> Drives;
    const std::unique_ptr<WorkspaceReview> Workspaces;
    const std::unique_ptr<ShareReview> QuarkShares;
    const std::unique_ptr<ShareReview> BaiduShares;

protected:
    /// The areas that there are, in the order in which keys are offered to them.
    std::vector<AreaReview*> Areas() const;

private:
    void AdaptToFixtures(LibraryWindow::Setup& setup) const;
    void AdaptToRealCatalogue(LibraryWindow::Setup& setup) const;

    template <class Review, class... Rest>
    std::unique_ptr<Review> Make(const char* name, const Clock& clock, Rest&... rest) const
    {
        return Mode.IsUiTest && Arguments.contains(name) ? std::make_unique<Review>(Arguments, clock, rest...)
                                                         : nullptr;
    }
};

/// The main window under review. Function keys change the scenarios of its fixtures, and the file "quillmere-ui-…" in
/// the temporary folder tells what it shows.
class ReviewedLibrary : private LibraryFixtures, public LibraryWindow
{
public:
    ReviewedLibrary(const QStringList& arguments, const LibraryReviewMode& mode, const Setup& setup, const Clock& clock,
                    const std::function<HttpClients()>& connect);

    const LibraryFixtures& Fixtures() const { return *this; }
    using LibraryWindow::Downloads;
    using LibraryWindow::LocalFiles;
    /// "65:False:False": which key the window got last, whether the search box had the focus, and whether an input
    /// method composed there.
    const QString& LastKey() const { return m_lastKey; }
    /// How often the drives' menu has opened.
    int CloudMenus() const { return m_cloudMenus; }

protected:
    /// Watches the whole program: keys count also while a popup is open, and whatever is drawn may change the file.
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    bool TakeKey(const KeyPress& key);
    void Remember(const KeyPress& key);
    /// Deletes what the window no longer needs, and then writes the file.
    void PublishClean();
    void FollowFrame();
    void PublishSoon();
    void Publish();

    const QString m_file;
    QString m_lastKey = "";
    bool m_isDrawn = false; // before that, nothing stands where drivers could click
    bool m_followsTray = false;
    int m_cloudMenus = 0;
    bool m_isPublishing = false;
};

}
