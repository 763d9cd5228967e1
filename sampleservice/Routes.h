#pragma once

#include "base/Deployment.h"
#include "base/Http.h"
#include "base/Json.h"
#include "sampleservice/Contents.h"
#include "sampleservice/Orders.h"
#include "sampleservice/StateStore.h"
#include "sampleservice/drives/DriveOptions.h"

#include <QUrlQuery>

#include <chrono>

namespace Quillmere {
struct DocumentDetail;
struct SearchQuery;
}

namespace Quillmere::Sample {

class Catalogue;

/// Why the service refuses a request. A handler throws it; nothing that it changed is kept.
struct Refusal
{
    int Status;
    QString Code;
    QString Message;
    int RetryAfter = 0; // seconds
};

struct Answer
{
    int Status = 200;
    std::vector<HttpHeader> Headers = {};
    Content Body = {};
    std::chrono::milliseconds Pace{0}; // waited before each 8 KiB of the body
    /// How reading the body fails when the client stops it: as if the disk broke just then. Empty: as usual.
    QString FailureWhenStopped = "";
};

inline Answer WithJson(const QByteArray& json, int status = 200)
{
    return {.Status = status, .Headers = {{"Content-Type", "application/json; charset=utf-8"}}, .Body = json};
}

template <class Record>
Answer Json(const Record& record)
{
    return WithJson(WriteJson(record));
}

/// Answers requests of which only the status counts.
inline Answer Done()
{
    return WithJson("{}");
}

/// The refusal as an answer. A handler that returns it, instead of throwing the refusal, keeps what it has changed.
Answer ErrorAnswer(const Refusal& refusal);

/// What all requests find.
struct Surroundings
{
    const Sample::Catalogue& Catalogue;
    const Sample::Contents& Contents;
    const Deployment& Settings;
    const DriveOptions& Options;
    const OrderOptions& Orders;
    StateStore& Store;
    bool HasUrgentNews;
};

/// One request, as its handler sees it.
class Call : public Surroundings
{
public:
    Call(const HttpRequest& request, const Surroundings& surroundings, const DateTime& now);

    /// Null when there is none.
    QByteArray Header(const QByteArray& name) const { return ValueOf(Request.Headers, name); }
    /// What follows the scheme "Bearer".
    QByteArray Credential() const { return Header("Authorization").mid(7); }

    /// The parameter's value, empty when there is none.
    QString Query(const QString& name) const { return m_query.queryItemValue(name, QUrl::FullyDecoded); }
    int Number(const QString& name, int fallback) const;
    /// Which page of a list is wanted, from 1, and with how many items.
    int Page() const { return std::max(1, Number("page", 1)); }
    int PageSize() const { return std::clamp(Number("page_size", 30), 1, 100); }

    template <class Record>
    Record Body() const
    {
        if (const auto record = ReadJson<Record>(Request.Body))
            return *record;
        throw Refusal{422, "INVALID_ARGUMENT", "请求内容无效"};
    }

    /// The service's memory. The first use reads it and keeps others waiting; the changes are kept when the handler
    /// returns.
    State& Memory();
    /// The account whose session the request carries. A request without one is refused.
    Account& User();
    void KeepChanges();

    const HttpRequest& Request;
    const DateTime Now;
    QString Name;      // what stands in the path for the route's asterisk
    QString InnerName; // and for its second one

private:
    const QUrlQuery m_query;
    std::unique_ptr<StateStore::Visit> m_visit;
};

/// One operation of the service. The path begins after "/api/v1/" and can hold up to two asterisks, which stand for one
/// name each.
struct Route
{
    QByteArray Method;
    QString Path;
    Answer (*Handle)(Call& call);
};

using Routes = std::vector<Route>;

// Each area of the service gives its own.
Routes InformationRoutes();
Routes CatalogueRoutes();
Routes AccountRoutes();
Routes DownloadRoutes();
Routes WalletRoutes();
Routes OrderRoutes();
Routes ShareRoutes();
Routes BaiduDriveRoutes();
Routes QuarkDriveRoutes();
Routes ShareCopyRoutes();
Routes ShareLinkRoutes();
Routes SubmissionRoutes();

/// What the client wants to find.
SearchQuery ReadQuery(const Call& call);

/// The document that the path names, with the version that the client names; others are refused.
const DocumentDetail& NamedVersion(const Call& call, const QUuid& versionId);

}
