#pragma once

#include "tests/ui/Hands.h"
#include "ui/Window.h"

#include <QJsonObject>

#include <functional>
#include <memory>

namespace Quillmere {

/// A test driver as the contract of reviews wants it: starts the program with switches, presses keys, clicks where its
/// files say, and reads those. It knows nothing of what is inside.
class ReviewDriver
{
public:
    explicit ReviewDriver(const QStringList& switches);

    /// Reads the file of the main window, or of another by its word in the file's name. Where a switch names the place,
    /// by its path.
    QJsonObject Read(const QString& window = "ui") const;
    /// The keys of an object in its file, in their order, each with its type: "width:number".
    QStringList Keys(const QString& path, const QString& window = "ui") const;
    /// Waits until the file says so.
    void Await(const std::function<bool(const QJsonObject& state)>& condition, const QString& window = "ui");

    void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = {});
    /// Clicks in the window that the user has before them.
    void ClickAt(double x, double y);
    /// Clicks on the button of this name in a list of them.
    void Click(const QJsonArray& buttons, const QString& name);

    Window& Shown() { return *m_window; }

private:
    std::unique_ptr<Window> m_window; // with folders that go with it
    const WorkersEnd m_end;
};

}
