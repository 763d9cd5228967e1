#pragma once

#include "ui/Tasks.h"

#include <QStringList>

namespace Quillmere {

class Window;

/// Where users decide about their files, and name them.
namespace FileQuestions {

struct Choice
{
    QString Title;
    QString Message;
    /// The last one does no harm, and has the focus.
    QStringList Options;
    bool IsDangerous = false;
};

/// Answers the index of the chosen option, -1 when the window was closed.
Task<int> Choose(Window* owner, Choice choice);

struct Name
{
    QString Title;
    QString Hint;
    QString Text; // to begin with
    bool IsFolder = false;
    QString ConfirmText;
    /// Saves the name. It belongs to whoever asks, and runs on when the window is closed. As long as it fails, the user
    /// can try again.
    std::function<Task<>(QString name)> Save;
};

Task<> EnterName(Window* owner, Name name);

struct FileNotes
{
    QString Tags;
    QString Notes;
};

Task<> EditNotes(Window* owner, QString fileName, FileNotes notes, std::function<Task<>(FileNotes)> save);

}
}
