#include "desktop/views/cloud/CloudLibraryView.h"

#include "desktop/shell/Account.h"
#include "desktop/views/cloud/CloudFilesPanel.h"

namespace Quillmere {

CloudLibraryView::CloudLibraryView(const CloudContext& context) : FileWorkspace(context.View), m_cloud(context)
{
    m_browser.Panel()->ShowAsTiles(m_cloud.AsTiles);
    Listen();
    Render();
}

void CloudLibraryView::Listen()
{
    m_browser.SearchTextChanged += [this] { SetSearchText(m_browser.SearchText()); };
    m_browser.StateChanged += [this] { Render(); };
    m_actions.Uploads().Changed += [this] { Render(); };
    m_actions.SearchRequested += [this] { SearchBoxWanted(); };

    CloudFilesPanel* const view = m_browser.Panel();
    view->UploadWanted += [this] { Run(CloudCommand::Upload); };
    view->NewFolderWanted += [this] { Run(CloudCommand::NewFolder); };
    view->MenuWanted += [this](QPoint at) { OpenMenu(at); };
    view->OpenWanted += [this](int row) { m_actions.Open(m_browser.Files()[row]); };
    view->TilesWanted += [this](bool isTiles) {
        m_cloud.AsTiles = isTiles;
        m_browser.Panel()->ShowAsTiles(isTiles);
    };
}

Element* CloudLibraryView::Root()
{
    return m_browser.Panel();
}

void CloudLibraryView::Search()
{
    m_browser.Search(m_context.SearchText);
}

void CloudLibraryView::Activate()
{
    m_browser.SetActive(true);
    FileWorkspace::Activate();
}

void CloudLibraryView::Deactivate()
{
    FileWorkspace::Deactivate();
    m_browser.SetActive(false);
}

void CloudLibraryView::SetWidth(int width)
{
    m_browser.Panel()->Resize(width);
}

ListView& CloudLibraryView::List() const
{
    return m_browser.Panel()->Shown();
}

std::vector<CloudFile> CloudLibraryView::SelectedInBaidu() const
{
    return &m_browser.Drive() == &CloudDrive::Baidu ? m_browser.Files().SelectedItems() : std::vector<CloudFile>();
}

void CloudLibraryView::RenewDrive(const QString& drive)
{
    if (m_browser.Drive().Provider == drive)
        m_browser.Renew();
}

CloudChoice CloudLibraryView::Choice() const
{
    return {m_browser.Files().SelectedItems(), m_browser.Place()};
}

bool CloudLibraryView::ActByKey(const KeyPress& key)
{
    if (!key.IsEnter() || m_browser.Files().Selected().empty())
        return false;
    Run(CloudCommand::Open);
    return true;
}

Task<> CloudLibraryView::ShowFileMenu(std::optional<QPoint> at)
{
    const CloudChoice choice = Choice();
    const CloudMenuState state{.IsSignedIn = m_cloud.User.IsSignedIn(),
                               .IsReady = m_browser.IsReady(),
                               .IsUploading = m_actions.Uploads().IsRunning(),
                               .HasSharing = m_actions.HasSharing(),
                               .HasTransfer = m_actions.HasTransfer(),
                               .IsOffered = [this](CloudCommand command) { return m_actions.IsOffered(command); }};
    const int command = co_await For(this, ShowMenu(&m_context.Frame, MenuFor(choice, state), at));
    m_actions.Run(CloudCommand(command), choice);
}

void CloudLibraryView::Render()
{
    const bool isQuark = &m_browser.Drive() == &CloudDrive::Quark;
    const bool isReady = m_browser.IsReady();
    CloudFilesPanel* const view = m_browser.Panel();
    view->OfferUpload(m_actions.IsOffered(CloudCommand::Upload));
    view->EnableChanges(isReady && !(isQuark && m_actions.Uploads().IsRunning()), isReady);
}

}
