#include "core/workbooks/BaiduShareExcel.h"

#include "base/Files.h"
#include "core/workbooks/Sheet.h"

namespace Quillmere::BaiduShareExcel {

void Write(const QString& path, const std::vector<BaiduShareExportRow>& rows)
{
    SheetTable table{
        .Name = "百度批量分享",
        .Widths = {{1, 38}, {1, 18}, {1, 72}, {1, 12}, {1, 24}, {1, 12}, {1, 46}},
        .Rows = {{"文件名称", "处理状态", "分享链接", "提取码", "有效期至（本地时间）", "尝试次数", "失败原因"}},
        .HasFilter = true};
    for (const BaiduShareExportRow& row : rows)
        table.Rows.push_back(
            {row.Name, row.Status, row.Link, row.Code, row.Expires, QString::number(row.Attempts), row.Error});
    ReplaceFile(path, MakeWorkbook(table));
}

}
