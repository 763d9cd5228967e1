/*
 * Times whole runs of two programs from start to exit and prints the client's median and its ratio
 * to that of curl.
 */
#include "benches/Figures.h"

#include <QProcess>

#include <chrono>
#include <cstdio>

using namespace Quillmere;

/// Starts the console client and `curl` alternately, each only to tell its version.
int main()
{
    struct
    {
        const char* Program;
        std::vector<double> Milliseconds = {};
    } starts[] = {{CLI_PROGRAM}, {"curl"}};
    for (int run = 0; run < 101; run++) {
        // Taking turns within a run spreads other load on the machine over both programs.
        for (auto& [program, milliseconds] : starts) {
            QProcess process;
            // Without a pipe, reading the output takes no part in the time.
            process.setStandardOutputFile(QProcess::nullDevice());
            const auto start = std::chrono::steady_clock::now();
            process.start(program, {"--version"});
            process.waitForFinished();
            const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
            milliseconds.push_back(time.count());
        }
    }
    // Of 101 times, the median is the 51st in order, so a slow first start hardly counts.
    const double own = Median(starts[0].Milliseconds), curl = Median(starts[1].Milliseconds);
    std::printf("console_start %.1f ms\nconsole_start_against_curl %.2f times\n", own, own / curl);
}
