#pragma once

#include "desktop/mainwindow/catalogue/IndustryChoice.h"
#include "ui/Panels.h"
#include "ui/Tasks.h"

namespace Quillmere {

class Button;
struct MainWindowState;
class TextBlock;

/// What the library is narrowed down to when the program starts.
class DefaultIndustrySetting : public VStack
{
public:
    /// Without any `entries`, the service is asked for them.
    DefaultIndustrySetting(MainWindowState& state, const List<Category>& entries);

private:
    Task<> Load();
    void Offer(const List<Category>& entries);
    void Save();
    void ShowSaved();

    MainWindowState& m_state;
    IndustryChoice m_choice;
    TextBlock* const m_status;
    Button* const m_retry;
    Element* const m_lists;
};

}
