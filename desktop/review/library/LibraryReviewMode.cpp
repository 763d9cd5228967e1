/*
 * Turns the command line into a set of flags, then applies them in two steps: Adapt changes the
 * window's setup before there is a window, and OpenPlaces opens places once a window has rendered.
 * A smoke test overrides the UI test, and both override the read-only run.
 */
#include "desktop/review/library/LibraryReviewMode.h"

#include "desktop/review/ReviewFiles.h"
#include "desktop/shell/ProgramServices.h"

#include <QCoreApplication>
#include <QDir>

namespace Quillmere {

namespace {

/// A folder beside the program, unless that is installed: the launcher refuses a version to which files were added.
QString SubmissionsFolder(const Launch& start)
{
    const QString area = "submission-ui-review";
    if (!start.Root.isEmpty())
        return ReviewFiles::MakeFolder(area);
    // Process 4321 gets ".../submission-ui-review/4321", so programs that run side by side do not
    // share a folder.
    const QString folder =
        QCoreApplication::applicationDirPath() + "/" + area + "/" + QString::number(QCoreApplication::applicationPid());
    QDir(folder).removeRecursively(); // an earlier process had the same number
    return folder;
}

}

LibraryReviewMode LibraryReviewMode::Of(const QStringList& arguments)
{
    // Qualified, because the member IsPreview would hide the function here.
    const bool isPreview = Quillmere::IsPreview();
    const auto has = [&](const char* name) { return arguments.contains(name); };
    const bool isSmokeTest = has("--smoke-test"), isAdditions = has("--ui-test-catalog-additions");
    const bool isUiTest = has("--ui-test") || has("--tray-test") || isAdditions;
    const bool isReadOnly = has("--ui-readonly-review") && !isUiTest && !isSmokeTest;
    const bool recognizesLinks = isReadOnly && has("--ui-share-recognition-review");
    // HasTray looks at the arguments alone: a smoke test with the additions' flag has IsAdditions
    // false but HasTray true.
    return {.IsUiTest = isUiTest && !isSmokeTest,
            .IsAdditions = isAdditions && !isSmokeTest,
            .IsReadOnly = isReadOnly,
            .IsPreview = isPreview,
            .HasTray = has("--tray-test") || isAdditions || (isPreview && has("--dev-tray")),
            .ReviewsSubmissions = has("--ui-submission-review"),
            .OpensUserShares = has("--ui-user-shares-review"),
            .OpensShareSettings = has("--ui-share-settings-preview") || recognizesLinks,
            .RecognizesLinks = recognizesLinks};
}

void LibraryReviewMode::Adapt(LibraryWindow::Setup& setup) const
{
    const bool isUsual = !IsReview() && !IsPreview;
    // The setup's own wish counts only in a usual run: a preview without "--dev-tray" ends without
    // a tray.
    setup.HasTray = HasTray || (isUsual && setup.HasTray);
    setup.HidesInTray = !IsAdditions;
    if (ReviewsSubmissions)
        setup.SubmissionsFolder = SubmissionsFolder(setup.Start);
    setup.HasNews = isUsual && setup.HasNews;
    // The most specific title wins, so a read-only preview is named after the read-only check.
    if (IsAdditions)
        setup.Title = "Tarvane · 资料上新（开发预览 · 示例数据）";
    else if (IsReadOnly)
        setup.Title = "Tarvane · HTTPS 只读检查";
    else if (IsPreview)
        setup.Title += "（开发预览）";
}

void LibraryReviewMode::OpenPlaces(LibraryWindow& window) const
{
    if (!OpensUserShares && !OpensShareSettings)
        return;
    // The mode is copied, because the task goes on after this method has returned.
    Spawn(&window, [mode = *this, &window]() -> Task<> {
        co_await Happened(&window, &window, window.FrameRendered); // with it, the first workspace has opened
        if (mode.OpensUserShares)
            window.Places().Open("用户分享");
        if (mode.OpensShareSettings)
            window.State().SettingsWanted(SettingsTab::ShareLinks);
    });
}

}
