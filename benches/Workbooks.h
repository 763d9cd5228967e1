#pragma once

#include "base/Deployment.h"
#include "base/Files.h"
#include "core/workbooks/Sheet.h"

namespace Quillmere {

/// Writes a workbook with as many links as users can hand in at once.
inline void WriteFilledInTemplate(const QString& path)
{
    SheetTable table{.Rows = {{"名称", "编号", "链接", "提取码"}}};
    for (int i = 0; i < 5'000; i++)
        table.Rows.push_back({QString("混凝土结构工程施工质量验收规范 第%1部分").arg(i), QString("GB/T %1-2015").arg(i),
                              QString("https://%1/s/1AbCdEfGh%2").arg(Deployment::OfBuild().BaiduShareHost).arg(i),
                              "ab12"});
    ReplaceFile(path, MakeWorkbook(table));
}

}
