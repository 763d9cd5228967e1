#include "core/drives/ResumableDownload.h"

#include "core/service/FileServers.h"

namespace Quillmere {

using enum DownloadSource::Fault;

ResumableDownload::ResumableDownload(const DownloadSource& source, DownloadTarget& target)
    : m_source(source), m_target(target), m_file(target.Partial()), m_checkpoints(source, m_file)
{
}

QString ResumableDownload::Run(const FileDownload& options, std::stop_token stop)
{
    try {
        TakeUpPartial(stop);
    } catch (const LibraryException&) {
        if (!options.BeginsAnew)
            throw;
        m_file.Restart();
    }
    try {
        Fetch(Sparse(options.Progress, m_source.Size()), stop);
        const QString sha256 = m_file.Sha256();
        if (options.Verified)
            options.Verified(sha256);
        if (options.KeepsPartialName) {
            m_checkpoints.SaveRest();
            m_target.Keep();
        } else {
            m_target.Finish();
            m_checkpoints.Remove();
        }
        return sha256;
    } catch (...) {
        m_checkpoints.SaveRest();
        throw;
    }
}

/// What came after the last checkpoint is cut off: a program that was killed, or a disk that was full, has left it.
void ResumableDownload::TakeUpPartial(std::stop_token stop)
{
    const qint64 size = m_file.File().Size();
    if (size == 0)
        return;
    if (size > m_source.Size())
        throw m_source.Refusal(TooLarge);
    const std::optional<QByteArray> checkpoint = m_checkpoints.Read();
    if (!checkpoint)
        throw m_source.Refusal(NoCheckpoint);
    const std::optional<PartialContent> content = m_source.ReadCheckpoint(*checkpoint);
    if (content)
        m_file.Read(content->Size, stop);
    if (!content || m_file.Size() != content->Size || m_file.Sha256() != content->Sha256)
        throw m_source.Refusal(Changed);
    m_file.Cut();
}

void ResumableDownload::Fetch(const DownloadProgress& progress, std::stop_token stop)
{
    progress(m_file.Size());
    const bool isComplete = m_file.Size() == m_source.Size();
    const bool isEmpty = m_source.Size() == 0;
    if (!isComplete || (isEmpty && m_source.IsAskedForWhenEmpty()))
        ReadBody(*m_source.Request(m_file.Size(), stop), progress, stop);
    ThrowIfCancelled(stop);
}

void ResumableDownload::ReadBody(HttpReply& reply, const DownloadProgress& progress, std::stop_token stop)
{
    if (!CountsInParts(reply))
        m_checkpoints.Doubt();
    std::vector<char> buffer(64 * 1024);
    while (const size_t size = reply.Read(buffer, stop)) {
        if (m_file.Size() + qint64(size) > m_source.Size())
            throw m_source.Refusal(Overrun);
        m_checkpoints.KeepUp();
        m_file.Append({buffer.data(), size});
        progress(m_file.Size());
    }
    if (m_file.Size() < m_source.Size())
        throw m_source.Refusal(Incomplete);
    m_checkpoints.Accept();
    m_checkpoints.Flush();
}

}
