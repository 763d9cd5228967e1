/*
 * Gives each mounted folder a stack of jobs and a few threads, guarded by one mutex that is free
 * while a job runs. `Start` picks the disk by the longest mounted folder that begins the path, and
 * `Work` is the loop of each thread. `Update` swaps the table of disks. Those that are gone stay
 * in `m_gone`, as their threads still refer to them until `End` has joined them.
 */
#include "core/local/index/DiskThreads.h"

#include "base/ErrorSink.h"
#include "base/Threads.h"
#include "platform/Mounts.h"

#include <algorithm>

namespace Quillmere {

namespace {

/// Half of the processor's threads, but 2 to 8, so that the rest of the program stays quick.
size_t ThreadsForOneDisk()
{
    // 12 threads give 6, and 0, which means unknown, gives 2.
    return std::clamp(std::thread::hardware_concurrency() / 2, 2U, 8U);
}

}

struct DiskThreads::Disk
{
    explicit Disk(Mount mount) : Place(std::move(mount)) {}

    void Stop()
    {
        for (std::jthread& thread : Threads)
            thread.request_stop();
    }

    const Mount Place;
    std::vector<Job> Jobs;
    std::condition_variable_any HasJob;
    size_t Idle = 0;
    // Declared last, so destroyed first: the threads are joined while the members they use still
    // exist.
    std::vector<std::jthread> Threads;
};

DiskThreads::Disks DiskThreads::ReadDisks()
{
    Disks disks{{"/", std::make_shared<Disk>(Mount{"/"})}}; // not every container tells it
    for (const Mount& mount : Mounts())
        disks.insert_or_assign(mount.Folder.ends_with('/') ? mount.Folder : mount.Folder + '/',
                               std::make_shared<Disk>(mount));
    return disks;
}

DiskThreads::Disk& DiskThreads::DiskOf(std::string_view path) const
{
    auto disk = m_disks.find(path);
    while (disk == m_disks.end()) {
        // Cuts off the last folder: "/home/ann/" becomes "/home/", then "/", which `ReadDisks`
        // puts into every table, so the loop ends.
        path = path.substr(0, path.rfind('/', path.size() - 2) + 1);
        disk = m_disks.find(path);
    }
    return *disk->second;
}

bool DiskThreads::IsRemote(const std::string& path) const
{
    const std::lock_guard lock(m_mutex);
    return DiskOf(path).Place.IsRemote;
}

void DiskThreads::Start(const std::string& path, Job job)
{
    const std::lock_guard lock(m_mutex);
    if (m_hasEnded)
        return;
    Disk& disk = DiskOf(path);
    disk.Jobs.push_back(std::move(job));
    // Threads just woken still count as idle, so jobs are compared with them: one idle thread and
    // two jobs call for another thread.
    if (disk.Idle < disk.Jobs.size() && disk.Threads.size() < ThreadsForOneDisk())
        disk.Threads.push_back(StartThread([this, &disk](const std::stop_token& stop) { Work(disk, stop); }));
    disk.HasJob.notify_one();
}

void DiskThreads::Work(Disk& disk, const std::stop_token& stop)
{
    std::unique_lock lock(m_mutex);
    while (true) {
        ++disk.Idle;
        disk.HasJob.wait(lock, stop, [&] { return !disk.Jobs.empty(); });
        --disk.Idle;
        // Checked before a job is taken, so those still waiting are dropped.
        if (stop.stop_requested())
            return;
        const Job job = std::move(disk.Jobs.back());
        disk.Jobs.pop_back();
        // A job may take long or hang, and other disks need the mutex meanwhile.
        lock.unlock();
        try {
            job(stop);
        } catch (...) {
            ReportError(std::current_exception(), "FileIndex");
        }
        lock.lock();
    }
}

std::vector<std::string> DiskThreads::Update()
{
    Disks disks = ReadDisks();
    const std::lock_guard lock(m_mutex);
    std::vector<std::string> changed;
    // An unchanged disk keeps its old object, with its jobs and threads. One with another id keeps
    // the new object, and the next loop reports its folder, so that none is listed twice.
    for (auto& [folder, disk] : disks)
        if (const auto before = m_disks.find(folder); before == m_disks.end())
            changed.push_back(folder);
        else if (before->second->Place.Id == disk->Place.Id)
            disk = before->second;
    for (const auto& [folder, disk] : m_disks)
        if (const auto now = disks.find(folder); now == disks.end() || now->second != disk) {
            disk->Stop();
            m_gone.push_back(disk);
            changed.push_back(folder);
        }
    m_disks = std::move(disks);
    return changed;
}

void DiskThreads::End()
{
    std::vector<std::shared_ptr<Disk>> disks;
    {
        const std::lock_guard lock(m_mutex);
        // From here on `Start` adds no thread, so the lists can be walked below without the lock.
        // Joining with it held would deadlock, as `Work` takes it again after a job.
        m_hasEnded = true;
        disks = m_gone;
        for (const auto& [folder, disk] : m_disks)
            disks.push_back(disk);
    }
    // All are told to stop before the first is joined, so that they wind down side by side.
    for (const std::shared_ptr<Disk>& disk : disks)
        disk->Stop();
    for (const std::shared_ptr<Disk>& disk : disks)
        for (std::jthread& thread : disk->Threads)
            if (thread.joinable())
                thread.join();
}

}
