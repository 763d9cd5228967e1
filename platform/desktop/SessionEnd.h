#pragma once

#include <QObject>

#include <chrono>

namespace Quillmere {

/// Notices that the desktop session ends, and asks the application to quit then. One for a program, made after the
/// application, on the UI thread.
class SessionEnd : public QObject
{
    Q_OBJECT

public:
    /// Listens for the system's shutdown only after `pause`: connecting takes a few milliseconds, which would delay the
    /// first window.
    explicit SessionEnd(std::chrono::milliseconds pause = std::chrono::seconds(1));
    ~SessionEnd() override;

    /// Whether the session is ending. From then on nothing may keep a window from closing.
    bool IsEnding() const { return m_isEnding; }

signals:
    /// The session begins to end. Comes before any window is asked to close.
    void Began();

private slots:
    void TakeShutdown(bool begins);

private:
    bool eventFilter(QObject* watched, QEvent* event) override;

    bool m_isEnding = false;
};

}
