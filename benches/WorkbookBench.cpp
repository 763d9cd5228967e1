#include "base/Files.h"
#include "benches/Figures.h"
#include "core/workbooks/Sheet.h"
#include "core/workbooks/UserShareWorkbook.h"

#include <QTemporaryDir>

#include <cstdio>

using namespace Quillmere;

static SheetTable FilledInTemplate()
{
    SheetTable table{.Rows = {{"名称", "编号", "链接", "提取码"}}};
    for (int i = 0; i < 5'000; i++)
        table.Rows.push_back({QString("混凝土结构工程施工质量验收规范 第%1部分").arg(i), QString("GB/T %1-2015").arg(i),
                              QString("https://%1/s/1AbCdEfGh%2").arg(Deployment::OfBuild().BaiduShareHost).arg(i),
                              "ab12"});
    return table;
}

int main()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.xlsx");
    ReplaceFile(path, MakeWorkbook(FilledInTemplate()));
    const UserShareWorkbook workbook(Deployment::OfBuild());
    std::vector<double> times;
    for (int run = 0; run < 20; run++) {
        const double start = Milliseconds();
        if (workbook.Read(path).size() != 5'000)
            return 1;
        times.push_back(Milliseconds() - start);
    }
    std::printf("workbook-of-5000-rows-read %.1f ms\n", Median(times));
}
