/*
 * Checks that a program which ends through LeaveHangingThreads gives its lock back, though
 * something that shares its open files lives on. A forked child takes the lock, starts such a
 * survivor and leaves with code 7. The parent waits for that and then takes the lock itself.
 */
#include "platform/ProcessEnd.h"

#include "platform/FileLock.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <csignal>

#include <sched.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

namespace Quillmere {

TEST(LeaveHangingThreads, GivesLocksBack)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("lock");
    // Shared memory, because what the child writes after the fork would otherwise stay invisible
    // here.
    void* const shared = ::mmap(nullptr, sizeof(pid_t), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    pid_t& hanging = *static_cast<pid_t*>(shared);
    const pid_t program = ::fork();
    if (program == 0) {
        const FileLock lock(path);
        // It shares the open files and outlives the program, as a thread does that hangs in the system.
        const auto thread = pid_t(::syscall(SYS_clone, CLONE_FILES | SIGCHLD, nullptr, nullptr, nullptr, nullptr));
        if (thread == 0) {
            ::pause();
            ::_exit(0);
        }
        hanging = thread;
        LeaveHangingThreads(7);
    }
    int status = 0;
    ::waitpid(program, &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), 7);
    // Signal 0 only asks whether the process exists.
    EXPECT_EQ(::kill(hanging, 0), 0);
    EXPECT_NO_THROW(FileLock{path});
    ::kill(hanging, SIGKILL);
    ::munmap(shared, sizeof(pid_t));
}

}
