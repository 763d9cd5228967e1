/*
 * Reads the same 5,000-row workbook twenty times without any window and prints the median time.
 */
#include "benches/Figures.h"
#include "benches/Workbooks.h"
#include "core/workbooks/UserShareWorkbook.h"

#include <QTemporaryDir>

#include <cstdio>

using namespace Quillmere;

int main()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.xlsx");
    WriteFilledInTemplate(path);
    const UserShareWorkbook workbook(Deployment::OfBuild());
    std::vector<double> times;
    for (int run = 0; run < 20; run++) {
        const double start = Milliseconds();
        // A wrong number of rows ends the program with 1 before a figure is printed.
        if (workbook.Read(path).size() != 5'000)
            return 1;
        times.push_back(Milliseconds() - start);
    }
    std::printf("workbook-of-5000-rows-read %.1f ms\n", Median(times));
}
