#include "core/service/SearchQuery.h"

#include "base/Text.h"

#include <QStringList>

#include <algorithm>

namespace Quillmere {

namespace {

/// The time in UTC, with all seven digits of the fraction, as the service expects it.
QString UtcText(const DateTime& time)
{
    const QByteArray text = time.ToUtc().ToText(); // 2024-05-01T08:00:00[.1234567]+00:00
    const QByteArray point = text.sliced(19).chopped(6).leftJustified(8, '0');
    return text.first(19) + "." + point.sliced(1) + "+00:00";
}

}

QString SearchQuery::ToQueryString() const
{
    QStringList parameters = {"q=" + EscapeData(Text), "page=" + QString::number(std::max(1, Page)),
                              "page_size=" + QString::number(std::clamp(PageSize, 1, 100)), "sort=" + EscapeData(Sort)};
    if (IndustryId)
        parameters += "industry_id=" + QString::number(*IndustryId);
    if (CategoryId)
        parameters += "category_id=" + QString::number(*CategoryId);
    if (!Status.isEmpty())
        parameters += "document_status=" + EscapeData(Status);
    if (UpdatedAfter)
        parameters += "updated_after=" + EscapeData(UtcText(*UpdatedAfter));
    return parameters.join('&');
}

}
