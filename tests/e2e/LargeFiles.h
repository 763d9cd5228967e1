#pragma once

#include "core/quark/FileRecords.h"
#include "core/service/RequestFrame.h"
#include "tests/core/QuarkBinding.h"

#include <algorithm>

namespace Quillmere {

/// The hosts in the certificate of a server that stands for the sample service and its file servers.
inline const QList<QByteArray> SampleHosts = {"library.tarvane.test", "*.files.tarvane.test", "*.cdn.tarvane.test",
                                              "*.quark-drive.tarvane.test"};

/// Binds the drive and returns the id of the library's large document, which is saved at its top.
inline QUuid LargeQuarkFile(const RequestFrame& service, const QString& session)
{
    BindQuark(service, session);
    const auto page = service.AuthRequest<QuarkPage>(
        "GET", "api/v1/me/cloud/quark/files?parent_id=root&q=&page=1&cursor=", session, {});
    return std::ranges::max_element(page.Items, {}, &QuarkEntry::SizeBytes)->Id;
}

}
