#include "sampleservice/StateStore.h"

#include "base/Errors.h"
#include "base/Json.h"
#include "platform/FileLock.h"

#include <thread>

using namespace std::chrono_literals;

namespace Quillmere::Sample {

namespace {

/// Another program holds the file for a moment only.
std::unique_ptr<FileLock> WaitForFile(const QString& path)
{
    for (int attempt = 0;; attempt++) {
        try {
            return std::make_unique<FileLock>(path);
        } catch (const Exception& error) {
            if (error.Kind() != ErrorKind::InUse || attempt == 5'000)
                throw;
        }
        std::this_thread::sleep_for(2ms);
    }
}

QByteArray ReadWhole(FileLock& file)
{
    QByteArray content(file.Size(), 0);
    content.truncate(qsizetype(file.Read(std::span(content.data(), size_t(content.size())))));
    return content;
}

/// A program that was killed while it wrote leaves nothing that can be read: the service begins anew.
State ReadState(const QByteArray& json)
{
    try {
        return ReadJson<State>(json).value_or(State());
    } catch (const Exception&) {
        return {};
    }
}

}

StateStore::Visit::Visit(StateStore& store) : m_store(store), m_guard(store.m_mutex)
{
    if (store.m_path.isEmpty()) {
        Memory = store.m_memory;
        return;
    }
    m_file = WaitForFile(store.m_path);
    m_read = ReadWhole(*m_file);
    Memory = ReadState(m_read);
}

StateStore::Visit::~Visit() = default;

void StateStore::Visit::Keep()
{
    if (!m_file) {
        m_store.m_memory = Memory;
        return;
    }
    const QByteArray json = WriteJson(Memory);
    if (json == m_read)
        return;
    m_file->Truncate(0);
    m_file->Write(json);
}

}
