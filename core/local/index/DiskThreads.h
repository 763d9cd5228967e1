#pragma once

#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <stop_token>
#include <string>
#include <thread>
#include <vector>

namespace Quillmere {

/// Threads that read disks. Each disk has its own, so that one that hangs holds up no other.
class DiskThreads
{
public:
    using Job = std::function<void(std::stop_token stop)>;

    DiskThreads() = default;
    ~DiskThreads() { End(); }
    DiskThreads(const DiskThreads&) = delete;

    /// `path` ends with a slash, here and below.
    bool IsRemote(const std::string& path) const;

    /// What a job throws is reported. The newest job comes first.
    void Start(const std::string& path, Job job);

    /// Finds out which disks have come and gone, and returns where. Jobs for those that have gone are dropped.
    std::vector<std::string> Update();

    /// Stops all jobs, and returns when none runs any more: never, if a disk hangs.
    void End();

private:
    struct Disk;
    using Disks = std::map<std::string, std::shared_ptr<Disk>, std::less<>>;

    static Disks ReadDisks();

    Disk& DiskOf(std::string_view path) const;
    void Work(Disk& disk, const std::stop_token& stop);

    mutable std::mutex m_mutex;
    Disks m_disks = ReadDisks();
    std::vector<std::shared_ptr<Disk>> m_gone;
    bool m_hasEnded = false;
};

}
