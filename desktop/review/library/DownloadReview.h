#pragma once

#include "desktop/review/fixtures/DownloadFixture.h"
#include "desktop/review/library/AreaReview.h"

namespace Quillmere {

/// The main window's downloads on a fixture: a function key begins one in each scenario. They have a user of their own,
/// who is always signed in.
class DownloadReview : public AreaReview
{
public:
    DownloadReview(const QStringList& arguments, const Clock& clock);

    void Adapt(LibraryWindow::Setup& setup) override;
    void Follow(LibraryWindow& window) override;
    bool TakeKey(LibraryWindow& window, const KeyPress& key) override;

    const std::shared_ptr<DownloadFixture> Service;
    int ReauthorizationPrompts = 0;
    int OpenRequests = 0;

private:
    QString Folder() const;
    QString ScenarioOf(const KeyPress& key) const;
    void SignIn();

    const QString m_folder;
    Account m_user;
};

}
