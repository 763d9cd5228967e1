#pragma once

#include "desktop/review/fixtures/CloudDrivesFixture.h"
#include "desktop/review/library/AreaReview.h"

namespace Quillmere {

/// The main window's cloud drives on a fixture. They have a user of their own, who is signed in as soon as the window
/// asks for it.
class CloudReview : public AreaReview
{
public:
    CloudReview(const QStringList& arguments, const Clock& clock);

    void Adapt(LibraryWindow::Setup& setup) override;
    void Follow(LibraryWindow& window) override;

    const std::shared_ptr<CloudDrivesFixture> Service;
    const char* DownloadState = "idle";

private:
    void SignIn();
    Task<> Download(CloudFile file);

    const std::shared_ptr<LibraryClient> m_client;
    const QString m_folder;      // for downloads
    const QString m_preferences; // another run's, with which this one begins and to which it adds; or empty
    Account m_user;
    DownloadTask* m_task = nullptr; // the window's
};

}
