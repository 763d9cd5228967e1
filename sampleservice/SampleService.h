#pragma once

#include "base/Clock.h"
#include "base/Deployment.h"
#include "core/service/HttpClients.h"
#include "sampleservice/Catalogue.h"
#include "sampleservice/Routes.h"

#include <future>

namespace Quillmere {

/// Keeps a client waiting. When it gives up meanwhile, this throws: at once, or with `toTheEnd` after the whole time.
using Wait = std::function<void(std::chrono::milliseconds duration, bool toTheEnd)>;

struct SampleOptions
{
    Sample::CatalogueOptions Catalogue = {};
    Sample::DriveOptions Drives = {};
    Sample::OrderOptions Orders = {};
    QString Folder = "";                // for its memory; without one it forgets everything with its end
    QString Session = "";               // a token that is signed in from the beginning
    std::chrono::milliseconds Delay{0}; // before each reply of the service
    bool HasUrgentNews = false;         // there are announcements that interrupt the user
    /// Asked before the service itself, on the client's thread. An `Exception` that it throws breaks the connection,
    /// unless its kind is `Json`: then the request is refused.
    std::function<std::optional<Sample::Answer>(Sample::Call& call, const Wait& wait)> Override = {};
};

/// What befalls one request.
struct Fault
{
    enum class Kind {
        Reply,      // with `Status`, and `Json` or else an error object with `Code`, if there is one
        Disconnect, // the connection breaks
        Silence,    // nothing comes for `Duration`, then all goes on; a client that waits less times out
    };

    Kind What = Kind::Disconnect;
    QByteArray Path = ""; // a part of the request's path
    int Status = 503;
    QString Code = "";
    QByteArray Json = "";
    std::chrono::milliseconds Duration = std::chrono::hours(1);
    /// After how many bytes of the reply's body it happens or, with `NoAnswer`, before anything of the reply comes. The
    /// service has done its work then. Without a value, it happens before the request gets there.
    std::optional<qint64> After = {};

    static constexpr qint64 NoAnswer = -1;
};

/// The library's web service and the drives' file servers in memory. Clients from `Connect` lead there, whatever the
/// thread. It behaves like the real one; what tests need besides comes from the options and `FailNext`.
class SampleService : public std::enable_shared_from_this<SampleService>
{
public:
    explicit SampleService(const Deployment& deployment, SampleOptions options = {}, const Clock& clock = SystemClock);
    ~SampleService();

    /// A client that waits for a silent service no longer than `patience`. It keeps the service alive.
    std::shared_ptr<HttpClient> Connect(std::chrono::milliseconds patience = std::chrono::seconds(20));

    /// What the client of the library needs, with the patience of the real clients.
    HttpClients ConnectAll();

    /// The next request that the fault fits meets it; each fault serves once.
    void FailNext(const Fault& fault);

    const Sample::Catalogue& Catalogue() const { return m_catalogue.get(); }

private:
    struct Line;
    class Client;
    class Reply;

    std::optional<Fault> TakeFault(const QByteArray& path);
    Sample::Answer AnswerTo(const HttpRequest& request, const Wait& wait);
    Sample::Answer Handle(Sample::Call& call) const;

    const Deployment m_deployment;
    const SampleOptions m_options;
    const Clock& m_clock;
    const std::shared_future<Sample::Catalogue> m_catalogue; // made meanwhile: its files' digests take a while
    const Sample::Contents m_contents;
    Sample::StateStore m_store;
    const Sample::Routes m_routes;

    std::mutex m_mutex; // for m_faults
    std::vector<Fault> m_faults;
};

}
