/*
 * Downloads a file into a partial file and resumes where the last checkpoint allows it. Run first
 * settles how much of the partial file counts, then requests the rest, and at last names the file
 * or leaves it under its partial name. The same hashed file passes through all steps: its size is
 * the offset of the next request, and its hash covers kept and new bytes alike.
 */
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
    TakeUpPartial(stop);
    m_file.File().RequireRoom(m_source.Size());
    try {
        Fetch(Sparse(options.Progress, m_source.Size()), stop);
        const QString sha256 = m_file.Sha256();
        // Called before the file gets its name, so an exception from it leaves the file partial.
        if (options.Verified)
            options.Verified(sha256);
        if (options.KeepsPartialName) {
            m_checkpoints.SaveWhole();
            m_target.Keep();
        } else {
            m_target.Finish();
            // The checkpoint goes only once the file has its name; if naming fails, the next run
            // still needs it.
            m_checkpoints.Remove();
        }
        return sha256;
    } catch (...) {
        m_checkpoints.SaveRest();
        throw;
    }
}

/// Keeps as much of the partial file as its last checkpoint proves, and cuts off the rest, such as a killed program or
/// a full disk leaves.
void ResumableDownload::TakeUpPartial(std::stop_token stop)
{
    if (m_file.File().Size() == 0)
        return;
    if (ReadPartial(stop))
        m_file.Cut();
    else
        m_file.Restart();
}

/// Reads the partial file. Returns whether it holds what its checkpoint says.
bool ResumableDownload::ReadPartial(std::stop_token stop)
{
    const std::optional<PartialContent> content = m_checkpoints.Read();
    if (!content)
        return false;
    // With a checkpoint at 8 MB, a partial file of 10 MB is hashed up to 8 MB and the rest is cut
    // off. One of 6 MB fails the comparison of sizes and is fetched from the start.
    m_file.Read(content->Size, stop);
    return m_file.Size() == content->Size && m_file.Sha256() == content->Sha256;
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
        // Checked before the bytes are appended: with 90 of 100 bytes there, a piece of 20 is
        // refused whole.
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
