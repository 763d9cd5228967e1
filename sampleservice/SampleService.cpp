/*
 * Plays a web service within the process. A client's `Send` waits for the set delay, takes a
 * planned fault if one fits, and passes the request through `AnswerTo` and `Handle` to the file
 * servers, the update folder or a route. The reply then hands out the body piece by piece and
 * meets a fault that lies further in. A client and its replies share a `Line`, which keeps the
 * service alive, limits their waits and carries the client's disposal.
 */
#include "sampleservice/SampleService.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/LinkedStop.h"
#include "base/Text.h"
#include "sampleservice/Accounts.h"
#include "sampleservice/FileServers.h"

#include <QDir>
#include <QUrl>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

using namespace Sample;

constexpr qint64 PacedBlock = 8192;

Answer PlannedReply(const Fault& fault)
{
    return fault.Json.isEmpty() ? ErrorAnswer({fault.Status, fault.Code, "示例服务按要求拒绝"})
                                : WithJson(fault.Json, fault.Status);
}

Routes AllRoutes()
{
    Routes all;
    for (const auto area :
         {InformationRoutes, CatalogueRoutes, AccountRoutes, DownloadRoutes, WalletRoutes, OrderRoutes, ShareRoutes,
          BaiduDriveRoutes, QuarkDriveRoutes, ShareCopyRoutes, ShareLinkRoutes, SubmissionRoutes})
        std::ranges::move(area(), std::back_inserter(all));
    return all;
}

/// What stands for the asterisks in a path that fits the pattern.
std::optional<QStringList> Match(const QString& pattern, const QList<QStringView>& path)
{
    const QList<QStringView> parts = QStringView(pattern).split('/');
    const auto fits = [](QStringView part, QStringView name) { return part == '*' || part == name; };
    // Paths of another length don't fit, so an asterisk stands for exactly one part between
    // slashes.
    if (!std::ranges::equal(parts, path, fits))
        return {};
    QStringList names;
    for (qsizetype i = 0; i < parts.size(); i++) {
        // Decoded only after the split, so that an encoded slash stays within its name: "a%2Fb" is
        // one part and gives "a/b".
        if (parts[i] == '*')
            names.push_back(QUrl::fromPercentEncoding(path[i].toLatin1()));
    }
    return names;
}

/// Sends what the release tool has put into the service's folder.
Answer AnswerWithUpdate(const QString& folder, const QString& path)
{
    // The path is cleaned before its beginning is compared: "/updates/../x" becomes "/x", which is
    // outside the update folder and gets a 404.
    const QString file = folder + QDir::cleanPath(path);
    if (folder.isEmpty() || !file.startsWith(folder + "/updates/") || !QFileInfo(file).isFile())
        throw Refusal{404, "NOT_FOUND", "没有这个文件"};
    return {.Body = ReadFile(file, 256 * 1024 * 1024)};
}

const Route& FindRoute(const Routes& routes, Call& call, const QString& path)
{
    const QString prefix = "/api/v1/";
    // A path shorter than the prefix is sliced at its own end, as slicing beyond it isn't allowed.
    // Whether the prefix is there is checked in the loop.
    const QList<QStringView> parts = QStringView(path).sliced(std::min(prefix.size(), path.size())).split('/');
    for (const Route& route : routes) {
        if (route.Method != call.Request.Method || !path.startsWith(prefix))
            continue;
        // The first fitting route wins, so a fixed name must come before an asterisk in the same
        // place. `value` gives an empty name where the pattern has fewer than two asterisks.
        if (const std::optional<QStringList> names = Match(route.Path, parts)) {
            call.Name = names->value(0);
            call.InnerName = names->value(1);
            return route;
        }
    }
    throw Refusal{404, "NOT_FOUND", "没有这个接口"};
}

}

/// What a client and its replies share.
struct SampleService::Line
{
    /// Waits, but for no longer than the client has patience.
    void Wait(std::chrono::milliseconds duration, const std::stop_token& stop, bool toTheEnd = false) const
    {
        // Either the caller's stop or the client's disposal ends the wait.
        const LinkedStop either(stop, Disposal.get_token());
        // With a patience of 20 seconds, a silence of an hour waits 20 seconds and then times out
        // below. With `toTheEnd` the clock gets no token, so a stop shows only after the wait, but
        // still takes precedence over the time-out.
        if (duration > 0ms) // even a wait of no time costs a thread its turn
            Service->m_clock.Wait(std::min(duration, Patience), toTheEnd ? std::stop_token() : either.Token());
        ThrowIfCancelled(either.Token());
        if (duration > Patience)
            throw Exception(ErrorKind::TimeOut, "The service did not answer in time");
    }

    void Meet(const Fault& fault, const std::stop_token& stop) const
    {
        if (fault.What == Fault::Kind::Disconnect)
            throw Exception(ErrorKind::Network, "The connection was closed");
        Wait(fault.Duration, stop);
    }

    const std::shared_ptr<SampleService> Service;
    const std::chrono::milliseconds Patience;
    // Shared by the client and its replies, so disposing of the client also stops reads under way.
    std::stop_source Disposal = {};
};

class SampleService::Reply : public HttpReply
{
public:
    Reply(std::shared_ptr<const Line> line, Answer answer, std::optional<Fault> fault = {})
        : m_line(std::move(line)),
          m_body(std::move(answer.Body)),
          m_pace(answer.Pace),
          m_failureWhenStopped(answer.FailureWhenStopped),
          m_fault(std::move(fault))
    {
        Status = answer.Status;
        Headers = std::move(answer.Headers);
        Headers.push_back({"Content-Length", QByteArray::number(m_body.Size)});
        Headers.push_back({"X-Request-ID", GuidText(QUuid::createUuid()).toLatin1()});
    }

    size_t Read(std::span<char> into, std::stop_token stop) override
    {
        // `Send` has already dealt with faults without a value in `After`, so there is one here. A
        // position beyond the body counts as its end.
        if (m_fault && m_position == std::min(*m_fault->After, m_body.Size)) {
            m_line->Meet(*m_fault, stop);
            // Cleared once a silence is over, so that reading goes on. Otherwise the size below
            // would be 0, which looks like the end of the body.
            m_fault.reset();
        }
        // Stops short of a coming fault: if it is due after 10000 bytes, a read for 16384 gets
        // 10000, and the next one meets it.
        const qint64 end = m_fault ? std::min(*m_fault->After, m_body.Size) : m_body.Size;
        qint64 size = std::min(qint64(into.size()), end - m_position);
        // Larger reads are cut, so the buffer can't raise the speed: a pace of 100 ms gives at
        // most 80 KiB a second.
        if (m_pace > 0ms)
            size = std::min(size, PacedBlock);
        try {
            m_line->Wait(size > 0 ? m_pace : 0ms, stop);
        } catch (const Exception&) {
            // Only failures of this wait are disguised; those of a planned fault, met above, pass
            // as they are.
            if (m_failureWhenStopped.isEmpty())
                throw;
            throw Exception(ErrorKind::Io, m_failureWhenStopped);
        }
        if (size > 0)
            m_body.Copy(m_position, into.first(size_t(size)));
        m_position += size;
        return size_t(size);
    }

private:
    const std::shared_ptr<const Line> m_line;
    const Content m_body;
    const std::chrono::milliseconds m_pace;
    const QString m_failureWhenStopped;
    std::optional<Fault> m_fault;
    qint64 m_position = 0;
};

class SampleService::Client : public HttpClient
{
public:
    explicit Client(std::shared_ptr<const Line> line) : m_line(std::move(line)) {}

    std::unique_ptr<HttpReply> Send(const HttpRequest& request, std::stop_token stop) override
    {
        SampleService& service = *m_line->Service;
        m_line->Wait(service.m_options.Delay, stop);
        std::optional<Fault> fault = service.TakeFault(QUrl(request.Url).path().toUtf8());
        // A planned reply never reaches the service, so its memory stays as it was.
        if (fault && fault->What == Fault::Kind::Reply)
            return std::make_unique<SampleService::Reply>(m_line, PlannedReply(*fault));
        const auto meet = [&](std::optional<qint64> moment) {
            // Taking the fault out before meeting it makes it happen once, even if it is a silence
            // after which the request goes on.
            if (fault && fault->After == moment)
                m_line->Meet(*std::exchange(fault, {}), stop);
        };
        meet({});
        Answer answer = service.AnswerTo(request, [&](std::chrono::milliseconds duration, bool toTheEnd) {
            m_line->Wait(duration, stop, toTheEnd);
        });
        // The service has finished and kept its changes by now, so the client sees a failure
        // although the work is done. What is left of the fault goes to the reply.
        meet(Fault::NoAnswer);
        return std::make_unique<Reply>(m_line, std::move(answer), std::move(fault));
    }

    // The line is const here, but a copy of the stop source shares its state, so the request
    // reaches each wait on this line.
    void Dispose() override { std::stop_source(m_line->Disposal).request_stop(); }

private:
    const std::shared_ptr<const Line> m_line;
};

// The catalogue is built from `m_options` on another thread while construction goes on, so the
// options must be declared, and thus initialised, before it. `Catalogue()` waits until it is
// ready.
SampleService::SampleService(const Deployment& deployment, SampleOptions options, const Clock& clock)
    : m_deployment(deployment),
      m_options(std::move(options)),
      m_clock(clock),
      m_catalogue(std::async([this, now = clock.Now()] { return Sample::Catalogue(m_options.Catalogue, now); })),
      m_contents(m_catalogue, m_options.Folder.isEmpty() ? QString() : m_options.Folder + "/blocks"),
      m_store(m_options.Folder),
      m_routes(AllRoutes())
{
    if (m_options.Session.isEmpty())
        return;
    StateStore::Visit visit(m_store);
    SignIn(visit.Memory, "user@example.test", m_options.Session.toLatin1(), clock.Now());
    visit.Keep();
}

SampleService::~SampleService() = default;

std::shared_ptr<HttpClient> SampleService::Connect(std::chrono::milliseconds patience)
{
    // The service must be owned by a `shared_ptr`, or `shared_from_this` throws. Each client gets
    // a line of its own, so disposing of one leaves the others working.
    return std::make_shared<Client>(std::make_shared<Line>(shared_from_this(), patience));
}

HttpClients SampleService::ConnectAll()
{
    return {Connect(), Connect(30s), Connect(180s), Connect(180s)};
}

void SampleService::FailNext(const Fault& fault)
{
    const std::scoped_lock guard(m_mutex);
    m_faults.push_back(fault);
}

std::optional<Fault> SampleService::TakeFault(const QByteArray& path)
{
    const std::scoped_lock guard(m_mutex);
    // Faults are tried in the order in which they were added, and the first that fits is removed.
    // The lock matters because clients may send from several threads.
    const auto found = std::ranges::find_if(m_faults, [&](const Fault& fault) { return path.contains(fault.Path); });
    if (found == m_faults.end())
        return {};
    Fault fault = std::move(*found);
    m_faults.erase(found);
    return fault;
}

Answer SampleService::AnswerTo(const HttpRequest& request, const Wait& wait)
{
    Call call(
        request,
        {Catalogue(), m_contents, m_deployment, m_options.Drives, m_options.Orders, m_store, m_options.HasUrgentNews},
        m_clock.Now());
    try {
        // An answer from the override returns before `KeepChanges`, so the override must call that
        // itself if its changes are to last.
        if (std::optional<Answer> answer = m_options.Override ? m_options.Override(call, wait) : std::nullopt)
            return *std::move(answer);
        Answer answer = Handle(call);
        // Reached only when the handler returns; a thrown refusal skips it and so discards the
        // changes.
        call.KeepChanges();
        return answer;
    } catch (const Refusal& refusal) {
        return ErrorAnswer(refusal);
    } catch (const Exception& error) {
        // Malformed JSON is the client's mistake and gets an answer. Other exceptions go on to the
        // client as a failed connection would.
        if (error.Kind() == ErrorKind::Json)
            return ErrorAnswer({400, "INVALID_ARGUMENT", "请求内容无效"});
        throw;
    }
}

Answer SampleService::Handle(Call& call) const
{
    // Asked first, because the check of the host below refuses each host but the service's own.
    if (std::optional<Answer> answer = AskFileServer(call))
        return *answer;
    const QUrl url(call.Request.Url);
    if (url.host() != QUrl(m_deployment.ServiceOrigin).host())
        throw Exception(ErrorKind::Network, "Unknown host: " + url.host());
    // Kept encoded, so that `Match` can split at the real slashes before it decodes the names.
    const QString path = url.path(QUrl::FullyEncoded);
    return path.startsWith("/updates/") ? AnswerWithUpdate(m_options.Folder, path)
                                        : FindRoute(m_routes, call, path).Handle(call);
}

}
