/*
 * Checks the texts that users get for errors and for share imports that stopped halfway.
 * UserMessages::For turns an exception into advice and reports it to the error sink, so the first
 * test replaces the sink and counts the reports as well. Share and ShareFailureStage work from a
 * code or a stage and are checked on their own.
 */
#include "desktop/shell/UserMessages.h"

#include "base/ErrorSink.h"
#include "core/service/LibraryException.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

constexpr auto ServiceUnfinished = "暂时无法完成操作，请稍后重试。";
constexpr auto NoFileAccess = "无法读写文件，请检查文件是否被占用，以及磁盘剩余空间。";

TEST(UserMessages, TellWhatTheUserCanDo)
{
    QStringList reports;
    SetErrorSink([&](std::exception_ptr, const char* module, bool isUnhandled) {
        // The suffix would show up in the final comparison if a handled error were reported as
        // unhandled.
        reports << module + QString(isUnhandled ? " unhandled" : "");
    });
    // The service's own words are in none of the expected texts: the code alone decides.
    const auto service = [](const QString& code) {
        return std::make_exception_ptr(LibraryException(code, "服务器说了别的"));
    };
    // The detail holds a path, which must not reach the user.
    const auto local = [](ErrorKind kind) { return std::make_exception_ptr(Exception(kind, "/home/u: detail")); };
    // Codes must match exactly: "http_401" in lower case and two codes joined by a blank both get
    // the general text. An error made with ForUser keeps its words, other local ones go by their
    // kind, and exceptions from elsewhere, such as bad_alloc, get the last resort.
    const std::pair<std::exception_ptr, const char*> cases[] = {
        {service("HTTP_401"), "登录已过期，请重新扫码登录。"},
        {service("REDIRECT_LIMIT"), "暂时无法下载，请稍后重试。"},
        {service("http_401"), ServiceUnfinished},
        {service("HTTP_500"), ServiceUnfinished},
        {service({}), ServiceUnfinished},
        {service("INVALID_DOWNLOAD_TICKET DOWNLOAD_UNAVAILABLE"), ServiceUnfinished},
        {std::make_exception_ptr(Exception::ForUser(ErrorKind::Io, "目标文件夹已有同名项目。")),
         "目标文件夹已有同名项目。"},
        {local(ErrorKind::InUse), NoFileAccess},
        {local(ErrorKind::NotFound), "文件或文件夹已移动或删除，请刷新列表。"},
        {local(ErrorKind::DiskFull), "磁盘空间不足，请释放空间或更改下载位置。"},
        {local(ErrorKind::TimeOut), "连接失败，请检查网络后重试。"},
        {local(ErrorKind::Cancelled), "操作未完成，请重试。"},
        {std::make_exception_ptr(std::bad_alloc()), "操作未完成，请重试。"},
    };
    for (const auto& [error, message] : cases)
        EXPECT_EQ(UserMessages::For(error, "Test"), message);
    try {
        // Concerning puts the name of the file before the message. The line break in it becomes a
        // blank, so the message stays on one line.
        Concerning("资料/\na.pdf", [&] { std::rethrow_exception(service("QUARK_NAME_CONFLICT")); });
    } catch (const std::exception&) {
        EXPECT_TRUE(UserMessages::For(std::current_exception(), "Test").startsWith("资料/ a.pdf：文件名称"));
    }
    // One report for each of the 13 rows and one for the error above, 14 in all, each under the
    // module's name alone.
    EXPECT_EQ(reports, QStringList(std::size(cases) + 1, "Test"));
    // The sink above refers to the local list, so it has to be replaced before the list goes.
    SetErrorSink([](std::exception_ptr, const char*, bool) {});
}

TEST(UserMessages, TellHowFarAShareImportCame)
{
    const auto share = [](const char* code) { return UserMessages::Share(LibraryException(code, "x")); };
    EXPECT_EQ(share("QUARK_SHARE_DISK_SPACE"), "本机可用空间不足，请释放空间或更改下载位置。");
    EXPECT_EQ(share("QUARK_SHARE_INTEGRITY"), "分享处理未完成，请检查分享链接和网盘授权。");

    struct Case
    {
        const char* Stage;
        bool InLocalPrecheck;
        bool DownloadsLocally;
        const char* Beginning;
    };
    // After "folder_created" the precheck tells whether anything was sent: during it nothing was,
    // later the outcome is open. After "cloud_saved" only a download to this computer can be
    // unfinished. An empty stage counts as unconfirmed even during the precheck.
    const Case cases[] = {
        {"inspecting", false, true, "分享尚未完成解析"},
        {"folder_created", true, true, "尚未开始转存。"},
        {"folder_created", false, true, "网盘操作结果尚未确认。"},
        {"cloud_saved", false, true, "网盘转存已完成，本地下载未完成。"},
        {"cloud_saved", true, false, "网盘转存已完成。"},
        {"failed", false, false, "网盘转存未完成"},
        {"", true, true, "网盘操作结果尚未确认。"},
    };
    for (const Case& one : cases) {
        const QString text = UserMessages::ShareFailureStage(one.Stage, one.InLocalPrecheck, one.DownloadsLocally);
        // The full stop in "网盘转存已完成。" matters, as without it the row would also accept the text
        // about an unfinished download.
        EXPECT_TRUE(text.startsWith(one.Beginning)) << one.Stage << ": " << text.toStdString();
    }
}

}
}
