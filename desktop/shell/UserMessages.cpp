/*
 * Words failures for the user by looking them up in constant tables. For and OwnWords first hand
 * the error to the sink, then rethrow it to learn its type; Share and ShareFailureStage only look
 * up a text. Each lookup goes through Choose, which takes the first row that fits, or else a
 * general sentence. There is no shared state that changes, so the lookups need no lock.
 */
#include "desktop/shell/UserMessages.h"

#include "base/ErrorSink.h"
#include "core/service/LibraryException.h"

#include <QStringList>

#include <algorithm>

namespace Quillmere {
namespace {

// A row holds one or more codes, separated by single spaces, that share a sentence.
struct CodesText
{
    const char* Codes;
    const char* Text;
};

// For uses these for refusals by the service. Where a row's codes span two literals, the space at
// the end of the first keeps the neighbouring codes apart; without it they would merge into one
// word that no code matches.
constexpr CodesText ServiceTexts[] = {
    {"HTTP_401 UNAUTHORIZED SESSION_EXPIRED", "登录已过期，请重新扫码登录。"},
    {"HTTP_403 FORBIDDEN", "暂时无法访问此资料。"},
    {"HTTP_404 NOT_FOUND", "资料已不存在，请刷新列表。"},
    {"HTTP_429 RATE_LIMITED", "操作频繁，请稍后再试。"},
    {"INVALID_RANGE", "无法继续下载，请重新下载。"},
    {"CHECKSUM_FAILED QUARK_INTEGRITY", "下载的文件不完整，请重新下载。"},
    {"INVALID_DOWNLOAD_TICKET DOWNLOAD_UNAVAILABLE DOWNLOAD_REJECTED UNTRUSTED_DOWNLOAD REDIRECT_LIMIT "
     "QUARK_DOWNLOAD_FAILED",
     "暂时无法下载，请稍后重试。"},
    {"DOWNLOAD_CONNECTION_FAILED DOWNLOAD_TIMEOUT", "下载连接中断，请检查网络后重试。"},
    {"DOWNLOAD_URL_EXPIRED", "下载已失效，请重试。"},
    {"DOWNLOAD_SIZE_CHANGED DOWNLOAD_VERSION_CHANGED", "文件已更新，请重新打开资料后下载。"},
    {"UPCOMING_FILTER_UNAVAILABLE", "当前服务暂不支持“即将实施”筛选。可切换到“全部状态”继续查看。"},
    {"INVALID_AUTH_FLOW", "二维码已失效，请刷新二维码。"},
    {"LOGIN_UNAVAILABLE", "暂时无法登录，请稍后重试。"},
    {"BAIDU_NOT_BOUND", "请先登录Tarvane并完成百度网盘授权。"},
    {"BAIDU_REAUTH_REQUIRED", "网盘授权已过期，请重新扫码登录。"},
    {"CLOUD_UNAVAILABLE", "暂时无法读取网盘，请稍后重试。"},
    {"CLOUD_DOWNLOAD_UNAVAILABLE", "此文件暂时无法下载，请稍后重试。"},
    {"CLOUD_ENTRY_EXPIRED", "文件列表已更新，请返回我的网盘后刷新。"},
    {"CLOUD_INVALID_DESTINATION", "不能移动或复制到自身或子目录，请选择其他位置。"},
    {"CLOUD_INSUFFICIENT_SPACE", "本地临时盘空间不足。请释放空间，或在设置中更换下载目录后重试。"},
    {"CLOUD_SEARCH_LIMIT", "请缩小搜索范围。"},
    {"CLOUD_WRITE_REJECTED UPLOAD_REJECTED QUARK_WRITE_REJECTED", "网盘未接受操作，请检查同名项目或目录权限。"},
    {"CLOUD_WRITE_SCOPE", "百度仅允许管理Tarvane授权目录内的文件，请进入Tarvane文件夹后操作。"},
    {"UPLOAD_APP_SCOPE", "百度上传仅支持应用授权目录，请选择 apps 下本应用的目录。"},
    {"UPLOAD_ROOT_UNAVAILABLE", "暂时无法准备百度上传目录，请点击百度网盘重试。"},
    {"UPLOAD_UNAVAILABLE", "暂时无法获取上传地址，请稍后重试。"},
    {"UPLOAD_UNCERTAIN", "上传结果尚未确认，请先核对网盘文件，勿重复提交。"},
    {"UPLOAD_PART_CHECK_FAILED", "百度分片校验未通过，未提交上传完成；缓存已保留，可重试当前任务。"},
    {"UPLOAD_PART_INVALID_RESPONSE", "百度分片响应格式异常，未提交上传完成；缓存已保留，可重试当前任务。"},
    {"QUARK_DISABLED", "服务器尚未开放夸克网盘。"},
    {"QUARK_REAUTH_REQUIRED", "夸克账号尚未绑定或授权已失效，请绑定或重新授权。"},
    {"QUARK_REFRESH_PENDING", "正在更新夸克授权，请稍后重试。"},
    {"QUARK_REFRESH_UNCERTAIN", "夸克授权更新结果未确认，请重新授权；文件任务仍保留。"},
    {"QUARK_RATE_LIMITED", "夸克操作较频繁，请稍后再试。"},
    {"QUARK_FILE_CHANGED", "网盘文件已变化，请刷新目录后重新下载。"},
    {"QUARK_INVALID_NAME", "网盘文件名称无法安全保存到电脑，请先调整名称。"},
    {"QUARK_NAME_CONFLICT", "文件名称在电脑上发生冲突，下载已停止，未覆盖文件。"},
    {"QUARK_DIRECTORY_LIMIT", "文件夹层级过深或项目过多，请分批下载子文件夹。"},
    {"QUARK_UNCERTAIN", "目标目录中尚未核实上传文件，任务与缓存已保留；可稍后再次核验。"},
    {"QUARK_TRANSFER_INTERRUPTED", "上传中断，请先核对网盘文件，再重新上传。"},
    {"QUARK_UNRESOLVED_OPERATION", "夸克有尚未核实的历史任务，当前文件尚未确认上传完成。"},
};

// Only Share reads this table. A share code that reaches For instead gets the general sentence for
// refusals.
constexpr CodesText ShareTexts[] = {
    {"BAIDU_SHARE_BINDING_CHANGED", "百度账号已变更，请重新配置分享链接识别。"},
    {"QUARK_SHARE_BINDING_CHANGED", "夸克账号已变更，请重新配置分享链接识别。"},
    {"BAIDU_SHARE_ACCESS_REQUIRED QUARK_SHARE_ACCESS_REQUIRED",
     "分享需要提取码、已失效或受访问限制，请检查分享及提取码。"},
    {"BAIDU_SHARE_FILE_CHANGED", "分享文件已变化，请核对原任务中的文件信息。"},
    {"BAIDU_SHARE_DISK_SPACE QUARK_SHARE_DISK_SPACE", "本机可用空间不足，请释放空间或更改下载位置。"},
    {"BAIDU_SHARE_INTEGRITY BAIDU_SHARE_INCOMPLETE BAIDU_SHARE_INVALID_RANGE",
     "下载文件未通过完整性检查，请核对原任务后重试下载。"},
    {"BAIDU_SHARE_PENDING QUARK_SHARE_PENDING", "核验仍在等待，原有任务记录已保留，可稍后继续核验。"},
    {"QUARK_SHARE_LEGACY_PATH_CONFLICT", "原任务的本地下载位置存在同名冲突，请先核对文件。"},
};

struct KindText
{
    ErrorKind Kind;
    const char* Text;
};

// For failures that neither come from the service nor carry a message for the user. Several kinds
// may share a sentence, as Network and TimeOut do. A kind without a row gets the caller's
// `otherwise`.
constexpr KindText KindTexts[] = {
    {ErrorKind::AccessDenied, "无法访问此位置，请选择有访问权限的文件夹。"},
    {ErrorKind::NotFound, "文件或文件夹已移动或删除，请刷新列表。"},
    {ErrorKind::PathTooLong, "文件路径过长，请缩短名称或选择较近的文件夹。"},
    {ErrorKind::DiskFull, "磁盘空间不足，请释放空间或更改下载位置。"},
    {ErrorKind::Network, "连接失败，请检查网络后重试。"},
    {ErrorKind::TimeOut, "连接失败，请检查网络后重试。"},
    {ErrorKind::Argument, "名称或路径无效，请检查后重试。"},
    {ErrorKind::Io, "无法读写文件，请检查文件是否被占用，以及磁盘剩余空间。"},
    {ErrorKind::AlreadyExists, "无法读写文件，请检查文件是否被占用，以及磁盘剩余空间。"},
    {ErrorKind::InUse, "无法读写文件，请检查文件是否被占用，以及磁盘剩余空间。"},
    {ErrorKind::System, "无法完成文件操作，请检查文件是否仍存在并重试。"},
};

struct StageText
{
    const char* Stages;
    std::optional<bool> InLocalPrecheck; ///< absent holds for both
    std::optional<bool> DownloadsLocally;
    const char* Text;
};

// "cloud_saved" has two rows: with a local download the text says that this part is unfinished,
// without one it doesn't mention it. "ready" outside the local precheck fits no row and gets the
// general sentence of ShareFailureStage.
constexpr StageText StageTexts[] = {
    {"access_required inspecting", {}, {}, "分享尚未完成解析或访问检查，请检查下方提示后继续原任务。"},
    {"ready folder_created", true, {}, "尚未开始转存。请检查下方本地预检提示后继续原任务。"},
    {"cloud_saved", {}, true, "网盘转存已完成，本地下载未完成。请检查下方原因后继续原任务。"},
    {"cloud_saved", {}, false, "网盘转存已完成。请检查下方提示后继续处理。"},
    {"blocked failed", {}, {}, "网盘转存未完成，请检查下方提示后继续原任务。"},
};

// Compares whole words, case included: DOWNLOAD_UNAVAILABLE doesn't fit a row that only has
// CLOUD_DOWNLOAD_UNAVAILABLE. An empty word fits no row of these tables.
bool Names(const char* words, const QString& word)
{
    return QString(words).split(' ').contains(word);
}

QString Choose(const auto& table, const auto& fits, const QString& otherwise)
{
    const auto found = std::ranges::find_if(table, fits);
    return found == std::end(table) ? otherwise : found->Text;
}

QString ForCode(const auto& table, const QString& code, const char* otherwise)
{
    return Choose(table, [&](const CodesText& row) { return Names(row.Codes, code); }, otherwise);
}

// The order matters: a refusal by the service is worded by its code, even if it also counts as
// meant for the user. Next come messages written for the user, and only then the kind of failure.
QString TextOf(const Exception& failure, const QString& otherwise)
{
    if (const auto* refusal = dynamic_cast<const LibraryException*>(&failure))
        return ForCode(ServiceTexts, refusal->Code, "暂时无法完成操作，请稍后重试。");
    if (failure.IsForUser())
        return failure.Message();
    return Choose(KindTexts, [&](const KindText& row) { return row.Kind == failure.Kind(); }, otherwise);
}

}

// `error` must hold an exception, as rethrowing a null pointer is undefined. Exceptions of foreign
// types get `otherwise` alone.
QString UserMessages::For(const std::exception_ptr& error, const char* operation, const QString& otherwise)
{
    ReportError(error, operation, false);
    try {
        std::rethrow_exception(error);
    } catch (const Exception& failure) {
        // The item, such as a file's name, goes in front: "a.pdf" on a full disk gives
        // "a.pdf：磁盘空间不足，…". Simplifying turns line breaks into spaces, which keeps the name on one
        // line.
        const QString item = failure.Item().simplified();
        return (item.isEmpty() ? "" : item + "：") + TextOf(failure, otherwise);
    } catch (...) {
        return otherwise;
    }
}

// Shows the service's message unchanged, without a table and without the item in front. As in For,
// `error` must not be null.
QString UserMessages::OwnWords(const std::exception_ptr& error, const char* operation, const QString& otherwise)
{
    ReportError(error, operation, false);
    try {
        std::rethrow_exception(error);
    } catch (const LibraryException& refusal) {
        return refusal.Message();
    } catch (...) {
        return otherwise;
    }
}

// Doesn't hand the error to the sink, unlike For and OwnWords.
QString UserMessages::Share(const LibraryException& error)
{
    return ForCode(ShareTexts, error.Code, "分享处理未完成，请检查分享链接和网盘授权。");
}

QString UserMessages::ShareFailureStage(const QString& stage, bool inLocalPrecheck, bool downloadsLocally)
{
    const auto fits = [&](const StageText& row) {
        // An absent condition is replaced by the very value it is compared with, so it holds for
        // both.
        return Names(row.Stages, stage) && row.InLocalPrecheck.value_or(inLocalPrecheck) == inLocalPrecheck &&
               row.DownloadsLocally.value_or(downloadsLocally) == downloadsLocally;
    };
    return Choose(StageTexts, fits, "网盘操作结果尚未确认。请先核验原任务，不要重复提交。");
}

}
