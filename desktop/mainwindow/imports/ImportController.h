#pragma once

#include "desktop/mainwindow/imports/DriveImports.h"
#include "desktop/mainwindow/imports/LinkRecognition.h"

namespace Quillmere {

class StackPanel;

/// The main window's area for share links: what the user copies is saved into their drives and comes to this computer.
/// Of several programs, only the first does that.
class ImportController : public QObject
{
public:
    explicit ImportController(MainWindowState& state, const ImportsSetup& setup = {});

    /// Recognises links and goes on with the imports of earlier runs. False when another program does that, or the user
    /// may not.
    bool Start();
    /// Shows the imports into "baidu" or "quark".
    void ShowTasks(const QString& drive);
    /// Takes in the share links of a text, as if the user had copied it.
    void Import(const QString& text) { m_links.Take(text); }

    const LinkRecognition& Links() const { return m_links; }
    ImportQueue& Queue(const QString& drive) { return Into(drive).Queue(); }

    /// New files are in that drive.
    Event<const QString&> Saved;

private:
    DriveImports& Into(const QString& drive);
    Task<> Load();
    void FillSettings(StackPanel& content);

    MainWindowState& m_state;
    ImportQueue m_quarkQueue;
    ImportQueue m_baiduQueue;
    LinkRecognition m_links;
    DriveImports m_quark;
    DriveImports m_baidu;
    bool m_hasStarted = false;
};

}
