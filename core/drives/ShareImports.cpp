#include "core/drives/ShareImports.h"

#include "base/Text.h"
#include "core/drives/ShareDownload.h"

namespace Quillmere {

template <class Reply>
Reply ShareImports::Ask(const QByteArray& method, const QString& path, const QString& session,
                        std::stop_token stop) const
{
    return m_frame.AuthRequest<Reply>(method, "api/v1/me/cloud/" + m_drive.Provider + "/shares/" + path, session, stop);
}

ShareContext ShareImports::Context(const QString& session, std::stop_token stop) const
{
    return Ask<ShareContext>("GET", "context", session, stop);
}

ShareJob ShareImports::Inspect(const QString& session, const ShareInspect& share, std::stop_token stop) const
{
    return m_frame.DrivePost<ShareJob>(m_drive.Provider, session, "shares/inspect", share, stop);
}

ShareJob ShareImports::Job(const QString& session, const QString& id, std::stop_token stop) const
{
    return Ask<ShareJob>("GET", EscapeData(id), session, stop);
}

ShareJob ShareImports::Start(const QString& session, const QString& id, std::stop_token stop) const
{
    return Ask<ShareJob>("POST", EscapeData(id) + "/start", session, stop);
}

void ShareImports::Download(const CurrentSession& session, ShareImport& import, const QString& folder,
                            const FolderProgressReceiver& progress, std::stop_token stop) const
{
    const auto fetch = [&](const ShareItem& item, const QString& target, const FileDownload& options,
                           std::stop_token fetchStop) {
        return m_frame.DirectoryRead([&] { return m_fetch(session, item, target, options, fetchStop); }, fetchStop);
    };
    ShareDownload({m_drive, fetch, m_partialSize}, import, folder).Run(progress, stop);
}

}
