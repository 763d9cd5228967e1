#pragma once

#include "desktop/review/fixtures/CatalogueFixture.h"
#include "desktop/review/library/AccountReview.h"
#include "desktop/review/library/DownloadReview.h"

namespace Quillmere {

/// What the command line makes of the main window.
struct LibraryReviewMode
{
    bool IsUiTest = false;   // on fixtures
    bool IsReadOnly = false; // on the real service, of which it may only read the public catalogue

    static LibraryReviewMode Of(const QStringList& arguments);
    bool IsReview() const { return IsUiTest || IsReadOnly; }
};

/// What the reviewed main window works with in place of the user's own. It stands before the window and after it.
class LibraryFixtures
{
public:
    LibraryFixtures(const QStringList& arguments, const LibraryReviewMode& mode, const Clock& clock);

    LibraryWindow::Setup Adapt(LibraryWindow::Setup setup) const;

    const QStringList Arguments;
    const LibraryReviewMode Mode;

    const std::shared_ptr<CatalogueFixture> Catalogue;
    const std::unique_ptr<AccountReview> Accounts;

    // Those that the command line names; else null.

    const std::unique_ptr<DownloadReview> Downloads;

protected:
    /// Those that there are, in the order in which keys are offered to them.
    std::vector<AreaReview*> Areas() const;

private:
    template <class Review>
    std::unique_ptr<Review> Make(const char* name, const Clock& clock) const
    {
        return Mode.IsUiTest && Arguments.contains(name) ? std::make_unique<Review>(Arguments, clock) : nullptr;
    }
};

/// The main window under review. Function keys change the scenarios of its fixtures, and the file "quillmere-ui-…" in
/// the temporary folder tells what it shows.
class ReviewedLibrary : private LibraryFixtures, public LibraryWindow
{
public:
    ReviewedLibrary(const QStringList& arguments, const LibraryReviewMode& mode, const Setup& setup,
                    const Clock& clock);

    const LibraryFixtures& Fixtures() const { return *this; }

protected:
    /// Of the whole program: keys count also while a popup is open, and whatever is drawn may change the file.
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    bool TakeKey(const KeyPress& key);
    void PublishSoon();
    void Publish();

    const QString m_file;
    bool m_isPublishing = false;
};

}
