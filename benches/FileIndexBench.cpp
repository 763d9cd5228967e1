/*
 * Builds a large tree of empty files and measures the file index on it: the first reading,
 * searches, and how soon changes show up. Index pairs a FileIndex with the thread that runs it,
 * and each measurement makes a new one. The changes come last because they rename a folder that
 * the searches look for. Reading is set against find, and searches against plocate where that is
 * installed.
 */
#include "benches/Figures.h"
#include "core/local/FileIndex.h"

#include <QDir>
#include <QFile>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <cstdio>
#include <random>
#include <thread>

#include <fcntl.h>
#include <malloc.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Quillmere;
using namespace std::chrono_literals;

namespace {

constexpr int FolderCount = 20'000;
constexpr int FilesInFolder = 50;

/// Documents in folders by field and year, as an engineer's disk has them. They were changed at different times.
void MakeFiles(const QString& root)
{
    const char* const fields[] = {"建筑工程", "电力", "机械", "城市轨道交通", "环境保护"};
    const char* const titles[] = {"混凝土结构工程施工质量验收规范", "工业阀门 压力试验", "Quality management systems",
                                  "钢结构设计标准 条文说明", "数据接口规范 第2部分：传输协议与报文格式"};
    // Repeated entries weight the choice: a third of the files end in pdf, a sixth in PDF.
    const char* const extensions[] = {"pdf", "pdf", "PDF", "docx", "xlsx", "dwg"};
    // The fixed seed gives the same sequence of numbers in every run, which keeps results
    // comparable.
    std::mt19937 random(1);
    for (int folder = 0; folder < FolderCount; ++folder) {
        // The field changes with each folder and the year with every fifth. Folder 7 gets the
        // third field and 2000 + 7 / 5 % 25 = 2001; at folder 125 the years start again. Each pair
        // of field and year thus has 160 folders.
        const QString path =
            QString("%1/%2/%3/项目 %4").arg(root, fields[folder % 5]).arg(2000 + folder / 5 % 25).arg(folder);
        QDir().mkpath(path);
        for (int i = 0; i < FilesInFolder; ++i) {
            const QString name = QString("GB %1-%2 %3.%4")
                                     .arg(10'000 + random() % 80'000)
                                     .arg(2000 + random() % 25)
                                     .arg(titles[random() % 5], extensions[random() % 6]);
            // A name drawn twice in a folder simply opens the same file again.
            const int file = ::open(QFile::encodeName(path + '/' + name), O_CREAT | O_WRONLY | O_CLOEXEC, 0644);
            // Between 1.0 and 1.7 billion seconds after the epoch.
            const timespec changed{time_t(1'000'000'000 + random() % 700'000'000), 0};
            const timespec times[] = {changed, changed};
            ::futimens(file, times);
            ::close(file);
        }
    }
}

double MillisecondsOf(const std::function<void()>& action)
{
    const double start = Milliseconds();
    action();
    return Milliseconds() - start;
}

// Includes the start of the process. Its output is discarded, so that no pipe slows it down.
double MillisecondsOf(const QString& program, const QStringList& arguments)
{
    QProcess process;
    process.setStandardOutputFile(QProcess::nullDevice());
    return MillisecondsOf([&] {
        process.start(program, arguments);
        process.waitForFinished(-1);
    });
}

double Megabytes()
{
    QFile status("/proc/self/statm");
    status.open(QIODevice::ReadOnly);
    return status.readAll().split(' ')[1].toDouble() * double(::sysconf(_SC_PAGESIZE)) / 1e6;
}

/// An index that is followed.
class Index
{
public:
    // The default limit equals the one given to plocate, so both may stop after as many hits.
    FoundFiles Search(const QString& folder, const QString& text, int limit = 500)
    {
        return m_index.Search({.AddedFolders = {folder}, .Text = text, .Limit = limit}, {});
    }

private:
    // Must stay before the thread. The thread starts once the index exists, and on destruction it
    // is stopped and joined before the index goes.
    FileIndex m_index{{}, {.FirstReading = 10min, .LaterReadings = 1min}};
    std::jthread m_thread{[this](const std::stop_token& stop) { m_index.Run(stop); }};
};

void Print(const std::string& name, double value, const char* unit = "ms")
{
    std::printf("%s %.1f %s\n", name.c_str(), value, unit);
    // The bench runs long, so each figure is shown at once even when the output goes to a file.
    std::fflush(stdout);
}

/// Measures reading all folders, in turns with `find`, so that both get the same share of a busy machine.
void MeasureReading(const QString& root)
{
    std::vector<double> readings, finds;
    double memory = 0;
    for (int i = 0; i < 5; ++i) {
        // Printing the time of change makes find look up each file's metadata rather than its name
        // alone.
        finds.push_back(MillisecondsOf("find", {root, "-type", "f", "-printf", "%T@ %p\\n"}));
        ::malloc_trim(0);
        // Freed memory has just been handed back to the system, so the new index can't hide its
        // growth in leftovers of the previous one.
        const double before = Megabytes();
        Index index;
        // The text matches no file, so hardly any of the time goes into collecting results.
        readings.push_back(MillisecondsOf([&] { index.Search(root, "nothing has this name"); }));
        memory = std::max(memory, Megabytes() - before);
    }
    Print("file_index_first_reading", Median(readings));
    Print("find", Median(finds));
    Print("file_index_memory", memory, "MB");
}

void MeasureSearches(const QString& root)
{
    // It has an index of all paths on the disk. Not every machine has it.
    const bool hasOther = !QStandardPaths::findExecutable("plocate").isEmpty();
    // Lies beside the root, not in it, so the index doesn't find it.
    const QString database = root + ".db";
    if (hasOther)
        MillisecondsOf("updatedb", {"-l", "0", "-o", database, "-U", root, "--prune-bind-mounts", "no"});
    Index index;
    // Gets the first reading out of the way, so that the searches below are measured on a filled
    // index.
    index.Search(root, {});
    // They range from no hit to every file. The last one spans two folder names and fits 160
    // folders of 50 files, far above the limit.
    for (const QString& text : {"nothing has this name", "gb 5", "规范", "pdf", "", "电力/2003"}) {
        std::vector<double> searches, others;
        size_t count = 0;
        for (int i = 0; i < 31; ++i) {
            searches.push_back(MillisecondsOf([&] { count = index.Search(root, text).Files.size(); }));
            if (hasOther)
                others.push_back(MillisecondsOf("plocate", {"-d", database, "-i", "-l", "500", text}));
        }
        // The count is that of the hits returned, at most 500: "gb 5" with 500 hits becomes
        // gb_5_500_hits.
        const std::string name = QString(text).replace(' ', '_').toStdString() + '_' + std::to_string(count) + "_hits";
        Print("file_index_search_" + name, Median(searches));
        if (hasOther)
            Print("plocate_" + name, Median(others));
    }
    Print("file_index_search_20000_hits", MillisecondsOf([&] { index.Search(root, {}, 20'000); }));
}

/// Measures the time from a change on the disk to the answer that shows it.
void MeasureChanges(const QString& root)
{
    Index index;
    index.Search(root, {});
    const auto measure = [&](const char* name, const QString& text, const std::function<void()>& change) {
        // The time covers the change itself and the searches repeated until one finds it. The text
        // must therefore match nothing beforehand, and the change must make it match, or the loop
        // has no end.
        Print(name, MillisecondsOf([&] {
                  change();
                  while (index.Search(root, text).Files.empty())
                      ;
              }));
    };
    // The three steps build on each other: the second renames the file made here, and the third
    // looks for that file under its folder's new name. The temporary QFile closes the file before
    // the searches begin.
    measure("file_index_new_file", "new.pdf", [&] { QFile(root + "/电力/new.pdf").open(QIODevice::WriteOnly); });
    measure("file_index_renamed_file", "renamed.pdf",
            [&] { QFile::rename(root + "/电力/new.pdf", root + "/电力/renamed.pdf"); });
    // One rename changes the paths of about 200,000 files, as a fifth of the 20,000 folders lie
    // below it.
    measure("file_index_renamed_folder", "电网/renamed.pdf", [&] { QFile::rename(root + "/电力", root + "/电网"); });
}

}

/// How soon an index of 1,000,000 files answers, beside the system's own tools.
int main()
{
    const QTemporaryDir folder(BUILD_FOLDER "/file-index-bench-XXXXXX");
    const QString root = folder.filePath("资料");
    MakeFiles(root);
    MeasureReading(root);
    MeasureSearches(root);
    MeasureChanges(root);
}
