#pragma once

#include "ui/Panels.h"
#include "ui/Tasks.h"

namespace Quillmere {

class Button;
struct MainWindowState;
class TextBlock;

/// Where new downloads are saved. Folders are tested on a worker, as they may lie on a slow drive.
class DownloadSettings : public VStack
{
public:
    explicit DownloadSettings(MainWindowState& state);

private:
    Element* Row(const QString& title, const QString& description, const QString& buttonText,
                 std::function<Task<>()> action);
    /// Runs an action. The buttons wait meanwhile.
    Task<> Run(std::function<Task<>()> action);
    void EnableButtons(bool on);

    Task<> PickAnother();
    Task<> Save(QString folder);
    Task<> OpenFolder();
    /// Asks `question` about the folder. Fails when its disk doesn't answer: else nobody could choose another one.
    Task<QString> Ask(QString folder, std::function<QString(const QString&)> question);

    MainWindowState& m_state;
    TextBlock* const m_folder;
    std::vector<Button*> m_buttons;
};

}
