#pragma once

#include "desktop/views/FileWorkspace.h"
#include "desktop/views/local/FileActions.h"
#include "desktop/views/local/LocalBrowser.h"

namespace Quillmere {

struct LocalFilesSetup
{
    /// Where the record about the files lies. Empty: in the program's data folder.
    QString Folder = "";
    /// How long each listing waits first, as if the disks were that slow.
    std::chrono::milliseconds Delay{0};
    /// What the user reads beside the title.
    QString Status = "本地文件 · 离线可用";
};

/// The user's own files: those in the folders that they have added, those opened last, and those downloaded.
class LocalLibraryView : public FileWorkspace
{
public:
    explicit LocalLibraryView(const ViewContext& context, const LocalFilesSetup& setup = {});

    Element* Root() override;
    QString Title() const override;
    QString Entry() const override { return Title(); }
    void Open(const QString& entry, bool isReturning) override;
    QString SearchHint() const override;
    std::optional<QString> Status() const override { return m_status; }
    void Search() override;
    void Refresh() override { m_browser.Refresh(); }
    void SetWidth(int width) override;

    /// Notes that a file has been downloaded, from the library or from one of the user's drives.
    void TrackDownload(const QString& path, const QUuid& documentId, const QUuid& versionId, const QString& sha256);
    /// Notes that the user has opened a file elsewhere in the program.
    void TrackOpened(const QString& path);
    /// What the settings offer about the added folders.
    Element* MakeSettings() { return new FolderSettings(m_library, m_actions.ForFolders()); }

    /// What users do with their files. The rest of the program takes the events; what nobody takes isn't offered.
    FileActions& Actions() { return m_actions; }

    const LocalBrowser& Browser() const { return m_browser; }
    LocalLibrary& Library() { return m_library; }

protected:
    ListView& List() const override;
    void GoBack() override { m_browser.Back(); }
    void GoUp() override { m_browser.Up(); }
    bool ActByKey(const KeyPress& key) override;
    Task<> ShowFileMenu(std::optional<QPoint> at) override;

private:
    /// Waits for a change of the record, and shows it.
    Task<> Track(Task<> change);

    /// The selection; new files go to the folder.
    FileChoice Choice(const QString& folder);

    const QString m_status;
    LocalLibrary m_library;
    LocalBrowser m_browser;
    FileActions m_actions{m_context, m_library, m_browser};
};

}
