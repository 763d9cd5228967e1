#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <stop_token>

namespace Quillmere {

/// What is typed into a terminal, or comes from a pipe or file in its place.
class ConsoleInput
{
public:
    /// `file` is a descriptor; it stays open.
    explicit ConsoleInput(int file) : m_file(file) {}

    bool IsTerminal() const;

    /// The next byte, none at the end.
    std::optional<char> Read(std::stop_token stop) const;
    /// Whether something is there to be read, now or within the limit.
    bool IsReady(std::chrono::milliseconds limit) const;

    /// Until the result is destroyed, the terminal doesn't show what is typed, and every key arrives at once, Ctrl+C
    /// among them.
    std::shared_ptr<void> HideTyping() const;

private:
    const int m_file;
};

}
