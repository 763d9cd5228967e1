#pragma once

#include <QString>

#include <chrono>
#include <functional>
#include <map>
#include <optional>

namespace Quillmere {

/// When a process has started, by the system's own count. With its number, this tells it from all others. Nothing when
/// it has gone.
std::optional<qint64> StartTimeOf(qint64 process);

/// The file that a process runs. Empty when it ends or has ended, or belongs to another user.
QString ProgramOf(qint64 process);

/// Waits for a process, whoever has started it. A number that no process has stands for one that has ended; one that is
/// given again later doesn't matter.
class ProcessWatch
{
public:
    explicit ProcessWatch(qint64 process);
    ~ProcessWatch();
    ProcessWatch(const ProcessWatch&) = delete;

    bool EndsWithin(std::chrono::milliseconds limit) const;

private:
    const int m_handle;
};

/// A program that this one has started. It lives on when this object ends.
class ChildProcess
{
public:
    /// Starts the program, which finds the variables in its environment, together with those of this program.
    ChildProcess(const QString& program, const QString& folder, const std::map<QByteArray, QByteArray>& variables);

    /// The exit code. Nothing as long as the program runs; 128 and the signal's number when one has ended it.
    std::optional<int> ExitCode();
    int WaitForEnd();

private:
    std::optional<int> AskForEnd(int options);

    int m_process = 0;
    std::optional<int> m_exitCode;
};

/// Does something in a copy of this process, which ends with it, and returns at once. The copy holds no file but the
/// standard error output, so that it neither keeps nor releases a lock. Not for programs with several threads.
void RunApart(const std::function<void()>& work);

}
