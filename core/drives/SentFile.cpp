/*
 * Reads a local file in blocks of 4 MiB and shows them to several receivers at once, so that a
 * digest of the whole and digests of the blocks cost one pass over the disk. ForEachBlock reads on
 * the caller's thread and puts each block into the queue of every BlockThread; an empty entry
 * marks the end. The size is fixed at opening, and a read that finds fewer bytes than that reports
 * a changed file.
 */
#include "core/drives/SentFile.h"

#include "base/Errors.h"
#include "base/Threads.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <set>

namespace Quillmere {

namespace {

/// How many bytes are read before the next look at whether the user has cancelled.
constexpr qint64 ReadStep = 1024 * 1024;

/// Shows blocks to one receiver on a thread of its own, which may be some blocks behind.
class BlockThread
{
public:
    explicit BlockThread(const SentFile::BlockReceiver& receiver)
        : m_receiver(receiver), m_thread(StartThread([this](const std::stop_token& stop) { Run(stop); }))
    {
    }

    void Add(const std::optional<QByteArray>& block)
    {
        std::unique_lock lock(m_mutex);
        // Holds the reader back while 8 blocks, up to 32 MiB, are waiting, so the slowest receiver
        // sets the pace for all.
        m_changed.wait(lock, [this] { return m_waiting.size() < MostWaiting; });
        m_waiting.push_back(block);
        // One wake-up is enough: the reader waits only on a full queue and the receiver's thread
        // only on an empty one, so they don't wait at the same time.
        m_changed.notify_one();
    }

    /// Returns when the receiver has seen all, or throws its failure.
    void Finish()
    {
        Add({});
        m_thread.join();
        if (m_failure)
            std::rethrow_exception(m_failure);
    }

private:
    static constexpr size_t MostWaiting = 8;

    void Run(const std::stop_token& stop)
    {
        while (const auto block = Next(stop)) {
            try {
                // After a failure the loop goes on taking blocks without showing them. If it
                // ended, the queue would fill up and Add would wait forever.
                if (!m_failure)
                    m_receiver(*block);
            } catch (...) {
                m_failure = std::current_exception();
            }
        }
    }

    /// The next block; nothing at the end.
    std::optional<QByteArray> Next(const std::stop_token& stop)
    {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, stop, [this] { return !m_waiting.empty(); });
        // A stop ends the thread even when blocks are still waiting.
        if (stop.stop_requested())
            return {};
        const std::optional<QByteArray> block = std::move(m_waiting.front());
        m_waiting.pop_front();
        m_changed.notify_one();
        return block;
    }

    const SentFile::BlockReceiver& m_receiver;
    std::exception_ptr m_failure;
    std::mutex m_mutex; // for m_waiting
    std::condition_variable_any m_changed;
    std::deque<std::optional<QByteArray>> m_waiting; // the last one is none
    std::jthread m_thread;                           // last, because it uses the others
};

[[noreturn]] void ThrowChanged()
{
    throw Exception::ForUser(ErrorKind::Io, "本地文件已变化，请重新选择上传。");
}

}

SentFile::SentFile(const QString& path) : m_file(path), m_opened(m_file.CurrentVersion()) {}

void SentFile::ForEachBlock(const std::vector<BlockReceiver>& receivers, std::stop_token stop) const
{
    // If reading throws, the destructors stop and join these threads, so no receiver is still
    // running when the caller gets the exception.
    std::deque<BlockThread> threads(receivers.begin(), receivers.end());
    qint64 number = 0;
    // The condition comes last so that an empty file gives one block of no bytes. A file of 9 MiB
    // gives blocks of 4, 4 and 1 MiB.
    do {
        const QByteArray block = ReadBlock(number, stop);
        for (BlockThread& thread : threads)
            thread.Add(block);
    } while (++number * BlockSize < Size());
    for (BlockThread& thread : threads)
        thread.Finish();
}

QByteArray SentFile::Read(qint64 offset, qint64 size, std::stop_token stop) const
{
    QByteArray bytes(size, Qt::Uninitialized);
    for (qint64 done = 0; done < size;) {
        ThrowIfCancelled(stop);
        const size_t wanted = size_t(std::min(ReadStep, size - done));
        const size_t count = m_file.Read(offset + done, {bytes.data() + done, wanted});
        // The range should lie within the size at opening, so an early end means that the file has
        // become shorter.
        if (count == 0)
            ThrowChanged();
        done += qint64(count);
    }
    return bytes;
}

QByteArray SentFile::ReadBlock(qint64 number, std::stop_token stop) const
{
    const qint64 offset = number * BlockSize;
    return Read(offset, std::min(BlockSize, Size() - offset), stop);
}

void SentFile::RequireUnchanged() const
{
    if (m_file.CurrentVersion() != m_opened)
        ThrowChanged();
}

bool AreBlocks(const List<int>& numbers, size_t count)
{
    const std::set<int> each(numbers.begin(), numbers.end());
    // The set drops duplicates and is sorted, so its ends are the smallest and the largest number.
    // With a count of 3, {0, 2} passes, {1, 1} and {0, 3} don't, and an empty list does.
    return each.size() == numbers.size() && (each.empty() || (*each.begin() >= 0 && *each.rbegin() < int(count)));
}

SentFile::BlockReceiver AddTo(Digest& digest)
{
    // Runs on a BlockThread and keeps a reference: the digest must outlive the receiver and be
    // read only after ForEachBlock has returned.
    return [&digest](const QByteArray& block) { digest.Add(block); };
}

SentFile::BlockReceiver ListMd5(std::vector<QString>& digests)
{
    return [&digests](const QByteArray& block) { digests.push_back(Digest::Of(Digest::Md5, block).toHex()); };
}

}
