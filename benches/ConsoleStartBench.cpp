#include <QProcess>

#include <algorithm>
#include <chrono>
#include <cstdio>

/// Starts the console client and `curl` alternately, each only to tell its version.
int main()
{
    struct
    {
        const char* Program;
        std::vector<double> Milliseconds = {};
    } starts[] = {{CLI_PROGRAM}, {"curl"}};
    for (int run = 0; run < 101; run++) {
        for (auto& [program, milliseconds] : starts) {
            QProcess process;
            process.setStandardOutputFile(QProcess::nullDevice());
            const auto start = std::chrono::steady_clock::now();
            process.start(program, {"--version"});
            process.waitForFinished();
            const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
            milliseconds.push_back(time.count());
        }
    }
    for (auto& start : starts)
        std::ranges::sort(start.Milliseconds);
    const double own = starts[0].Milliseconds[50], curl = starts[1].Milliseconds[50];
    std::printf("console_start %.1f ms\nconsole_start_against_curl %.2f times\n", own, own / curl);
}
