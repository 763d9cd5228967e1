#pragma once

#include "core/quark/AccountRecords.h"
#include "core/quark/FileRecords.h"
#include "core/service/RequestFrame.h"

#include <algorithm>

namespace Quillmere {

/// For the certificate of a server that stands for the sample service and its file servers.
inline const QList<QByteArray> SampleHosts = {"library.tarvane.test", "*.files.tarvane.test", "*.cdn.tarvane.test",
                                              "*.quark-drive.tarvane.test"};

/// Binds the user's Quark drive on the sample service, where the library's large document is saved at the top, and
/// returns that file's id.
inline QUuid LargeQuarkFile(const RequestFrame& service, const QString& session)
{
    const QString drive = "api/v1/me/cloud/quark/";
    const auto get = [&]<class Reply>(const QString& path) {
        return service.AuthRequest<Reply>("GET", drive + path, session, {});
    };
    const auto flow = service.AuthRequest<QuarkAuthorization>("POST", drive + "auth/start", session, {});
    while (get.operator()<QuarkAuthorization>("auth/status?flow_id=" + flow.FlowId).Status != "authorized") {
    }
    const auto page = get.operator()<QuarkPage>("files?parent_id=root&q=&page=1&cursor=");
    return std::ranges::max_element(page.Items, {}, &QuarkEntry::SizeBytes)->Id;
}

}
