#include "sampleservice/Routes.h"

#include "sampleservice/Accounts.h"
#include "sampleservice/Catalogue.h"

#include <QUrl>

namespace Quillmere::Sample {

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
    if (!document || document->Id != QUuid(call.Name))
        throw Refusal{404, "DOCUMENT_NOT_FOUND", "资料或版本不存在"};
    return *document;
}

}
