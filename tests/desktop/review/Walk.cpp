/*
 * Holds the table of walks through the program: each row pairs the switches to start with and the
 * window whose file is read with a script of steps in one string. A script mixes actions, such as
 * clicks, keys and typed text, with states written as a name and a value, joined by = or ~. The
 * steps are parted by semicolons and depend on their order, as a state between two actions marks
 * what the first must have led to before the second makes sense. The macros hold beginnings that
 * many rows share, and the compiler joins them with the literals beside them into one string.
 */
#include "tests/desktop/review/Walk.h"

namespace Quillmere {

namespace {

// Rows pass this as their whole switch string. It is an array and not a literal, so nothing can be
// joined to it by writing a literal beside it; a row that needs one more switch has to spell out
// all of them or use a macro, as CouponReview is.
constexpr char CloudReview[] = "--ui-test --ui-test-cloud";
// The badge is part of the string, so the rows for other badges, such as admin or member, write
// their switches in full. A change of the first two switches here has to be repeated there.
constexpr char AccountReview[] = "--ui-test --ui-test-account --ui-test-badge=user";
// Used by the rows News and Notice only. LibraryWithDownloads, Submissions and EarlierSubmissions
// write out the same two switches themselves, and SharesOfUsers adds a third to them, so an edit
// here does not reach those rows.
constexpr char WorkspaceReview[] = "--ui-test --ui-test-workspace";
// Goes without --ui-test, and its rows read state.json instead of the main window's "ui". No
// --review-output is given here, unlike in UserShareUploadReviewTest.
constexpr char UploadReview[] = "--ui-user-share-upload-review";

}

// A macro and not a constant, because only literals that stand side by side are joined by the
// compiler. It ends with a semicolon and a space, so that the next step can follow directly;
// without them the two would run together into one.
#define SignedIn "account.loggedIn=true; "
// Being signed in comes before the click on the entry, and the center has to be Ready before a row
// goes on. The rows that then press a key and refresh can expect a phase like Unavailable or
// SessionExpired, knowing that it was not there at the start.
#define InCenter SignedIn "click account.entry; account.phase=Ready; "
// Unlike the other macros for steps, this one ends without a separator. The settings rows can stop
// here, while a row that goes on must begin its literal with "; ", as NoImportsIntoQuark does. For
// 下载位置 it gives "click navigation.设置; click settingsTabs.下载位置; settingsTabs.下载位置.selected=true".
// The argument must be a literal. The spaces around tab matter too: a name right behind a closing
// quote is read as the suffix of that literal, and the argument would not be put in.
#define InSettings(tab) "click navigation.设置; click settingsTabs." tab "; settingsTabs." tab ".selected=true"
// Before the click the drive asks the user to sign in, which the row DrivesOfNobody shows. The
// count of 10 means that the folder has been listed, so that the steps after it find their
// entries. If the fixture's top folder gets another entry, this number has to change, and with it
// the status "10 项" in the row Drive.
#define InDrive "click cloud.action; cloud.count=10; "
// The view is switched only once the ten entries are there. Steps that name cloud.tiles need this
// view, so the rows with Opened all start from here.
#define AsTiles InDrive "click cloud.toolbar.tile; "
// The click picks the tile and Return opens it. The argument is the name of a folder or a number,
// as in Opened("6"), where opening leads to a completed download. Nothing here waits for the
// folder to be listed, so a row adds the state it needs. Several in a row go deeper:
// DriveWithDeepFolders opens six folders, one inside the other, and then expects cloud.history=6.
#define Opened(name) "click cloud.tiles." name "; Return; "
// Leaves the wait for the result to the row, because the results differ: a title when nothing is
// found, cloud.loading=true for a slow search, cloud.reauthorize=true for a refused one.
// DriveWithALateFolder puts cloud.count=1 behind it, so that it opens a tile of the result and not
// one of the folder listed before. The spaces around text are needed here as well.
#define Searched(text) "click search; type " text "; Return; "
// Stands behind a function key in each of its rows. The key sets what the next request will meet,
// and this click makes the request, so the other order would ask too early. "F4; " before it, for
// example, leads to account.phase=Unavailable.
#define Refreshed "click account.buttons.refresh; "
// These are switches and not steps, hence no semicolon. It is a macro so that rows can add to it,
// and what they add has to begin with a space: " --history-records=45" stays a switch of its own,
// while without the space it would become the tail of --ui-coupon-history-review.
#define CouponReview "--ui-secondary-acceptance --coupon-center --ui-coupon-history-review"
// The key comes first, since it settles what the click on the button will get: F1 gives a workbook
// that can be submitted, F3 a damaged one, F4 a cancelled choice. InWorkbook("F1") becomes "F1;
// click ui.buttons.导入 Excel; ". The import may still be running after that, so a row that submits
// waits for canSubmit=true before its next click.
#define InWorkbook(choice) choice "; click ui.buttons.导入 Excel; "
// Shift+F10 is the usual key for a context menu, so the item is sought in the menu of whatever is
// selected at that moment. After InDrive alone no step has picked an entry, which suits 新建文件夹 and
// 上传文件; an item for one file needs OfFile before it.
#define Chosen(item) "Shift+F10; choose " item "; "
// The path is typed into the file dialog and taken with Return. It names a file that Unix systems
// have, so the walk needs no file of its own, but it ties these rows to such a system. They go on
// once localUpload.open is true, and still have to wait for the confirm button to be enabled
// before they click it.
#define InUpload InDrive Chosen("上传文件") "type /etc/passwd; Return; localUpload.open=true; "
// Starts in the first drive, with its 10 entries, and changes to the other provider, which first
// asks for authorisation. Only after that state does the click on cloud.action bind the drive. The
// count of 2 cannot be mistaken for the earlier list of 10, so it proves that the new drive is
// shown. QuarkDriveNotBound and QuarkDriveBeingBound write the first steps themselves because they
// stop on the way.
#define InQuark InDrive "click cloud.quarkProvider; cloud.reauthorize=true; click cloud.action; cloud.count=2; "
// Repeats the steps of AsTiles and then picks one tile, without Return, so that the file is
// selected but not opened. The menu item for the transfer in Chosen then applies to this file.
// Another order of entries in the fixture would put a different one under the number 4.
#define OfFile InDrive "click cloud.toolbar.tile; click cloud.tiles.4; "

// Gives the same table at each call, by reference and without a copy. It lives until the program
// ends, so callers may keep references to its rows.
const std::vector<WalkRow>& WalkRows()
{
    // Built at the first call, which C++ guarantees to happen once even with several threads. A
    // row has a name, switches, the word for the file to read and the steps, which may be empty,
    // as in CouponsMissing. Some rows have a fifth string, mostly those that lead to a failure.
    // Rows may share their switches and differ only in where they stop: ImportIntoBaidu ends at
    // 等待核验, ImportIntoBaiduCompleted at 已完成. Where a row clicks "next" twice, the page number
    // stands between the clicks, so that the second one meets the new page.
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
        {"News", WorkspaceReview, "ui", "click catalogTabs.标准资讯; standardUpdatesUi.texts~共 2 条"},
        {"SharesOfUsers", "--ui-test --ui-test-workspace --ui-user-shares-review", "ui", "userSharesUi.texts~共 2 条"},
        {"Notice", WorkspaceReview, "ui", "loadedCount=1; Ctrl+Shift+F8; phase3c.noticeKind=Information"},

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
        {"DriveSearchedSlowly", CloudReview, "ui", InDrive Searched("慢查询") "cloud.loading=true"},
        {"DriveWithALateFolder", CloudReview, "ui",
         AsTiles Searched("递归第三层") "cloud.count=1; " Opened("技术资料") "cloud.loading=true"},
        {"DriveWithANewFolderUnconfirmed", CloudReview, "ui",
         InDrive Chosen("新建文件夹") "type 原创视觉验收待核验目录; Return; see 操作结果待核验", "Remote"},
        {"DriveDownloaded", CloudReview, "ui",
         AsTiles Opened("6") "cloudDownloadState=completed; cloudCredentialViolations=0"},
        {"DriveSearchedWithoutAService", CloudReview, "ui", InDrive Searched("请求失败") "cloud.title~暂时无法",
         "Load"},
        {"DriveToAuthorizeAgain", CloudReview, "ui", InDrive Searched("授权失效") "cloud.reauthorize=true", "Load"},
        {"QuarkDriveNotBound", CloudReview, "ui", InDrive "click cloud.quarkProvider; cloud.reauthorize=true", "Load"},
        {"QuarkDriveBeingBound", CloudReview, "ui",
         InDrive "click cloud.quarkProvider; cloud.reauthorize=true; click cloud.action; cloud.quarkAuthQrVisible=true",
         "Load"},
        {"QuarkDrive", CloudReview, "ui", InQuark, "Load"},
        {"QuarkDriveWithANewFolderUnconfirmed", CloudReview, "ui",
         InQuark Chosen("新建文件夹") "type 原创夸克视觉待核验; Return; see 结果待核验", "Load"},
        {"QuarkDriveWithoutItsNewFolder", CloudReview, "ui",
         InQuark Chosen("新建文件夹") "type 原创夸克视觉失败; Return; see 任务状态", "Load"},

        // Files on their way into the drives.
        {"UploadIntoBaidu", CloudReview, "ui", InUpload "localUpload.buttons.confirm.enabled=true"},
        {"UploadCompleted", CloudReview, "ui",
         InUpload "localUpload.buttons.confirm.enabled=true; click localUpload.buttons.confirm; "
                  "localUpload.status~上传完成"},
        {"UploadIntoQuark", CloudReview, "ui",
         InUpload "click localUpload.buttons.quark; localUpload.buttons.confirm.enabled=true"},
        {"TransferPlanned", CloudReview, "ui", OfFile Chosen("互传到夸克网盘") "localUpload.queueCount=1"},
        {"TransferRefused", CloudReview, "ui",
         OfFile Chosen("互传到夸克网盘") "localUpload.buttons.confirm.enabled=true; "
                                         "click localUpload.buttons.confirm; localUpload.status~请稍后重试",
         "SendDialog"},

        // Share links on their way into the drives.
        {"NoImportsIntoQuark", "--ui-test", "ui",
         InSettings("分享链接识别") "; click settingsContent.buttons.1; quarkShareUi.texts~配置保存位置后"},
        {"NoImportsIntoBaidu", "--ui-test", "ui",
         InSettings("分享链接识别") "; click settingsContent.buttons.3; baiduShareUi.texts~配置保存位置后"},
        {"ImportIntoBaidu", "--ui-test --ui-test-baidu-shares", "ui", "baiduShareUi.texts~等待核验"},
        {"ImportIntoBaiduCompleted", "--ui-test --ui-test-baidu-shares", "ui", "baiduShareUi.texts~已完成"},
        {"ImportIntoBaiduPaused", "--ui-test --ui-test-baidu-shares", "ui",
         "baiduShareUi.texts~等待核验; click baiduShareUi.buttons.暂停自动处理; baiduShareUi.texts~已暂停"},
        {"EarlierImportsIntoBaidu", "--ui-test --ui-test-baidu-shares --ui-test-share-history", "share-history",
         "total=23; click next; pageNumber=2"},
        {"ImportIntoQuark", "--ui-test --ui-test-quark-shares", "ui", "quarkShareUi.texts~等待核验"},
        {"ImportIntoQuarkCompleted", "--ui-test --ui-test-quark-shares", "ui", "quarkShareUi.texts~已完成"},
        {"ImportIntoQuarkPaused", "--ui-test --ui-test-quark-shares", "ui",
         "quarkShareUi.texts~等待核验; click quarkShareUi.buttons.暂停自动处理; quarkShareUi.texts~已暂停"},
        {"EarlierImportsIntoQuark", "--ui-test --ui-test-quark-shares --ui-test-share-history", "share-history",
         "total=23; click next; pageNumber=2; click next; pageNumber=3"},
        {"SettingsOfImports", "--ui-test --ui-test-baidu-shares", "ui",
         "baiduShareUi.texts~已完成; Escape; Ctrl+Shift+F10; settingsContent.texts~已开启"},
        {"ImportsWithoutTheirFolders", "--ui-test --ui-test-baidu-shares", "ui",
         "baiduShareUi.texts~已完成; Escape; Ctrl+Shift+F10; settingsContent.texts~已开启; "
         "click settingsContent.buttons.更改目录",
         "ImportFolderDialog"},
        {"RecognitionOfLinks", "--ui-readonly-review --ui-share-recognition-review", "ui",
         "settingsContent.texts~正在监听"},

        // What the user has submitted.
        {"Submissions", "--ui-test --ui-test-workspace", "ui",
         "account.loggedIn=true; click submissionEntry; submissionUi.texts~1 个文件"},
        {"EarlierSubmissions", "--ui-test --ui-test-workspace", "ui",
         "account.loggedIn=true; click submissionEntry; submissionUi.texts~1 个文件; "
         "click submissionUi.buttons.投稿记录; submissionUi.texts~共 2 条"},

        // The settings.
        {"SettingsInGeneral", "--ui-test", "ui", InSettings("通用设置")},
        {"SettingsOfFolders", "--ui-test", "ui", InSettings("本地文件夹")},
        {"SettingsOfDownloads", "--ui-test", "ui", InSettings("下载位置")},
        {"SettingsOfPrivacy", "--ui-test", "ui", InSettings("隐私与安全")},
        {"SettingsOfShareLinks", "--ui-test", "ui", InSettings("分享链接识别")},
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
        {"DownloadIntoAnotherFolder", "--ui-test --ui-test-download --ui-test-download-custom-dir", "ui",
         "F6; click download.buttons.tasks; download.phase=Completed; download.completedPath~原创自定义下载目录"},
        {"DownloadCancelledOnABrokenDisk", "--ui-test --ui-test-download --ui-test-download-cancel-io", "ui",
         "F6; click download.buttons.tasks; download.phase=Downloading; download.transfers=1; "
         "click download.buttons.cancel; download.phase=Canceled"},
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
        {"AccountThatCannotLeave", AccountReview, "ui",
         InCenter "F9; click account.buttons.logout; account.message~重试"},
        {"AccountOfAnAdministrator", "--ui-test --ui-test-account --ui-test-badge=admin", "ui",
         SignedIn "loadedCount=30"},
        {"AccountOfAMember", "--ui-test --ui-test-account --ui-test-badge=member", "ui", SignedIn "loadedCount=30"},
        {"AccountOfTheHighestAdministrator", "--ui-test --ui-test-account --ui-test-badge=super_admin", "ui",
         SignedIn "loadedCount=30"},
        {"AccountOfAnAdministratorAndMember", "--ui-test --ui-test-account --ui-test-badge=admin_member", "ui",
         SignedIn "loadedCount=30"},
        {"AccountOfAFormerMember", "--ui-test --ui-test-account --ui-test-badge=expired_member", "ui",
         SignedIn "loadedCount=30"},
        {"AccountOfTheHighestAdministratorAndMember", "--ui-test --ui-test-account --ui-test-badge=super_admin_member",
         "ui", SignedIn "loadedCount=30"},

        // The account's own windows.
        {"EmailSignIn", "--ui-email-acceptance", "email", "closed=false"},
        {"EmailRegistration", "--ui-email-acceptance --register", "email", "closed=false"},
        {"EmailReset", "--ui-email-acceptance --reset", "email", "closed=false"},
        {"EmailChange", "--ui-email-acceptance --change", "email", "closed=false"},
        {"EmailMigration", "--ui-email-acceptance --migrate", "email", "closed=false"},
        {"AccountPreview", "--ui-email-acceptance --account-preview --account-probe", "account-preview",
         "controls.coupons.visible=true"},
        {"AccountPreviewWithDrives", "--ui-email-acceptance --account-preview --account-probe --bound",
         "account-preview", "ui.texts~42/50"},
        {"AccountPreviewToAuthorizeAgain",
         "--ui-email-acceptance --account-preview --account-probe --account-attention", "account-preview",
         "controls.baiduBind.visible=true"},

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

        // Coupons and memberships.
        {"CouponsMissing", "--ui-secondary-acceptance --coupon-confirm --insufficient", "history", ""},
        {"CouponsToConfirm", "--ui-secondary-acceptance --coupon-confirm", "history", ""},
        {"Coupons", CouponReview, "history", "loading=false"},
        {"CouponsOrdered", CouponReview " --history-records=45", "history",
         "loading=false; click historyTabs.购买订单; renderedCount=10; click next; pageNumber=2; loading=false"},
        {"CouponsSpent", CouponReview " --history-records=45", "history",
         "loading=false; click historyTabs.交易记录; renderedCount=10"},
        {"CouponsEarned", CouponReview " --history-records=45", "history",
         "loading=false; click historyTabs.投稿奖励; renderedCount=10"},
        {"CouponsWithAPageMissing", CouponReview " --history-records=45 --history-fail-once", "history",
         "loading=false; click historyTabs.购买订单; renderedCount=10; click next; failed=true", "Coupon"},
        {"Memberships", CouponReview " --membership", "history", "loading=false"},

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

        // The workbook in which a user lists what they share.
        {"WorkbookReady", UploadReview, "state.json", InWorkbook("F1") "canSubmit=true"},
        {"WorkbookWithoutItsHeader", UploadReview, "state.json", InWorkbook("F2") "message~首行需要包含",
         "user-shares"},
        {"WorkbookDamaged", UploadReview, "state.json", InWorkbook("F3") "message~无法读取", "user-shares"},
        {"WorkbookTooLarge", UploadReview, "state.json", InWorkbook("F11") "message~请选择不超过", "user-shares"},
        {"WorkbookNotChosen", UploadReview, "state.json", InWorkbook("F4") "choice=cancel; busy=false"},
        {"WorkbookNotRead", UploadReview, "state.json", InWorkbook("F5") "message~导入失败", "user-shares"},
        {"WorkbookSubmitted", UploadReview, "state.json",
         InWorkbook("F1") "canSubmit=true; click ui.buttons.提交分享; message~提交完成"},
        {"WorkbookNotSubmitted", UploadReview, "state.json",
         InWorkbook("F1") "canSubmit=true; F8; click ui.buttons.提交分享; message~服务暂时不可用", "user-shares"},
        {"WorkbookTemplateSaved", UploadReview, "state.json", "click ui.buttons.下载模板; message~模板已保存"},
        {"WorkbookTemplateNotSaved", UploadReview, "state.json", "F6; click ui.buttons.下载模板; message~模板保存失败",
         "user-shares"},

        // What windows are made of.
        {"Lists", "--ui-combobox-review", "combo", "closed=false"},
        {"Icons", "--ui-icon-review", "icons", "iconCount=66"},
    };
    return rows;
}

}
