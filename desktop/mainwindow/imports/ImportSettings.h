#pragma once

#include "desktop/shell/ViewGuards.h"
#include "ui/Panels.h"
#include "ui/Tasks.h"

namespace Quillmere {

class Button;
class CheckBox;
class ComboBox;
class DriveImports;
class LinkRecognition;
struct MainWindowState;
class TextBlock;

/// Whether links on the clipboard are recognised.
class RecognitionSettings : public VStack
{
public:
    RecognitionSettings(MainWindowState& state, LinkRecognition& links);

private:
    void Save();
    void Render();

    MainWindowState& m_state;
    LinkRecognition& m_links;
    SelectionCommit m_commit;
    CheckBox* const m_isOn;
    TextBlock* const m_status;
};

/// Whether shares are saved into one of the drives, and where.
class ImportSettings : public VStack
{
public:
    ImportSettings(MainWindowState& state, DriveImports& imports);

private:
    void Render();
    /// Runs an action. When it fails, the user is told, and the settings show what is saved.
    Task<> Run(std::function<Task<>()> action);
    Task<> ChangeMode();
    Task<> ChooseLocalFolder();

    MainWindowState& m_state;
    DriveImports& m_imports;
    TextBlock* const m_isOn;
    Button* const m_toggle;
    TextBlock* const m_place;
    Element* const m_placeRow;
    ComboBox* const m_mode;
    TextBlock* const m_folder;
    Element* const m_folderRow;
    bool m_wantsFolder = false; // on this computer, also when the last one can't be used any more
};

}
