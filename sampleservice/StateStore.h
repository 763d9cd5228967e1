#pragma once

#include "sampleservice/State.h"

#include <mutex>

namespace Quillmere {
class FileLock;
}

namespace Quillmere::Sample {

/// Keeps the service's memory: in a folder that all programs of the user share, or without one in this object alone.
///
/// There it is a journal. Each request adds what it has changed, so that a killed program loses that request at most,
/// and others read only what is new to them.
class StateStore
{
public:
    /// Makes the folder if it is missing. An empty path stands for no folder.
    explicit StateStore(const QString& folder);

    /// Sole access to the memory; others wait. Changes last only with `Keep`.
    class Visit
    {
    public:
        explicit Visit(StateStore& store);
        ~Visit();

        void Keep();

        State& Memory;

    private:
        StateStore& m_store;
        const std::scoped_lock<std::mutex> m_guard;
        const std::unique_ptr<FileLock> m_lock;
    };

private:
    void ReadNews();
    void ApplyChanges(const QByteArray& lines);
    void Apply(const QByteArray& line);
    void WriteChanges();
    void Rewrite();

    const QString m_path; // empty without a folder
    std::mutex m_mutex;
    State m_memory;

    // The file, and how far the memory is in step with it.
    QByteArray m_firstLine; // another one when it was written anew
    qint64 m_end = 0;       // of what has been read or written
};

}
