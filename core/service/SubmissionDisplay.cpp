#include "core/service/SubmissionDisplay.h"

#include <algorithm>
#include <iterator>

namespace Quillmere::SubmissionDisplay {

QString Status(const QString& code)
{
    static constexpr struct
    {
        const char* Code;
        const char* Text;
    } Texts[] = {
        {"created", "等待上传"},          {"uploading", "上传中"},
        {"creating", "确认上传中"},       {"pending_review", "已提交，待处理"},
        {"content_review", "待内容核对"}, {"approved", "审核通过待转入"},
        {"moving", "移动待核对"},         {"moved", "已移动待入库"},
        {"published", "已发布"},          {"duplicate", "已收录（重复内容）"},
        {"rejected", "已退回"},
    };
    const auto found = std::ranges::find(Texts, code, [](const auto& row) { return QString(row.Code); });
    return found == std::end(Texts) ? "处理中" : found->Text;
}

}
