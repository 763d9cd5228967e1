/*
 * Sends heartbeats and failure reports from two background threads. A failure passes from `Report`
 * through `Keep` into a file, from which `SendPendingError` takes it later, so whoever reports
 * never waits for the network. The mutex guards that file, the client's id, the session and the
 * list of recent failures, and is released during requests. `Configure` must have turned a kind of
 * report on before any of it is sent.
 */
#include "core/service/ClientReporting.h"

#include "base/Files.h"
#include "base/Text.h"
#include "core/service/FailureDescription.h"
#include "platform/FileLock.h"

#include <QFile>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr int MostAttempts = 6;
constexpr auto LongestWait = 24h * 7;
constexpr auto RepetitionWindow = 5min;

/// The installation's id; made when there is none.
QUuid LoadClientId(const QString& path)
{
    FileLock file = FileLock::Await(path, 1s); // programs that start together want it at the same moment
    QByteArray text(128, '\0');
    // Compared before `text` is cut to what was read. A file of more than 128 bytes counts as
    // damaged and gets a new id, even if it begins with a valid one.
    const bool isPlausible = file.Size() <= text.size();
    text.truncate(qsizetype(file.Read(text)));
    const std::optional<QUuid> stored = ParseGuid(QString::fromUtf8(text));
    if (isPlausible && stored && !stored->isNull())
        return *stored;

    const QUuid id = QUuid::createUuid();
    file.Truncate(0);
    file.Write(GuidText(id).toLatin1());
    file.Flush();
    return id;
}

}

ClientReporting::ClientReporting(const RequestFrame& requests, const QString& folder, const QString& version,
                                 const Clock& clock)
    : m_requests(requests),
      m_folder(folder),
      m_pendingPath(folder + "/pending-error.json"),
      m_version(Truncated(version, 100)),
      m_clock(clock)
{
}

ClientReporting::~ClientReporting()
{
    // Only asks the threads to stop. They are joined when `m_threads` is destroyed, which happens
    // first, as it is the last member; the others are still alive until then.
    Dispose();
}

void ClientReporting::Configure(bool sendsHeartbeats, bool sendsErrors)
{
    const std::scoped_lock lock(m_mutex);
    // The id is loaded when a kind of report is first turned on, so no file is made while both are
    // off. If this throws, the switches keep their former values.
    if ((sendsHeartbeats || sendsErrors) && m_clientId.isNull()) {
        MakeFolderOf(m_pendingPath);
        m_clientId = LoadClientId(m_folder + "/client-id");
    }
    m_sendsHeartbeats = sendsHeartbeats;
    m_sendsErrors = sendsErrors;
    if (!sendsErrors) {
        QFile::remove(m_pendingPath);
        // Without this, a failure seen shortly before would still be held back after reports are
        // turned on again.
        m_lastReports.clear();
    }
}

void ClientReporting::Start()
{
    try {
        // The number of threads tells what already runs. If only the first could be started, the
        // next call starts just the second.
        if (m_threads.empty())
            m_threads.emplace_back([this] { Repeat(60s, [this] { SendHeartbeat(); }); });
        if (m_threads.size() == 1)
            m_threads.emplace_back([this] { Repeat(30s, [this] { SendPendingError(); }); });
    } catch (const std::system_error&) { // it can wait
    }
}

void ClientReporting::Dispose()
{
    m_stop.request_stop();
}

void ClientReporting::Repeat(std::chrono::seconds pause, const std::function<void()>& action) const
{
    try {
        while (!m_stop.stop_requested()) {
            action();
            m_clock.Wait(pause, m_stop.get_token());
        }
    } catch (const Exception&) { // the wait was cancelled
    }
}

void ClientReporting::SetSession(const QString& session)
{
    const std::scoped_lock lock(m_mutex);
    m_session = session;
    // Otherwise cookies from the former session could go out with the next user's requests.
    m_requests.ForgetCookies();
}

void ClientReporting::SendHeartbeat() const
{
    if (!m_sendsHeartbeats)
        return;
    // Copies what is needed and unlocks before sending, so a slow connection doesn't hold up
    // `Keep` or `SetSession`.
    std::unique_lock lock(m_mutex);
    const QByteArray json = WriteJson(ClientHeartbeat{m_clientId, m_version});
    const QString session = m_session;
    lock.unlock();

    Send("api/v1/reports/heartbeat", std::nullopt, json);
    // Checked again, since heartbeats may have been turned off during the first request.
    if (!session.isEmpty() && m_sendsHeartbeats)
        Send("api/v1/me/presence", session, json);
}

ClientReporting::Outcome ClientReporting::Send(const QString& path, const std::optional<QString>& session,
                                               const QByteArray& json) const
{
    try {
        m_requests.Send({.Method = "POST", .Path = path, .Session = session, .Json = json}, m_stop.get_token());
        return Outcome::Sent;
    } catch (const LibraryException& error) {
        const int status = error.ResponseStatus.value_or(400); // none: the client itself refused
        // `Failed` is worth another attempt, `Refused` is not: 503, 408 and 429 are tried again,
        // 404 is given up.
        return status >= 500 || status == 408 || status == 429 ? Outcome::Failed : Outcome::Refused;
    } catch (const Exception&) {
        return Outcome::Failed;
    }
}

void ClientReporting::Report(std::exception_ptr error, const char* module, bool isUnhandled) noexcept
{
    if (!m_sendsErrors)
        return;
    try {
        if (std::optional<ClientError> report = DescribeFailure(error, isUnhandled)) {
            report->Module = module;
            Keep(std::move(*report));
        }
    } catch (...) { // better lost than a second failure
    }
}

void ClientReporting::Keep(ClientError report)
{
    const QString failure = QStringList{report.Module, report.ExceptionType, report.Message, report.Stack}.join(':');
    const std::scoped_lock lock(m_mutex);
    const auto last = m_lastReports.find(failure);
    const std::chrono::milliseconds now = m_clock.Uptime();
    // The switch is read again under the lock, as `Configure` may have removed the file since
    // `Report` looked. A dropped repetition doesn't extend the window: of failures at 0, 4 and 6
    // minutes, the first and the last are kept.
    if (!m_sendsErrors || (last != m_lastReports.end() && now - last->second < RepetitionWindow))
        return;
    // Bounds the memory used; the price is that known failures may be reported again early.
    if (m_lastReports.size() >= 64)
        m_lastReports.clear();
    m_lastReports[failure] = now;

    report.ClientId = m_clientId;
    report.Version = m_version;
    report.EventId = QUuid::createUuid();
    report.OccurredAt = m_clock.Now();
    ReplaceFile(m_pendingPath, WriteJson(PendingClientError{.Report = std::move(report)}));
}

/// The report that waits on the disk. A file that holds none is removed.
std::optional<PendingClientError> ClientReporting::ReadPending() const
{
    // The caller must hold `m_mutex`, because the file may be removed below.
    if (!m_sendsErrors)
        return {};
    try {
        const QByteArray json = ReadFile(m_pendingPath, 16'384);
        std::optional<PendingClientError> pending = ReadJson<PendingClientError>(json);
        if (pending && !pending->Report)
            pending->Report = ReadJson<ClientError>(json); // a report that stands alone
        // The event's id must be present, since `SendPendingError` recognises the report by it. A
        // negative count would make the shift there undefined.
        if (pending && pending->Report && !pending->Report->EventId.isNull() && pending->Attempts >= 0)
            return pending;
    } catch (const Exception&) {
    }
    QFile::remove(m_pendingPath);
    return {};
}

void ClientReporting::SendPendingError()
{
    std::unique_lock lock(m_mutex);
    std::optional<PendingClientError> pending = ReadPending();
    lock.unlock();
    if (!pending || pending->NextAttemptAt > m_clock.Now())
        return;

    const bool isStale = pending->Attempts >= MostAttempts || pending->Report->OccurredAt + LongestWait < m_clock.Now();
    // A stale report counts as refused without being sent, so it is removed below.
    const Outcome outcome =
        isStale ? Outcome::Refused : Send("api/v1/reports/errors", std::nullopt, WriteJson(*pending->Report));
    // Stopping also breaks off the request, which then looks like a failure. The file stays
    // untouched, so the attempt isn't counted and the next run can send it.
    if (m_stop.stop_requested())
        return;

    lock.lock();
    // Read anew because `Keep` or `Configure` may have changed the file while the lock was
    // released.
    const std::optional<PendingClientError> current = ReadPending();
    if (!current || current->Report->EventId != pending->Report->EventId)
        return; // a newer one has taken its place
    // The count rises only after `Failed`, as `||` skips it otherwise. The sixth failure removes
    // the report.
    if (outcome != Outcome::Failed || ++pending->Attempts == MostAttempts) {
        QFile::remove(m_pendingPath);
        return;
    }
    // The count is 1 to 5 here, so the pauses are 60, 120, 240 and 480 seconds, then 900 instead
    // of 960.
    pending->NextAttemptAt = m_clock.Now() + std::min(30s * (1 << pending->Attempts), 900s);
    try {
        ReplaceFile(m_pendingPath, WriteJson(*pending));
    } catch (const Exception&) { // it stays as it was
    }
}

}
