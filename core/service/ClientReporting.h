#pragma once

#include "core/service/ReportingRecords.h"
#include "core/service/RequestFrame.h"

#include <atomic>
#include <map>
#include <mutex>
#include <thread>

namespace Quillmere {

/// Tells the service that the program runs, and what went wrong in it. One failure at a time waits on disk, also for
/// the program's next run; a newer one replaces it. `Report` is the program's error sink. For any thread.
class ClientReporting
{
public:
    /// `requests` needs a client of its own, with limits of five seconds.
    ClientReporting(const RequestFrame& requests, const QString& folder, const QString& version,
                    const Clock& clock = SystemClock);
    ~ClientReporting();

    /// Both are off at first. Throws when the folder can't be used.
    void Configure(bool sendsHeartbeats, bool sendsErrors);
    /// Sends from now on, on threads of its own. When the system has none left, the next call goes on.
    void Start();
    /// Ends all sending without waiting for it.
    void Dispose();

    /// `session` is empty when nobody is signed in.
    void SetSession(const QString& session);

    /// What users can meet any day, a lost connection for example, is reported only when nothing handled it.
    void Report(std::exception_ptr error, const char* module, bool isUnhandled = false) noexcept;

    // What `Start` does again and again.
    void SendHeartbeat() const;
    void SendPendingError();

private:
    enum class Outcome { Sent, Refused, Failed };

    Outcome Send(const QString& path, const std::optional<QString>& session, const QByteArray& json) const;
    void Repeat(std::chrono::seconds pause, const std::function<void()>& action) const;
    void Keep(ClientError report);
    std::optional<PendingClientError> ReadPending() const;

    const RequestFrame m_requests;
    const QString m_folder;
    const QString m_pendingPath;
    const QString m_version;
    const Clock& m_clock;

    std::atomic<bool> m_sendsHeartbeats = false;
    std::atomic<bool> m_sendsErrors = false;

    mutable std::mutex m_mutex; // for the next three and the file of the waiting report
    QUuid m_clientId;
    QString m_session;
    std::map<QString, std::chrono::milliseconds> m_lastReports; // of each failure, by the clock's uptime

    std::stop_source m_stop;
    std::vector<std::jthread> m_threads;
};

}
