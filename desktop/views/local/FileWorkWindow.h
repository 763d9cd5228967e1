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
    /// To close it means to cancel.
    FileWorkWindow(Window& owner, std::function<void()> cancel);

    /// From 0 to 1.
    void Tell(double share);
    /// Nothing is left to do but to wait for the disk.
    void TellFlushing();
    void TellCancelled();

private:
    TextBlock* const m_text;
    ProgressBar* const m_bar;
    Button* const m_cancel;
};

}
