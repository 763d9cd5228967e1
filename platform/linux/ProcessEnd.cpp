#include "platform/ProcessEnd.h"

#include <chrono>
#include <filesystem>
#include <string>
#include <system_error>
#include <thread>
#include <vector>

#include <fcntl.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

std::vector<int> OpenFiles()
{
    std::vector<int> files;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd", error))
        if (const int file = std::stoi(entry.path().filename()); file > STDERR_FILENO)
            files.push_back(file);
    return files;
}

}

void LeaveHangingThreads(int exitCode)
{
    // Each number is taken by something that can't be read or written, so that a thread which wakes up just now harms
    // no file. To close one on the dead drive hangs too: each has a thread of its own.
    const int nothing = ::open("/", O_PATH | O_CLOEXEC);
    try {
        for (const int file : OpenFiles())
            std::thread([=] { ::dup3(nothing, file, O_CLOEXEC); }).detach();
    } catch (const std::system_error&) { // it has no more threads for us
    }
    std::this_thread::sleep_for(100ms);
    ::_exit(exitCode);
}

}
