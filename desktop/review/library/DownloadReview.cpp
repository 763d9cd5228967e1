/*
 * Runs the main window's downloads against a DownloadFixture, one scenario for each function key.
 * Adapt puts the fixture's client, the review's own account and the folder into the window's
 * setup; Follow then ties the running window to the fixture. TakeKey turns a key into a scenario,
 * prepares the fixture for it and starts the download through the window's own controller.
 */
#include "desktop/review/library/DownloadReview.h"

#include "base/Files.h"
#include "core/LibraryClient.h"
#include "desktop/review/ReviewFiles.h"

namespace Quillmere {

DownloadReview::DownloadReview(const QStringList& arguments, const Clock& clock)
    : Service(std::make_shared<DownloadFixture>(arguments.contains("--ui-test-download-coupon-required"),
                                                arguments.contains("--ui-test-download-cancel-io"), clock)),
      m_folder(ReviewFiles::MakeFolder("tarvane-ui-v3") + (arguments.contains("--ui-test-download-custom-dir")
                                                               ? "/原创自定义下载目录"
                                                               : "/original-download-panel"))
{
    SignIn();
    // Both wishes count as one kind of prompt. They are forgotten at once, as the review answers
    // none of them with a sign-in.
    for (Event<>* wanted : {&m_user.SignInWanted, &m_user.BaiduWanted})
        *wanted += [this] {
            ReauthorizationPrompts++;
            m_user.ForgetWishes();
        };
}

void DownloadReview::SignIn()
{
    m_user.SignIn(DownloadFixture::Session, {.Id = "original-download-user", .Username = "原创下载验收"});
}

void DownloadReview::Adapt(LibraryWindow::Setup& setup)
{
    // The callbacks hold this review, so it must live as long as the window may call them. Open
    // merely counts, so nothing is opened on the desktop.
    setup.Downloads.emplace(OtherDownloads{.Access = {.Client = Service->Connect(), .User = m_user},
                                           .Folder = [this] { return Folder(); },
                                           .Open = [this] { OpenRequests++; }});
}

/// The download folder. In the scenario "path" a file stands in its way.
QString DownloadReview::Folder() const
{
    if (Service->Scenario() != "path")
        return m_folder;
    const QString obstacle = m_folder + "/original-path-obstacle";
    MakeFolder(m_folder);
    // The path returned is that of a file, so no folder can be made there and the download meets
    // an error of the file system.
    ReplaceFile(obstacle, "Original isolated path fixture");
    return obstacle;
}

void DownloadReview::Follow(LibraryWindow& window)
{
    window.Downloads().Begun.Add(this, [this](const DownloadRecord& file) { Service->SetTarget(file.Target); });
    Service->Answered.Add(this, [this] { Changed(); }); // it may outlive this
}

// An empty result means that the key isn't one of the review's, as with Ctrl+F12.
QString DownloadReview::ScenarioOf(const KeyPress& key) const
{
    switch (key.Key) {
    case Qt::Key_F6: return Service->HasCoupons() ? "coupon-required" : "public";
    case Qt::Key_F7: return "cloud";
    case Qt::Key_F8: return "failure";
    case Qt::Key_F9: return "auth";
    case Qt::Key_F10: return "collision";
    case Qt::Key_F11: return "path";
    case Qt::Key_F12: return key.Modifiers & Qt::ControlModifier ? "" : "cloud-auth";
    default: return "";
    }
}

bool DownloadReview::TakeKey(LibraryWindow& window, const KeyPress& key)
{
    const QString scenario = ScenarioOf(key);
    DownloadController& downloads = window.Downloads();
    // A known key is taken even while a download runs, but starts nothing then. Other keys go back
    // with false.
    if (scenario.isEmpty() || downloads.Current().IsRunning())
        return !scenario.isEmpty();
    Spawn(this, [=, this, &downloads]() -> Task<> {
        co_await downloads.CancelWaiting();
        SignIn(); // the last scenario may have ended the session
        // Comes before the questions below, whose answers depend on the scenario.
        Service->Begin(scenario);
        if (Service->IsInDrive())
            downloads.DownloadFromDrive(Service->InDrive());
        else
            downloads.Download(Service->Document());
    });
    return true;
}

}
