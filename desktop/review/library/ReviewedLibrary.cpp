/*
 * Runs the main window on fixtures, or on the real public catalogue, and keeps a file up to date
 * that tells what the window shows. LibraryFixtures is built first and rewrites the window's
 * setup; each area of the review then adapts it further and follows the finished window. Key
 * presses, redraws and changes in the areas all lead to PublishSoon, which gathers them into one
 * Publish per turn of the event loop. Nothing is written before the first frame.
 */
#include "desktop/review/library/ReviewedLibrary.h"

#include "base/Errors.h"
#include "core/LibraryClient.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/library/LibraryState.h"
#include "desktop/views/cloud/CloudLibraryView.h"
#include "ui/TextInput.h"

#include <QApplication>
#include <QDir>
#include <QKeyEvent>
#include <QTimer>
#include <QWindow>

#include <cstdio>

namespace Quillmere {

namespace {

/// Keeps downloads within the folder that the environment names, if any: "Downloads" there takes the place of the
/// user's own.
void UseReviewFolders(AppSettings& settings)
{
    // Without the variable, or with an empty one, the settings stay as they are.
    const QString root = qEnvironmentVariable("TARVANE_UI_REVIEW_ROOT");
    if (root.isEmpty())
        return;
    const QDir downloads(QDir(root).absoluteFilePath("Downloads"));
    settings.DownloadDirectory = downloads.filePath("Tarvane");
    settings.QuarkClipboardLocal = downloads.filePath("夸克");
    settings.BaiduClipboardLocal = downloads.filePath("百度");
}

}

// Arguments and Mode must stay the first members: IsWorkspaceReview() and Make() read them while
// the later ones are being initialized.
LibraryFixtures::LibraryFixtures(const QStringList& arguments, const LibraryReviewMode& mode, const Clock& clock,
                                 const std::function<HttpClients()>& connect)
    : Arguments(arguments),
      Mode(mode),
      Catalogue(std::make_shared<CatalogueFixture>(
          IsWorkspaceReview(), mode.IsAdditions && !arguments.contains("--ui-test-catalog-additions-empty"), clock)),
      RealCatalogue(connect),
      LocalFiles(std::make_unique<LocalFilesReview>(arguments, mode.IsUiTest)),
      Accounts(std::make_unique<AccountReview>(arguments, mode.IsUiTest, clock)),
      Downloads(Make<DownloadReview>("--ui-test-download", clock)),
      Drives(Make<CloudReview>("--ui-test-cloud", clock)),
      Workspaces(Make<WorkspaceReview>(IsWorkspaceReview() ? "--ui-test-workspace" : "--ui-test-phase3c", clock)),
      QuarkShares(Make<ShareReview>("--ui-test-quark-shares", clock, ImportDrive::Quark)),
      BaiduShares(Make<ShareReview>("--ui-test-baidu-shares", clock, ImportDrive::Baidu))
{
}

std::vector<AreaReview*> LibraryFixtures::Areas() const
{
    // Local files and accounts are there in each run, the others only if the command line names
    // them. Nulls are dropped, so callers can use every pointer unchecked.
    std::vector<AreaReview*> areas{QuarkShares.get(), BaiduShares.get(), Workspaces.get(), LocalFiles.get(),
                                   Accounts.get(),    Downloads.get(),   Drives.get()};
    std::erase(areas, nullptr);
    return areas;
}

// The order matters, since later steps overwrite earlier ones. The start and the sign-in offer are
// set after the mode has adapted the setup, and the areas come last, so that ShareReview, for one,
// can allow imports again that AdaptToFixtures has switched off.
LibraryWindow::Setup LibraryFixtures::Adapt(LibraryWindow::Setup setup) const
{
    setup.DataFolder = ReviewFiles::MakeFolder("tarvane-settings");
    setup.SessionChanged = [](const QString&) {};
    setup.AdjustSettings = UseReviewFolders;
    Mode.Adapt(setup);
    setup.Start = {};
    setup.SignIn.OffersBaidu = false;
    Mode.IsReadOnly ? AdaptToRealCatalogue(setup) : AdaptToFixtures(setup);
    for (AreaReview* area : Areas())
        area->Adapt(setup);
    return setup;
}

void LibraryFixtures::AdaptToFixtures(LibraryWindow::Setup& setup) const
{
    // The lambda keeps a bare pointer to these fixtures, which therefore must outlive the window.
    setup.CreateClient = [this] { return Catalogue->Connect(); };
    setup.ConnectedText = "● 本地 UI 验收 · 未连接服务器";
    setup.Remark = "离线预览";
    setup.Patience = Patience(SystemClock, {}); // what fails is to be seen
    setup.May = {.Buy = false,
                 .KeepFavorites = Workspaces != nullptr,
                 .Share = false,
                 .Transfer = IsWorkspaceReview(),
                 .Import = false,
                 .RecognizeLinks = false};
}

/// What else the library tells everybody comes from the real service, too.
void LibraryFixtures::AdaptToRealCatalogue(LibraryWindow::Setup& setup) const
{
    // Must come before the next line: the account client is made by the factory that the setup
    // brought along, and only later clients come from the read-only catalogue.
    setup.AccountClient = setup.CreateClient();
    setup.CreateClient = [this] { return RealCatalogue.Connect(); };
    setup.ConnectedText = "HTTPS · 生产目录只读检查（未登录）";
    setup.May = {
        .SignIn = false,
        .Buy = false,
        .KeepFavorites = false,
        .Share = false,
        .Transfer = false,
        .Import = false,
        .RecognizeLinks = Mode.RecognizesLinks,
        .ClosedPlaces = {"我的收藏", "本地文件", "我的网盘", "最近打开", "已下载文件", "下载任务", "资料上新"}};
}

// LibraryFixtures has to remain the first base class, because Adapt() uses the finished fixtures
// to make the setup for LibraryWindow.
ReviewedLibrary::ReviewedLibrary(const QStringList& arguments, const LibraryReviewMode& mode, const Setup& setup,
                                 const Clock& clock, const std::function<HttpClients()>& connect)
    : LibraryFixtures(arguments, mode, clock, connect), LibraryWindow(Adapt(setup)), m_file(ReviewFiles::PathFor("ui"))
{
    qApp->installEventFilter(this);
    LibraryWindow::Drives().MenuOpening += [this] { m_cloudMenus++; };
    for (AreaReview* area : Areas()) {
        area->Follow(*this);
        area->Changed.Add(this, [this] { PublishSoon(); });
    }
    Mode.OpenPlaces(*this);
    FrameRendered += [this] { FollowFrame(); };
}

/// With the first frame, the first workspace opens and the tray icon comes. The icon's notices are followed separately,
/// because the desktop draws them.
void ReviewedLibrary::FollowFrame()
{
    // Has to be set before the call below, which does nothing until the window is drawn.
    m_isDrawn = true;
    PublishSoon();
    // The flag is only touched once there is a tray icon. Frames without one leave it false, so a
    // later frame tries again, and after that the handler isn't added a second time.
    if (Tray() && !std::exchange(m_followsTray, true))
        Tray()->NotificationChanged += [this] { PublishSoon(); };
}

bool ReviewedLibrary::eventFilter(QObject* object, QEvent* event)
{
    // Releases count too, as a key may take effect only then. An UpdateRequest announces that a
    // window is about to be redrawn.
    const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
    if (isKey || event->type() == QEvent::UpdateRequest)
        PublishSoon();
    // Qt delivers a key press to the QWindow first and then to the widget with the focus. Looking
    // at windows alone handles each press once, and makes the cast to QWindow below valid.
    if (event->type() == QEvent::KeyPress && object->isWindowType()) {
        const auto& pressed = *static_cast<QKeyEvent*>(event);
        const KeyPress key{pressed.key(), pressed.modifiers()};
        // A key taken here goes no further: the window neither gets it nor remembers it as its
        // last one.
        if (TakeKey(key))
            return true;
        if (object == windowHandle() || static_cast<QWindow*>(object)->type() == Qt::Popup)
            Remember(key);
    }
    return LibraryWindow::eventFilter(object, event);
}

bool ReviewedLibrary::TakeKey(const KeyPress& key)
{
    // Checked before the settings, so this key also works while they are open.
    if (Mode.IsUiTest && key.Is(Qt::ControlModifier | Qt::ShiftModifier, Qt::Key_F12)) {
        QTimer::singleShot(0, this, [this] { PublishClean(); }); // the key's own element may be among those that go
        return true;
    }
    if (Settings().IsOpen())
        return false;
    // Stops at the first area that takes the key; those after it never see it.
    return std::ranges::any_of(Areas(), [&](AreaReview* area) { return area->TakeKey(*this, key); });
}

/// Remembers which key the window got, except in the settings and for some that close a panel or load anew.
void ReviewedLibrary::Remember(const KeyPress& key)
{
    const bool isInFiles = &Places().Shown() == &LocalFiles();
    const bool closesPanel = key.Key == Qt::Key_Escape && Downloads().Entries().IsPanelOpen();
    if (Settings().IsOpen() || closesPanel || (key.Key == Qt::Key_F5 && !isInFiles))
        return;
    constexpr int firstFunctionKey = 16; // as test drivers know them
    // F1 becomes 16, F5 becomes 20 and F12 becomes 27, while other keys keep Qt's code. F5 with
    // the focus in the search box and no composition gives "20:True:False".
    const bool isFunctionKey = key.Key >= Qt::Key_F1 && key.Key <= Qt::Key_F12;
    const auto* search = static_cast<const TextInput*>(FindElement(*this, "search"));
    const auto word = [](bool is) { return is ? ":True" : ":False"; };
    m_lastKey = QString::number(isFunctionKey ? key.Key - Qt::Key_F1 + firstFunctionKey : key.Key) +
                word(search->HasFocus()) + word(search->IsComposing());
}

void ReviewedLibrary::PublishClean()
{
    // Carries out pending deleteLater() calls now, so that the elements concerned are no longer
    // there when the state is read.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    Publish();
}

/// Writes the file once, however much has changed in this turn of the event loop.
void ReviewedLibrary::PublishSoon()
{
    // The order of the conditions matters: before the first frame the flag isn't set, as no
    // Publish would come to clear it.
    if (m_isDrawn && !std::exchange(m_isPublishing, true))
        QTimer::singleShot(0, this, [this] { Publish(); });
}

void ReviewedLibrary::Publish()
{
    // Cleared first, so that a change during the layout or the writing asks for another round and
    // isn't lost.
    m_isPublishing = false;
    Content()->LayoutNow(); // a driver clicks where the file says
    // A failure is only reported on stderr. The window goes on, and the next change tries again.
    try {
        ReviewFiles::Publish(m_file, ReviewFiles::ToJson(LibraryState::Of(*this)));
    } catch (const Exception& error) {
        std::fprintf(stderr, "UI acceptance snapshot: %s\n", qPrintable(error.Message()));
    }
}

}
