#include "desktop/review/library/ReviewedLibrary.h"

#include "base/Errors.h"
#include "core/LibraryClient.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/library/LibraryState.h"

#include <QApplication>
#include <QKeyEvent>
#include <QTimer>

#include <cstdio>

namespace Quillmere {

LibraryReviewMode LibraryReviewMode::Of(const QStringList& arguments)
{
    const bool isSmokeTest = arguments.contains("--smoke-test");
    const bool isUiTest = arguments.contains("--ui-test") || arguments.contains("--tray-test") ||
                          arguments.contains("--ui-test-catalog-additions");
    return {.IsUiTest = isUiTest && !isSmokeTest,
            .IsReadOnly = arguments.contains("--ui-readonly-review") && !isUiTest && !isSmokeTest};
}

LibraryFixtures::LibraryFixtures(const QStringList& arguments, const LibraryReviewMode& mode, const Clock& clock)
    : Arguments(arguments),
      Mode(mode),
      Catalogue(std::make_shared<CatalogueFixture>(arguments.contains("--ui-test-workspace"), clock)),
      Accounts(std::make_unique<AccountReview>(arguments, mode.IsUiTest, clock)),
      Downloads(Make<DownloadReview>("--ui-test-download", clock))
{
}

std::vector<AreaReview*> LibraryFixtures::Areas() const
{
    std::vector<AreaReview*> areas{Accounts.get(), Downloads.get()};
    std::erase(areas, nullptr);
    return areas;
}

LibraryWindow::Setup LibraryFixtures::Adapt(LibraryWindow::Setup setup) const
{
    setup.DataFolder = ReviewFiles::MakeFolder("tarvane-settings");
    setup.CreateClient = [this] { return Catalogue->Connect(); };
    setup.SessionChanged = [](const QString&) {};
    setup.Start = {};
    setup.HasTray = Arguments.contains("--tray-test");
    setup.HasNews = false;
    setup.ConnectedText = "● 本地 UI 验收 · 未连接服务器";
    for (AreaReview* area : Areas())
        area->Adapt(setup);
    return setup;
}

ReviewedLibrary::ReviewedLibrary(const QStringList& arguments, const LibraryReviewMode& mode, const Setup& setup,
                                 const Clock& clock)
    : LibraryFixtures(arguments, mode, clock), LibraryWindow(Adapt(setup)), m_file(ReviewFiles::PathFor("ui"))
{
    qApp->installEventFilter(this);
    for (AreaReview* area : Areas()) {
        area->Follow(*this);
        area->Changed.Add(this, [this] { PublishSoon(); });
    }
}

bool ReviewedLibrary::eventFilter(QObject* object, QEvent* event)
{
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
    if (isKey || event->type() == QEvent::UpdateRequest)
        PublishSoon();
    if (event->type() == QEvent::KeyPress && object->isWindowType()) {
        const auto& key = *static_cast<QKeyEvent*>(event);
        if (TakeKey({key.key(), key.modifiers()}))
            return true;
    }
    return LibraryWindow::eventFilter(object, event);
}

bool ReviewedLibrary::TakeKey(const KeyPress& key)
{
    if (key.Is(Qt::ControlModifier | Qt::ShiftModifier, Qt::Key_F12))
        return true; // it is written at each key
    if (Settings().IsOpen())
        return false;
    return std::ranges::any_of(Areas(), [&](AreaReview* area) { return area->TakeKey(*this, key); });
}

/// Once, however much has changed in this turn of the event loop.
void ReviewedLibrary::PublishSoon()
{
    if (!std::exchange(m_isPublishing, true))
        QTimer::singleShot(0, this, [this] { Publish(); });
}

void ReviewedLibrary::Publish()
{
    m_isPublishing = false;
    try {
        ReviewFiles::Publish(m_file, ReviewFiles::ToJson(LibraryState::Of(*this)));
    } catch (const Exception& error) {
        std::fprintf(stderr, "UI acceptance snapshot: %s\n", qPrintable(error.Message()));
    }
}

}
