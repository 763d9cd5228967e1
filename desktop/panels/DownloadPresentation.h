#pragma once

#include <QString>

#include <optional>

namespace Quillmere {

enum class DownloadPhase { Empty, Preparing, Downloading, Paused, Failed, Canceled, Completed };

/// What decides what the user may do with a download, besides its phase.
struct DownloadCapabilities
{
    bool IsRunning = false;
    bool IsPausable = false;
    bool IsPausing = false;
    bool IsCanceling = false;
    bool HasRetry = false;
    bool HasSavedFile = false;
};

/// A download as the user sees it.
struct DownloadPresentation
{
    DownloadPhase Phase = DownloadPhase::Empty;
    QString Name = "";
    qint64 Bytes = 0;
    std::optional<qint64> Total = {};
    std::optional<qint64> BytesPerSecond = {};
    QString Detail = "";
    bool Cloud = false; // from one of the user's drives
    bool CanPause = false;
    bool CanCancel = false;
    bool CanRetry = false;
    bool CanOpen = false;
    bool ResumeAllowed = false; // by the drive

    bool operator==(const DownloadPresentation&) const = default;

    /// How much has come, from 0 to 100. Absent before the end when the size isn't known.
    std::optional<int> Percent() const;
    QString StateText() const;
    /// The state in one line, with the percentage in the given phases.
    QString StateWithPercent(std::initializer_list<DownloadPhase> phases) const;
    QString Summary() const { return StateWithPercent({DownloadPhase::Downloading}); }
    QString Amount() const;
    QString Speed() const;
    QString RetryText() const;

    DownloadPresentation WithCapabilities(const DownloadCapabilities& capabilities) const;
    /// Whether an update of the program has to wait for this download.
    bool BlocksUpdate(bool isRunning, bool hasRetry) const;

    static QString SavedLocation(const QString& path);
    /// The phase of a download that stopped early.
    static DownloadPhase InterruptedPhase(bool isCanceled, bool isPaused);
};

}
