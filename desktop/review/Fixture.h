#pragma once

#include "sampleservice/SampleService.h"
#include "ui/Event.h"

#include <atomic>

namespace Quillmere {

class LibraryClient;

/// A service that answers as a review wants it, in place of the real one. What a fixture says nothing to, the sample
/// service answers.
///
/// Requests come on the threads of their clients, several at a time, and may outlive the window that sent them: so a
/// fixture is shared, and what it remembers is atomic or guarded.
class Fixture : public std::enable_shared_from_this<Fixture>
{
public:
    /// How many requests there were of a kind.
    using Counter = std::atomic<int>;

    virtual ~Fixture() = default;
    Fixture(const Fixture&) = delete;

    /// A new client each time.
    std::shared_ptr<LibraryClient> Connect();

    /// A request has ended, well or not. On the UI thread.
    Event<> Answered;

    /// The GUID that ends in this number.
    static QUuid Id(int number);

protected:
    explicit Fixture(const Clock& clock) : m_clock(clock) {}

    virtual std::optional<Sample::Answer> Answer(Sample::Call& call, const Wait& wait) = 0;

    /// Breaks the connection.
    [[noreturn]] static void Disconnect(const char* reason);
    /// An answer with nothing but a status.
    static Sample::Answer Bare(int status) { return {.Status = status}; }

    const Clock& m_clock;

private:
    std::shared_ptr<SampleService> m_service;
};

}
