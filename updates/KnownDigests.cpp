#include "updates/KnownDigests.h"

#include "base/Digest.h"
#include "updates/UpdateFailures.h"

#include <algorithm>
#include <atomic>
#include <future>

namespace Quillmere {

namespace {

constexpr size_t MostReaders = 4;

}

QString KnownDigests::Sha256(const QString& path)
{
    const FileStamp stamp = FileStamp::Of(path);
    if (const std::optional<QString> known = Find(stamp))
        return *known;
    const QString digest = Sha256OfFile(path);
    if (FileStamp::Of(path) == stamp) {
        const std::scoped_lock guard(m_mutex);
        m_known.emplace(stamp, digest);
    }
    return digest;
}

std::optional<QString> KnownDigests::Find(const FileStamp& stamp)
{
    const std::scoped_lock guard(m_mutex);
    const auto known = m_known.find(stamp);
    return known == m_known.end() ? std::nullopt : std::optional(known->second);
}

void KnownDigests::ReadAhead(const QStringList& paths)
{
    std::atomic<qsizetype> next = 0;
    const auto read = [&] {
        for (qsizetype i = next++; i < paths.size(); i = next++)
            Succeeds([&] { Sha256(paths[i]); });
    };
    std::vector<std::future<void>> readers(std::min<size_t>(MostReaders, size_t(paths.size())));
    for (std::future<void>& reader : readers)
        reader = std::async(read); // never runs when the system has no thread left: nothing is read ahead then
}

}
