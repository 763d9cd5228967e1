#pragma once

#include "ui/Window.h"

namespace Quillmere {

class Button;
class ProgressBar;
class TextBlock;

/// Tells how far long work on files is. It blocks no other window, and takes the keyboard from none.
class FileWorkWindow : public Window
{
public:
    /// `cancel` is called by the window's button, and when the window is closed.
    FileWorkWindow(Window& owner, std::function<void()> cancel);

    /// Tells how much is done, from 0 to 1.
    void Tell(double share);
    /// Says that nothing is left to do but to wait for the disk.
    void TellFlushing();
    void TellCancelled();

private:
    TextBlock* const m_text;
    ProgressBar* const m_bar;
    Button* const m_cancel;
};

}
