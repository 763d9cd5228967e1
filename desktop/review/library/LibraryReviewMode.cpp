#include "desktop/review/library/LibraryReviewMode.h"

#include "desktop/shell/ProgramServices.h"

namespace Quillmere {

LibraryReviewMode LibraryReviewMode::Of(const QStringList& arguments)
{
    const bool isPreview = Quillmere::IsPreview();
    const auto has = [&](const char* name) { return arguments.contains(name); };
    const bool isSmokeTest = has("--smoke-test"), isAdditions = has("--ui-test-catalog-additions");
    const bool isUiTest = has("--ui-test") || has("--tray-test") || isAdditions;
    const bool isReadOnly = has("--ui-readonly-review") && !isUiTest && !isSmokeTest;
    return {.IsUiTest = isUiTest && !isSmokeTest,
            .IsAdditions = isAdditions && !isSmokeTest,
            .IsReadOnly = isReadOnly,
            .IsPreview = isPreview,
            .HasTray = has("--tray-test") || isAdditions || (isPreview && has("--dev-tray")),
            .OpensUserShares = has("--ui-user-shares-review"),
            .OpensShareSettings =
                has("--ui-share-settings-preview") || (isReadOnly && has("--ui-share-recognition-review"))};
}

void LibraryReviewMode::Adapt(LibraryWindow::Setup& setup) const
{
    const bool isUsual = !IsReview() && !IsPreview;
    setup.HasTray = HasTray || (isUsual && setup.HasTray);
    setup.HidesInTray = !IsAdditions;
    setup.HasNews = isUsual && setup.HasNews;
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
    Spawn(&window, [mode = *this, &window]() -> Task<> {
        co_await Happened(&window, &window, window.FrameRendered); // with it, the first workspace has opened
        if (mode.OpensUserShares)
            window.Places().Open("用户分享");
        if (mode.OpensShareSettings)
            window.State().SettingsWanted(SettingsTab::ShareLinks);
    });
}

}
