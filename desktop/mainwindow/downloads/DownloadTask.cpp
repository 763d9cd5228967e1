#include "desktop/mainwindow/downloads/DownloadTask.h"

namespace Quillmere {

using enum DownloadPhase;

namespace {

DownloadPresentation ViewOf(const DownloadRecord& file)
{
    return {.Name = file.Name,
            .Total = file.IsFolder ? std::nullopt : std::optional(file.Size),
            .Cloud = file.IsInDrive(),
            .ResumeAllowed = file.GoesOn()};
}

}

DownloadPresentation DownloadTask::View() const
{
    DownloadPresentation view = m_view;
    if (!m_trouble.isEmpty())
        view.Detail = m_trouble;
    return view.WithCapabilities({.IsRunning = m_isRunning,
                                  .IsPausable = m_isRunning,
                                  .IsPausing = m_request == Request::Pause,
                                  .IsCanceling = m_request == Request::Cancel,
                                  .HasRetry = m_canRetry,
                                  .HasSavedFile = m_view.Phase == Completed});
}

void DownloadTask::Restore(const DownloadRecord& file, bool isComplete, qint64 bytes)
{
    m_file = file;
    m_view = ViewOf(file);
    m_view.Bytes = bytes;
    m_canRetry = !isComplete;
    if (m_canRetry)
        End(Paused, {});
    else
        Complete(); // the program ended before it could say so
}

void DownloadTask::Begin(const DownloadRecord& file)
{
    m_file = file;
    m_view = ViewOf(file);
    m_trouble.clear();
    m_view.Phase = Preparing;
    m_view.Detail = file.IsFolder ? "正在读取文件夹及子目录…" : "";
    m_isRunning = true;
    m_canRetry = false;
    m_request = Request::None;
    m_stop = {};
    Changed();
}

void DownloadTask::Report(const ProgressReport& progress)
{
    if (!m_isRunning || m_request != Request::None)
        return;
    m_view.Phase = Downloading;
    m_view.Bytes = progress.Bytes;
    m_view.Total = progress.Total ? progress.Total : m_view.Total;
    m_view.Detail = progress.Detail;
    m_view.BytesPerSecond = progress.BytesPerSecond > 0 ? std::optional(progress.BytesPerSecond) : std::nullopt;
    Changed();
}

void DownloadTask::Complete(const QString& detail)
{
    m_view.Bytes = m_view.Total.value_or(0);
    End(Completed, detail.isEmpty() ? DownloadPresentation::SavedLocation(m_file->Target) : detail);
}

void DownloadTask::Fail(const QString& reason, bool canRetry)
{
    m_canRetry = canRetry;
    End(Failed, reason);
}

void DownloadTask::Interrupt(const QString& detail)
{
    const DownloadPhase phase =
        DownloadPresentation::InterruptedPhase(m_request == Request::Cancel, m_request == Request::Pause);
    m_canRetry = phase != Canceled;
    if (phase == Canceled)
        m_view.Bytes = 0;
    End(phase, detail);
}

void DownloadTask::ForgetFailure()
{
    if (!m_isRunning && m_view.Phase == Failed)
        End(m_canRetry ? Paused : Empty, {});
}

void DownloadTask::End(DownloadPhase phase, const QString& detail)
{
    m_view.Phase = phase;
    m_view.BytesPerSecond = {};
    m_view.Detail = detail;
    m_isRunning = false;
    m_request = Request::None;
    Changed();
}

void DownloadTask::Cancel()
{
    m_isRunning = m_isRunning || IsWaiting();
    Ask(Request::Cancel);
}

void DownloadTask::Ask(Request request)
{
    if (!m_isRunning || request <= m_request) // whoever leaves also cancels what is still pausing
        return;
    m_request = request;
    m_stop.request_stop();
    Changed();
}

void DownloadTask::Complain(const QString& trouble)
{
    m_trouble = trouble;
    Changed();
}

}
