#include "core/drives/Checkpoints.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "platform/ReplaceByTmp.h"

#include <QFile>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr qint64 Interval = 4 * 1024 * 1024;
constexpr qint64 MostAhead = 8 * 1024 * 1024;
constexpr qint64 LargestCheckpoint = 65'536;

}

Checkpoints::Checkpoints(const DownloadSource& source, HashedFile& file)
    : m_source(source), m_file(file), m_path(file.File().Path() + ".json")
{
}

std::optional<PartialContent> Checkpoints::Read() const
{
    try {
        return m_source.ReadCheckpoint(ReadFile(m_path, LargestCheckpoint));
    } catch (const Exception& error) {
        if (error.Kind() == ErrorKind::NotFound || error.Kind() == ErrorKind::InvalidData)
            return {};
        throw;
    }
}

void Checkpoints::KeepUp()
{
    const qint64 size = m_file.Size(), ahead = size - m_begun;
    if (ahead < Interval || (ahead < MostAhead && IsWriting()))
        return;
    Await();
    m_begun = size;
    m_writing = std::async([this, content = Content()] { Save(content); });
}

void Checkpoints::Flush()
{
    Await();
    m_writing = std::async(std::launch::deferred, [this] { m_file.File().Flush(); });
    Await();
}

void Checkpoints::SaveRest() noexcept
{
    try {
        Await();
        if (m_proven)
            m_file.File().Truncate(m_proven->Size);
        m_file.File().Size() > 0 ? Save(Content()) : Remove();
    } catch (...) {
        // The last checkpoint still holds.
    }
}

void Checkpoints::SaveWhole() noexcept
{
    if (m_file.Size() >= Interval)
        SaveRest();
}

void Checkpoints::Remove() const
{
    QFile::remove(m_path);
    QFile::remove(m_path + ".tmp");
}

bool Checkpoints::IsWriting() const
{
    return m_writing.valid() && m_writing.wait_for(0s) != std::future_status::ready;
}

/// Waits until the last write to the disk has ended, and throws its failure.
void Checkpoints::Await()
{
    if (m_writing.valid())
        m_writing.get();
}

void Checkpoints::Save(const QByteArray& content) const
{
    m_file.File().Flush(); // or, after a power cut, it would vouch for bytes that the disk never got
    ReplaceByTmp(m_path, content);
}

}
