/*
 * Chooses by the command line which window a review run opens. A switch from the `Windows` table
 * goes before whatever `LibraryReviewMode` reads from the same arguments; then comes
 * `ReviewedLibrary`, and last a usual `LibraryWindow` with a changed setup. Leftovers are removed
 * before a window is made, since the window may write files under the same names.
 */
#include "desktop/review/ReviewWindows.h"

#include "desktop/review/ReviewFiles.h"
#include "desktop/review/library/ReviewedLibrary.h"
#include "desktop/review/windows/StandaloneWindows.h"

namespace Quillmere {

namespace {

/// A window that stands alone, in place of the main one.
struct Choice
{
    const char* Switch;
    std::unique_ptr<Window> (*Create)(const QStringList& arguments, const Clock& clock);
};

constexpr Choice Windows[] = {{"--ui-user-share-upload-review", MakeUserShareUploadReview},
                              {"--ui-icon-review", MakeIconReview},
                              {"--ui-combobox-review", MakeComboBoxReview},
                              {"--ui-account-qr-review", MakeAccountQrReview},
                              {"--ui-secondary-acceptance", MakeSecondaryUiReview},
                              {"--ui-email-acceptance", MakeEmailAccountReview}};

/// The first window whose switch is given. Null when none is.
const Choice* ChosenBy(const QStringList& arguments)
{
    // The table's order decides, not that of the arguments: "--ui-icon-review
    // --ui-user-share-upload-review" opens the upload review. Arguments must match whole.
    const auto* choice =
        std::ranges::find_if(Windows, [&](const Choice& one) { return arguments.contains(one.Switch); });
    return choice == std::end(Windows) ? nullptr : choice;
}

std::unique_ptr<Window> CreateUsualWindow(const LibraryReviewMode& mode, LibraryWindow::Setup setup)
{
    // Changes this function's own copy of the setup, and must come before the window is built from
    // it. `OpenPlaces` needs the finished window.
    mode.Adapt(setup);
    auto window = std::make_unique<LibraryWindow>(setup);
    mode.OpenPlaces(*window);
    return window;
}

}

std::unique_ptr<Window> CreateReviewWindow(const QStringList& arguments, const LibraryWindow::Setup& setup,
                                           const Clock& clock, const std::function<HttpClients()>& connect)
{
    const Choice* const chosen = ChosenBy(arguments);
    const LibraryReviewMode mode = LibraryReviewMode::Of(arguments);
    if (chosen || mode.IsReview() || mode.ReviewsSubmissions)
        ReviewFiles::RemoveLeftovers();
    if (chosen)
        return chosen->Create(arguments, clock);
    if (mode.IsReview())
        return std::make_unique<ReviewedLibrary>(arguments, mode, setup, clock, connect);
    return mode.ChangesAnything() ? CreateUsualWindow(mode, setup) : nullptr;
}

bool IsReviewWithoutHome(const QStringList& arguments)
{
    // `ReviewsSubmissions` and `ChangesAnything` don't count here: a run with nothing but those
    // gets false.
    return ChosenBy(arguments) || LibraryReviewMode::Of(arguments).IsReview();
}

}
