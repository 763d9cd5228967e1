/*
 * Builds error answers and gives handlers what they need from a call. `Memory` opens a visit to
 * the store at its first use and then reuses it, `User` goes through it to the account behind the
 * session, and `KeepChanges` keeps what was changed. A call that never touches the memory opens no
 * visit.
 */
#include "sampleservice/Routes.h"

#include "core/service/ErrorEnvelope.h"
#include "sampleservice/Accounts.h"
#include "sampleservice/Catalogue.h"

#include <QUrl>

namespace Quillmere::Sample {

Answer ErrorAnswer(const Refusal& refusal)
{
    // Without a code, the answer is a bare status with no body.
    if (refusal.Code.isEmpty())
        return {.Status = refusal.Status};
    const ApiError error{.Code = refusal.Code, .Message = refusal.Message, .Retryable = refusal.Status >= 500};
    Answer answer = WithJson(WriteJson(ErrorEnvelope{error}), refusal.Status);
    if (refusal.RetryAfter > 0)
        answer.Headers.push_back({"Retry-After", QByteArray::number(refusal.RetryAfter)});
    return answer;
}

Call::Call(const HttpRequest& request, const Surroundings& surroundings, const DateTime& now)
    : Surroundings(surroundings), Request(request), Now(now), m_query(QUrl(request.Url))
{
}

int Call::Number(const QString& name, int fallback) const
{
    bool isNumber = false;
    const int number = Query(name).toInt(&isNumber);
    return isNumber ? number : fallback;
}

State& Call::Memory()
{
    if (!m_visit)
        m_visit = std::make_unique<StateStore::Visit>(Store);
    return m_visit->Memory;
}

Account& Call::User()
{
    const QString* email = Memory().Sessions.Find(SessionKey(Credential()));
    if (!email)
        throw Refusal{401, "UNAUTHORIZED", "请先登录后重试"};
    Account& user = Memory().Accounts[*email];
    // Orders are caught up with the time before the handler sees the account, so it needn't check
    // for expired codes or due payments itself.
    BeginDay(user, Now);
    BringUpToDate(user, Orders, Now);
    return user;
}

void Call::KeepChanges()
{
    if (m_visit)
        m_visit->Keep();
}

const DocumentDetail& NamedVersion(const Call& call, const QUuid& versionId)
{
    const DocumentDetail* document = call.Catalogue.FindByVersion(versionId);
    // A version that exists but belongs to another document is refused as well.
    if (!document || document->Id != QUuid(call.Name))
        throw Refusal{404, "DOCUMENT_NOT_FOUND", "资料或版本不存在"};
    return *document;
}

}
