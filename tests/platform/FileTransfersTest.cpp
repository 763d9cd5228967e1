#include "platform/FileTransfers.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "tests/base/Failure.h"
#include "tests/platform/Volumes.h"

#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <random>
#include <thread>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <sys/xattr.h>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

namespace fs = std::filesystem;

const std::string GbkName = "\xB2\xE2\xCA\xD4.txt"; // as old archives leave it; no text in UTF-8

/// Files by their paths in a folder.
using Tree = std::map<std::string, std::string>;

void Write(const QString& folder, const Tree& tree)
{
    for (const auto& [name, content] : tree) {
        const fs::path path = folder.toStdString() + '/' + name;
        fs::create_directories(path.parent_path());
        std::ofstream(path, std::ios::binary) << content;
    }
}

/// All files in a folder, but for those that haven't got their own name yet.
Tree Read(const QString& folder)
{
    Tree tree;
    const fs::path root = folder.toStdString();
    for (auto entry = fs::recursive_directory_iterator(root); entry != fs::recursive_directory_iterator(); ++entry) {
        if (entry->path().extension() == ".part") {
            entry.disable_recursion_pending();
        } else if (fs::is_regular_file(entry->symlink_status())) {
            std::ifstream file(entry->path(), std::ios::binary);
            tree[entry->path().lexically_relative(root)] = std::string(std::istreambuf_iterator(file), {});
        }
    }
    return tree;
}

bool HasHalves(const QString& folder)
{
    return std::ranges::any_of(fs::directory_iterator(folder.toStdString()),
                               [](const auto& entry) { return entry.path().extension() == ".part"; });
}

bool Holds(const Tree& tree, const std::pair<const std::string, std::string>& file)
{
    const auto found = tree.find(file.first);
    return found != tree.end() && found->second == file.second;
}

class FileTransfers : public Volumes
{
protected:
    /// What the user moves: a folder with everything that is difficult, and a file.
    static Tree Sample()
    {
        Tree tree{{"single.bin", std::string(500'000, 's')},
                  {"tree/" + GbkName, "old"},
                  {"tree/" + QString(83, QChar(0x6807)).toStdString() + ".pdf", "long name"},
                  {"tree/empty", ""}};
        for (int i = 0; i < 60; i++)
            tree["tree/" + std::to_string(i % 7) + "/inner/" + std::to_string(i)] =
                std::string(i * 1000, char('a' + i % 26));
        return tree;
    }

    std::vector<LocalTransfer> Items(bool move) const
    {
        return {{First + "/tree", Second + "/tree", move}, {First + "/single.bin", Second + "/single.bin", move}};
    }

    void Clear()
    {
        for (const QString& disk : {First, Second})
            for (const auto& entry : fs::directory_iterator(disk.toStdString()))
                fs::remove_all(entry);
    }

    /// Whether each file is whole in one of the two places, and none half under its own name.
    void ExpectAllWhole(const Tree& files)
    {
        const Tree first = Read(First), second = Read(Second);
        for (const auto& file : files)
            EXPECT_TRUE(Holds(first, file) || Holds(second, file)) << file.first;
        for (const Tree& place : {first, second})
            for (const auto& file : place)
                EXPECT_TRUE(Holds(files, file)) << file.first;
    }

    FileProgress m_progress;
};

}

TEST_F(FileTransfers, KeepAllThatADiskCanKeep)
{
    Write(First, Sample());
    const std::string file = First.toStdString() + "/tree/empty", link = First.toStdString() + "/tree/link";
    fs::create_symlink("empty", link);
    ASSERT_EQ(::chmod(file.c_str(), 0640), 0);
    const timespec times[] = {{1, 2}, {1'000'000'000, 123'456'789}};
    for (const std::string& path : {file, First.toStdString() + "/tree"})
        ASSERT_EQ(::utimensat(AT_FDCWD, path.c_str(), times, 0), 0);

    TransferFiles(Items(false), m_progress, {});
    EXPECT_TRUE(Read(First) == Sample());
    EXPECT_TRUE(Read(Second) == Sample());
    EXPECT_EQ(m_progress.Done, 2);
    EXPECT_EQ(m_progress.Share(), 1);
    const std::string copy = Second.toStdString() + "/tree";
    EXPECT_EQ(fs::read_symlink(copy + "/link"), "empty");
    struct stat status;
    ASSERT_EQ(::stat((copy + "/empty").c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 07777, 0640u);
    EXPECT_EQ(status.st_mtim.tv_nsec, 123'456'789);
    ASSERT_EQ(::stat(copy.c_str(), &status), 0);
    EXPECT_EQ(status.st_mtim.tv_sec, 1'000'000'000);

    EXPECT_EQ(Failure([&] { TransferFiles(Items(true), m_progress, {}); }), ErrorKind::AlreadyExists);
    EXPECT_TRUE(Read(First) == Sample());
    EXPECT_TRUE(Read(Second) == Sample());
    EXPECT_FALSE(HasHalves(Second));
}

TEST_F(FileTransfers, KeepHolesAndWhatOtherProgramsHaveNoted)
{
    Write(First, {{"tree/a", "data"}});
    const std::string file = First.toStdString() + "/tree/a", copy = Second.toStdString() + "/tree/a";
    fs::resize_file(file, 50'000'000); // more than the other disk takes
    std::ofstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(30'000'000) << "more";
    for (const std::string& path : {file, First.toStdString() + "/tree"})
        if (::setxattr(path.c_str(), "user.xdg.tags", "urgent", 6, 0) != 0)
            GTEST_SKIP() << "These disks keep no notes";
    TransferFiles({{First + "/tree", Second + "/tree", true}}, m_progress, {});
    EXPECT_EQ(m_progress.Share(), 1);
    EXPECT_EQ(fs::file_size(copy), 50'000'000u);
    std::string data(4, ' ');
    EXPECT_TRUE(std::ifstream(copy, std::ios::binary).seekg(30'000'000).read(data.data(), 4));
    EXPECT_EQ(data, "more");
    for (const std::string& path : {copy, Second.toStdString() + "/tree"})
        EXPECT_EQ(::getxattr(path.c_str(), "user.xdg.tags", data.data(), 0), 6) << path;
}

TEST_F(FileTransfers, RefuseAPipeBeforeTheFirstByte)
{
    Write(First, Sample());
    ASSERT_EQ(::mkfifo((First.toStdString() + "/tree/zzz").c_str(), 0600), 0);
    std::vector<LocalTransfer> items = Items(true);
    std::ranges::reverse(items);
    EXPECT_EQ(Failure([&] { TransferFiles(items, m_progress, {}); }), ErrorKind::Io);
    EXPECT_TRUE(Read(Second).empty());
}

TEST_F(FileTransfers, LoseNothingWhenKilled)
{
    const Tree files = Sample();
    std::minstd_rand random(1);
    std::chrono::microseconds longest = 0us;
    int halves = 0, both = 0;
    for (int round = 0; round <= 100 && !HasFailure(); round++) {
        Clear();
        Write(First, files);
        const auto start = std::chrono::steady_clock::now();
        const pid_t program = ::fork();
        if (program == 0) {
            TransferFiles(Items(true), m_progress, {});
            ::_exit(0);
        }
        if (round > 0) { // the first one tells how long it takes
            std::this_thread::sleep_for(longest * int(random() % 100) / 100);
            ::kill(program, SIGKILL);
        }
        ::waitpid(program, nullptr, 0);
        if (round == 0)
            longest = std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - start);
        ExpectAllWhole(files);
        halves += HasHalves(Second);
        both += !Read(First).empty() && !Read(Second).empty();
    }
    EXPECT_GT(halves, 0); // some were killed in the middle
    RecordProperty("halves", halves);
    RecordProperty("both", both);
}

TEST_F(FileTransfers, LoseNothingOnAFullDiskOrWhenCancelled)
{
    Tree files = Sample();
    std::minstd_rand random(1);
    for (int round = 0; round < 30 && !HasFailure(); round++) {
        Clear();
        Write(First, files);
        std::stop_source stop;
        std::jthread user([&] {
            std::this_thread::sleep_for(std::chrono::microseconds(random() % 3000));
            stop.request_stop();
        });
        const auto failure = Failure([&] { TransferFiles(Items(true), m_progress, stop.get_token()); });
        EXPECT_EQ(failure.value_or(ErrorKind::Cancelled), ErrorKind::Cancelled);
        ExpectAllWhole(files);
        EXPECT_FALSE(HasHalves(Second));
    }

    files["tree/large"].resize(20'000'000, 'l');
    Clear();
    Write(First, files);
    EXPECT_EQ(Failure([&] { TransferFiles(Items(true), m_progress, {}); }), ErrorKind::DiskFull);
    EXPECT_TRUE(Read(First) == files);
    EXPECT_TRUE(fs::is_empty(Second.toStdString()));
}

TEST_F(FileTransfers, CountNoCopyThatAFailingDiskHasLost)
{
    const std::string disk = First.toStdString() + "/stick", image = Second.toStdString() + "/image";
    fs::create_directory(disk);
    // It claims to be larger than it is, and notices only when it writes.
    const std::string make = "truncate -s 64M " + image + " && mkfs.ext4 -q " + image + " && mount -o loop " + image;
    if (std::system((make + ' ' + disk).c_str()) != 0)
        GTEST_SKIP() << "No failing disk can be made here";
    std::string large;
    large.resize(30'000'000, 'l');
    Write(First, {{"large", large}});
    EXPECT_TRUE(Failure([&] { TransferFiles({{First + "/large", First + "/stick/large"}}, m_progress, {}); }));
    EXPECT_EQ(m_progress.Done, 0);
    ::umount2(disk.c_str(), MNT_DETACH);
}

TEST_F(FileTransfers, DeleteNothingWhenNobodyWaitsAnyMore)
{
    Write(First, Sample());
    m_progress.IsLeftBehind = true;
    TransferFiles(Items(true), m_progress, {});
    EXPECT_TRUE(Read(First) == Sample());
    EXPECT_EQ(m_progress.Done, 0);
}

/// Whatever another program writes into the source while it moves is in one of the two places afterwards.
TEST_F(FileTransfers, LoseNothingThatIsWrittenMeanwhile)
{
    int kept = 0;
    for (int round = 0; round < 50 && !HasFailure(); round++) {
        Clear();
        Tree files = Sample();
        Write(First, files);
        std::jthread writer([&](const std::stop_token& stop) {
            std::minstd_rand random(unsigned(round + 1));
            while (!stop.stop_requested()) {
                auto file = std::next(files.begin(), long(random() % files.size()));
                const int handle = ::open((First.toStdString() + '/' + file->first).c_str(), O_WRONLY | O_APPEND);
                std::this_thread::sleep_for(std::chrono::microseconds(random() % 300));
                if (handle >= 0 && ::write(handle, "more", 4) == 4)
                    file->second += "more";
                ::close(handle);
            }
        });
        kept += Failure([&] { TransferFiles(Items(true), m_progress, {}); }).has_value();
        writer.request_stop();
        writer.join();
        const Tree first = Read(First), second = Read(Second);
        for (const auto& file : files)
            EXPECT_TRUE(Holds(first, file) || Holds(second, file)) << file.first;
        EXPECT_FALSE(HasHalves(First) || HasHalves(Second));
    }
    EXPECT_GT(kept, 0);
}

}
