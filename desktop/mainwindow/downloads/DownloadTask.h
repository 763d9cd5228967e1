#pragma once

#include "desktop/mainwindow/downloads/DownloadRecord.h"
#include "desktop/mainwindow/downloads/ProgressMeter.h"
#include "desktop/panels/DownloadPresentation.h"
#include "ui/Event.h"

#include <stop_token>

namespace Quillmere {

/// The main window's one download: how it is, and what may happen next. Whoever does the work begins it and tells how
/// it ended, and what is on the disk: the task doesn't look there.
class DownloadTask
{
public:
    DownloadPresentation View() const;
    /// The file that is downloaded, or was last.
    const std::optional<DownloadRecord>& File() const { return m_file; }

    bool IsRunning() const { return m_isRunning; }
    /// Whether it was paused or has failed, and can go on.
    bool IsWaiting() const { return !m_isRunning && m_canRetry; }
    /// Whether it runs, and the user hasn't stopped it.
    bool IsWanted() const { return m_isRunning && m_request == Request::None; }
    /// Whether it was cancelled, and what is left of it still has to be removed.
    bool IsCanceling() const { return m_isRunning && m_request == Request::Cancel; }

    /// Takes up what another run of the program has left.
    void Restore(const DownloadRecord& file, bool isComplete, qint64 bytes);

    void Begin(const DownloadRecord& file);
    /// Notes the place in which it goes on.
    void Place(const DownloadRecord& file) { m_file = file; }
    /// Fires when the user pauses or cancels what runs.
    std::stop_token Stop() const { return m_stop.get_token(); }
    void Report(const ProgressReport& progress);
    /// Notes how much is there when it has stopped.
    void Measure(qint64 bytes) { m_view.Bytes = bytes; }
    /// Ends the task well. Without a `detail`, it shows where the file is.
    void Complete(const QString& detail = {});
    void Fail(const QString& reason, bool canRetry);
    /// Ends the task after the user has stopped it.
    void Interrupt(const QString& detail = {});
    /// Hides a failure from the next user. What can go on is still there, paused.
    void ForgetFailure();

    void Pause() { Ask(Request::Pause); }
    /// Cancels the task. One that waits then runs until what is left of it is removed.
    void Cancel();
    /// Shows `trouble` in place of the detail until the task goes on. An empty one brings the detail back.
    void Complain(const QString& trouble);

    Event<> Changed;

private:
    enum class Request { None, Pause, Cancel }; // a later one outranks those before it

    void Ask(Request request);
    void End(DownloadPhase phase, const QString& detail);

    DownloadPresentation m_view;
    QString m_trouble;
    std::optional<DownloadRecord> m_file;
    bool m_isRunning = false;
    bool m_canRetry = false;
    Request m_request = Request::None;
    std::stop_source m_stop;
};

}
