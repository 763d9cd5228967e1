#include "tests/desktop/review/Walk.h"

namespace Quillmere {

namespace {

constexpr char CloudReview[] = "--ui-test --ui-test-cloud";
constexpr char AccountReview[] = "--ui-test --ui-test-account --ui-test-badge=user";

}

#define SignedIn "account.loggedIn=true; "
#define InCenter SignedIn "click account.entry; account.phase=Ready; "
#define InSettings(tab) "click navigation.设置; click settingsTabs." tab "; settingsTabs." tab ".selected=true"
#define InDrive "click cloud.action; cloud.count=10; "
#define AsTiles InDrive "click cloud.toolbar.tile; "
#define Opened(name) "click cloud.tiles." name "; Return; "
#define Searched(text) "click search; type " text "; Return; "
#define Refreshed "click account.buttons.refresh; "

const std::vector<WalkRow>& WalkRows()
{
    static const std::vector<WalkRow> rows = {
        // The main window's library.
        {"Library", "--ui-test", "ui", "loadedCount=30; total=65; downloadEnabled=false"},
        {"LibraryWithDownloads", "--ui-test --ui-test-workspace", "ui", "loadedCount=1; rowDownloadTooltip=下载资料"},
        {"LibraryWithoutANetwork", "--ui-test", "ui",
         "loadedCount=30; click search; type UIOFFLINE; Return; retryConnection=true", "UI 验收网络故障"},
        {"LibraryOfTheRealService", "--ui-readonly-review", "ui",
         "loadedCount=30; catalogGetRequests=3; rejectedRequests=0"},
        {"NewDocuments", "--ui-test-catalog-additions", "ui",
         "loadedCount=30; click catalogTabs.资料上新; catalogAdditionsRow~建筑工程"},
        {"NoNewDocuments", "--ui-test-catalog-additions --ui-test-catalog-additions-empty", "ui",
         "catalogAdditionsNoticeTotal=0; catalogAdditionsNoticeSubmitted=false; click catalogTabs.资料上新; "
         "activeNav=资料上新; loadedCount=0"},

        // The user's own files.
        {"OwnFiles", "--ui-test --ui-test-local", "ui", "localUi.texts~尚未添加本地文件夹"},
        {"OwnFilesOnSlowDisks", "--ui-test --ui-test-local --ui-test-local-delay", "ui",
         "local.loading=true; localUi.texts~正在读取文件"},
        {"OwnFilesWithADamagedRecord", "--ui-test --ui-test-local --ui-test-settings-corrupt", "ui",
         "localUi.texts~本地资料暂时无法读取; settingsFoldersAvailable=false; local.columns=", "本地资料记录无法读取"},

        // The user's cloud drives.
        {"DrivesOfNobody", CloudReview, "ui", "cloud.title~请先登录"},
        {"Drive", CloudReview, "ui", InDrive "cloud.status=10 项"},
        {"DriveAsTiles", CloudReview, "ui", AsTiles "click cloud.tiles.8; cloud.selected~07"},
        {"DriveWithAnEmptyFolder", CloudReview, "ui", AsTiles Opened("02_空目录") "cloud.title=此文件夹为空"},
        {"DriveWithASlowFolder", CloudReview, "ui", AsTiles Opened("03_慢速目录") "cloud.title~正在读取"},
        {"DriveWithAPartMissing", CloudReview, "ui",
         AsTiles Opened("04_压力目录") "cloud.more=true; click cloud.more; cloud.moreText=重试", "Load"},
        {"DriveWithDeepFolders", CloudReview, "ui",
         AsTiles Opened("01_工程资料") Opened("设计阶段") Opened("技术资料") Opened("用于面包屑折叠的较长目录名称")
             Opened("项目归档与历史版本资料") Opened("专项技术交底与验收记录") "cloud.count=1; cloud.history=6"},
        {"DriveSearchedInPart", CloudReview, "ui", InDrive Searched("截断") "cloud.status~请缩小搜索范围"},
        {"DriveSearchedInVain", CloudReview, "ui", InDrive Searched("QV") "cloud.title=未找到文件"},
        {"DriveSearchedWithoutAService", CloudReview, "ui", InDrive Searched("请求失败") "cloud.title~暂时无法",
         "Load"},
        {"DriveToAuthorizeAgain", CloudReview, "ui", InDrive Searched("授权失效") "cloud.reauthorize=true", "Load"},
        {"QuarkDriveNotBound", CloudReview, "ui", InDrive "click cloud.quarkProvider; cloud.reauthorize=true", "Load"},
        {"QuarkDriveBeingBound", CloudReview, "ui",
         InDrive "click cloud.quarkProvider; cloud.reauthorize=true; click cloud.action; cloud.quarkAuthQrVisible=true",
         "Load"},

        // What the user has submitted.
        {"Submissions", "--ui-test --ui-test-workspace", "ui",
         "account.loggedIn=true; click submissionEntry; submissionUi.texts~1 个文件"},

        // The settings.
        {"SettingsInGeneral", "--ui-test", "ui", InSettings("通用设置")},
        {"SettingsOfFolders", "--ui-test", "ui", InSettings("本地文件夹")},
        {"SettingsOfDownloads", "--ui-test", "ui", InSettings("下载位置")},
        {"SettingsOfPrivacy", "--ui-test", "ui", InSettings("隐私与安全")},
        {"SettingsAboutTheProgram", "--ui-test", "ui", InSettings("关于Tarvane")},

        // The main window's download.
        {"DownloadFromTheLibrary", "--ui-test --ui-test-download", "ui",
         "F6; click download.buttons.tasks; download.phase=Completed; download.tickets=1; "
         "download.credentialViolations=0"},
        {"DownloadThatCostsACoupon", "--ui-test --ui-test-download --ui-test-download-coupon-required", "ui",
         "F6; download.couponDialog.texts~待实施资料; download.couponRequiredTickets=1; "
         "download.couponBalanceRequests=1"},
        {"DownloadFromTheDrive", "--ui-test --ui-test-download", "ui",
         "F7; click download.buttons.tasks; download.phase=Completed; download.transfers=1"},
        {"DownloadThatFailsOnce", "--ui-test --ui-test-download", "ui",
         "F8; click download.buttons.tasks; download.phase=Failed; download.transfers=1", "StartDownload"},
        {"DownloadWithoutASession", "--ui-test --ui-test-download", "ui",
         "F9; click download.buttons.tasks; download.phase=Failed; download.reauthorizationPrompts=1", "StartDownload"},
        {"DownloadUnderATakenName", "--ui-test --ui-test-download", "ui",
         "F10; click download.buttons.tasks; download.phase=Failed; download.transfers=1", "File exists"},
        {"DownloadWithoutAFolder", "--ui-test --ui-test-download", "ui",
         "F11; click download.buttons.tasks; download.phase=Failed; download.tickets=0", "StartDownload"},
        {"DownloadWithoutTheDrive", "--ui-test --ui-test-download", "ui",
         "F12; click download.buttons.tasks; download.phase=Failed; download.reauthorizationPrompts=1",
         "StartDownload"},

        // The main window's account: who signs in by phone, and what the account center says.
        {"SignInConfirmedLate", AccountReview, "ui", SignedIn "F1; account.phase=Authorized"},
        {"SignInCutOff", AccountReview, "ui", SignedIn "F2; account.phase=NetworkError"},
        {"SignInWithoutAService", AccountReview, "ui", SignedIn "F3; account.phase=ServiceError"},
        {"SignInWaiting", AccountReview, "ui", SignedIn "F4; account.phase=Waiting; account.qrVisible=true"},
        {"SignInConfirmed", AccountReview, "ui", SignedIn "F5; account.phase=Authorized"},
        {"SignInDenied", AccountReview, "ui", SignedIn "F8; account.phase=Denied"},
        {"SignInExpired", AccountReview, "ui", SignedIn "F9; account.phase=Expired"},
        {"SignInWithoutANetwork", AccountReview, "ui", SignedIn "F10; account.phase=NetworkError"},
        {"SignInRefused", AccountReview, "ui", SignedIn "F11; account.phase=ServiceError"},
        {"SignInLateToBegin", AccountReview, "ui", SignedIn "F12; account.phase=Waiting"},
        {"SignInCutOffAndExpired", AccountReview, "ui", SignedIn "Ctrl+Shift+F7; account.phase=Expired"},
        {"SignInRefusedAndExpired", AccountReview, "ui", SignedIn "Ctrl+Shift+F8; account.phase=Expired"},
        {"SignInLateAndExpired", AccountReview, "ui", SignedIn "Ctrl+Shift+F9; account.phase=Expired"},
        {"SignInLateAndCutOff", AccountReview, "ui", SignedIn "Ctrl+Shift+F10; account.phase=NetworkError"},
        {"AccountReady", AccountReview, "ui", InCenter "account.percent=25; account.blocked=0"},
        {"AccountWithAnEmptyDrive", AccountReview, "ui", InCenter "F2; " Refreshed "account.message~更新于"},
        {"AccountWithWrongFigures", AccountReview, "ui", InCenter "F3; " Refreshed "account.message~容量信息异常"},
        {"AccountWithoutItsDrive", AccountReview, "ui", InCenter "F4; " Refreshed "account.phase=Unavailable"},
        {"AccountToAuthorizeAgain", AccountReview, "ui",
         InCenter "F5; " Refreshed "account.phase=Reauthorize; account.needsAuthorization=true"},
        {"AccountExpired", AccountReview, "ui", InCenter "F6; " Refreshed "account.phase=SessionExpired"},
        {"AccountSlow", AccountReview, "ui", InCenter "F7; " Refreshed "account.phase=Loading"},
        {"AccountUnknown", AccountReview, "ui", InCenter "F12; " Refreshed "account.message~账户信息暂不可用"},

        // The cashier.
        {"PaymentPending", "--ui-secondary-acceptance", "payment",
         "phase=Waiting; qrVisible=true; automaticQuery=true"},
        {"PaymentOfAMembership", "--ui-secondary-acceptance --membership", "payment",
         "phase=Waiting; ui.texts~月度会员"},
        {"PaymentPaid", "--ui-secondary-acceptance --payment-state=paid", "payment", "phase=Paid; canQuery=false"},
        {"PaymentClosed", "--ui-secondary-acceptance --payment-state=closed", "payment",
         "phase=Closed; canQuery=false"},
        {"PaymentUnderReview", "--ui-secondary-acceptance --payment-state=review", "payment",
         "phase=Reviewing; canQuery=true; automaticQuery=true"},
        {"PaymentOfAnOldKind", "--ui-secondary-acceptance --payment-state=legacy", "payment",
         "phase=Unavailable; automaticQuery=false"},
        {"PaymentExpired", "--ui-secondary-acceptance --payment-state=expired", "payment",
         "phase=Expired; canQuery=true; automaticQuery=false"},
        {"PaymentExpiredJustNow", "--ui-secondary-acceptance --payment-state=expired-grace", "payment",
         "phase=Expired; automaticQuery=true"},
        {"PaymentWithABrokenCode", "--ui-secondary-acceptance --payment-state=invalid-qr", "payment",
         "phase=Unavailable; qrVisible=false"},
        {"PaymentWithoutACode", "--ui-secondary-acceptance --payment-state=missing-qr", "payment",
         "phase=Unavailable; qrVisible=false"},
        {"PaymentAskedForAndPending", "--ui-secondary-acceptance --payment-query-result=keep", "payment",
         "phase=Waiting; click ui.buttons.查询支付状态; queries=1; querying=false; phase=Waiting"},
        {"PaymentAskedForAndPaid", "--ui-secondary-acceptance --payment-query-result=paid", "payment",
         "phase=Waiting; click ui.buttons.查询支付状态; queries=1; phase=Paid"},
        {"PaymentAskedForAndUnderReview", "--ui-secondary-acceptance --payment-query-result=review", "payment",
         "phase=Waiting; click ui.buttons.查询支付状态; queries=1; phase=Reviewing"},
        {"PaymentAskedForInVain", "--ui-secondary-acceptance --payment-query-result=network", "payment",
         "phase=Waiting; click ui.buttons.查询支付状态; queries=1; phase=Network", "CouponPayment"},
        {"PaymentAskedForAndMixedUp", "--ui-secondary-acceptance --payment-query-result=mismatch", "payment",
         "phase=Waiting; click ui.buttons.查询支付状态; queries=1; phase=Network", "CouponPayment"},

        // The authorisation of a drive by phone.
        {"BaiduCodeWaiting", "--ui-account-qr-review", "qr", "phase=Waiting; qrVisible=true"},
        {"BaiduCodeDenied", "--ui-account-qr-review --qr-scenario=denied", "qr", "phase=Denied"},
        {"BaiduCodeExpired", "--ui-account-qr-review --qr-scenario=expired", "qr", "phase=Expired"},
        {"BaiduCodeCutOff", "--ui-account-qr-review --qr-scenario=poll-network", "qr", "phase=NetworkError"},
        {"BaiduCodeWithoutANetwork", "--ui-account-qr-review --qr-scenario=start-network", "qr", "phase=NetworkError"},
        {"BaiduCodeWithoutAService", "--ui-account-qr-review --qr-scenario=start-service", "qr", "phase=ServiceError"},
        {"BaiduCodeOfAnotherAccount", "--ui-account-qr-review --qr-scenario=binding-conflict", "qr",
         "phase=BindingConflict"},
        {"QuarkCodeConfirmed", "--ui-account-qr-review --qr-provider=quark", "qr",
         "phase=Authorized; credentialViolations=0"},
    };
    return rows;
}

}
