/*
 * Checks the settings file from both sides: what Save writes and keeps, and which content Load
 * accepts. Load returns settings with a message, where an empty message means that the file could
 * be used and any other comes with the defaults. Further tests cover what is derived from the
 * values, such as share recognition, the download folder and the workspace opened at the start.
 * Each test has a temporary folder of its own, so file lists are exact.
 */
#include "desktop/shell/AppSettings.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "platform/Folders.h"
#include "tests/base/Failure.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

namespace {

class AppSettingsTest : public testing::Test
{
protected:
    AppSettings::Loaded Load(const QByteArray& json) const
    {
        ReplaceFile(Path, json);
        return AppSettings::Load(Path);
    }
    QStringList Files() const { return QDir(Folder.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot); }

    const QTemporaryDir Folder;
    // Built from Folder, which therefore has to be declared first.
    const QString Path = AppSettings::Filename(Folder.path());
};

/// A file in which every path is valid, with one member more.
QByteArray With(const QByteArray& member)
{
    // The member brings its own leading comma, and an empty one leaves the object valid.
    return R"({"DownloadDirectory":"/a","QuarkClipboardLocal":"/b","BaiduClipboardLocal":"/c")" + member + "}";
}

}

TEST_F(AppSettingsTest, ComesBackAsItWasSaved)
{
    // No file exists yet: that gives the defaults and is no error.
    const auto [defaults, message] = AppSettings::Load(Path);
    EXPECT_EQ(defaults, AppSettings());
    EXPECT_TRUE(message.isEmpty());
    EXPECT_TRUE(defaults.DownloadDirectory.endsWith("/Tarvane"));

    AppSettings changed = defaults;
    changed.StartupPage = 2;
    changed.ShareClipboardRecognition = false;
    changed.DownloadDirectory = "/资料";
    changed.Save(Path);
    EXPECT_EQ(AppSettings::Load(Path).Settings, changed);
    // Nothing else may stay in the folder, neither a temporary file nor a copy.
    EXPECT_EQ(Files(), QStringList("settings.json"));

    const QByteArray json = ReadFile(Path);
    // Pins the order of the members and, below, the escaping of letters beyond ASCII.
    EXPECT_TRUE(json.startsWith(R"({"StartupPage":2,"DefaultIndustryId":0,"DefaultClassificationId":0,)"
                                R"("TransferCacheDirectory":"","ShareLinkSettingsVersion":1,)"
                                R"("ShareClipboardRecognition":false,"QuarkClipboardEnabled":false,)"));
    EXPECT_TRUE(json.endsWith(R"("DownloadDirectory":"/\u8D44\u6599"})")) << json.constData();
}

TEST_F(AppSettingsTest, TellsWhichFilesItCanUse)
{
    // Pages are the numbers 0 to 2, and the text "1" isn't one. Paths must be absolute, though
    // TransferCacheDirectory may be null. A byte order mark and unknown members do no harm.
    const std::pair<QByteArray, bool> cases[] = {
        {With(""), true},
        {"\xEF\xBB\xBF" + With(R"(,"Other":[1])"), true},
        {With(R"(,"TransferCacheDirectory":null)"), true},
        {With(R"(,"TransferCacheDirectory":"cache")"), false},
        {With(R"(,"StartupPage":2)"), true},
        {With(R"(,"StartupPage":3)"), false},
        {With(R"(,"StartupPage":-1)"), false},
        {With(R"(,"StartupPage":"1")"), false},
        {With(R"(,"DownloadDirectory":"Downloads")"), false},
        {With(R"(,"BaiduClipboardLocal":null)"), false},
        {With(","), false},
        {"{}", false},
        {"null", false},
        {"", false},
    };
    for (const auto& [json, isUsable] : cases) {
        const auto [settings, message] = Load(json);
        EXPECT_EQ(message.isEmpty(), isUsable) << json.constData();
        // Usable files differ from the defaults because With sets three paths of its own.
        EXPECT_EQ(settings == AppSettings(), !isUsable) << json.constData();
        // Loading alone never touches these files, even the unusable ones.
        EXPECT_EQ(ReadFile(Path), json);
    }
}

TEST_F(AppSettingsTest, KeepsAnUnreadableFileWhenItSaves)
{
    Load("{");
    AppSettings().Save(Path);
    // The second save finds a readable file and sets nothing aside, so there are two files and not
    // three.
    AppSettings().Save(Path);
    ASSERT_EQ(Files().size(), 2);
    // The list is sorted by name, and the file set aside is expected behind "settings.json".
    EXPECT_EQ(ReadFile(Folder.filePath(Files().last())), "{");
    EXPECT_TRUE(AppSettings::Load(Path).Message.isEmpty());
}

TEST_F(AppSettingsTest, KeepsWhatOnlyANewerVersionKnows)
{
    Load(With(R"(,"Theme":"dark")")).Settings.Save(Path);
    // Theme is unknown and would be lost in the new file, so the earlier content is kept beside
    // it.
    EXPECT_EQ(Files(), QStringList({"settings.json", "settings.json.newer"}));
    EXPECT_TRUE(ReadFile(Path + ".newer").contains("Theme"));
}

TEST_F(AppSettingsTest, DownloadsSharesOnlyForWhoUsedThem)
{
    // The download choice lasts only with a sign of use: Baidu's clipboard enabled, an owner or a
    // binding. Quark's switch doesn't count, while settings version 0 keeps the choice without any
    // of these.
    const std::pair<QByteArray, bool> cases[] = {
        {"", false},
        {R"(,"BaiduClipboardEnabled":true)", true},
        {R"(,"BaiduClipboardOwner":"a")", true},
        {R"(,"BaiduClipboardBinding":"a")", true},
        {R"(,"QuarkClipboardEnabled":true)", false},
        {R"(,"ShareLinkSettingsVersion":0)", true},
    };
    for (const auto& [member, isKept] : cases)
        EXPECT_EQ(Load(With(R"(,"BaiduClipboardDownload":true)" + member)).Settings.BaiduClipboardDownload, isKept)
            << member.constData();

    EXPECT_TRUE(AppSettings().ShareRecognitionEnabled()) << "a new user learns of it";
    // An owner shows that the user isn't new, so recognition is on only if the clipboard was
    // enabled. An explicit false wins over that.
    EXPECT_FALSE(Load(With(R"(,"BaiduClipboardOwner":"a")")).Settings.ShareRecognitionEnabled());
    EXPECT_TRUE(Load(With(R"(,"BaiduClipboardEnabled":true)")).Settings.ShareRecognitionEnabled());
    EXPECT_FALSE(Load(With(R"(,"BaiduClipboardEnabled":true,"ShareClipboardRecognition":false)"))
                     .Settings.ShareRecognitionEnabled());
}

TEST_F(AppSettingsTest, TriesTheDownloadFolder)
{
    const QString folder = Folder.filePath("新/资料");
    QDir().mkpath(Folder.filePath("real"));
    QFile::link(Folder.filePath("real"), Folder.filePath("link"));
    // The folder doesn't exist before; the call creates it and returns the path without "..", as
    // it returns a link's target below.
    EXPECT_EQ(AppSettings::ValidateDownloadDirectory(folder + "/../资料/"), CanonicalFolder(folder));
    // Hidden files are listed too, so that nothing left from the trial escapes notice.
    EXPECT_TRUE(QDir(folder).isEmpty(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot));
    EXPECT_EQ(AppSettings::ValidateDownloadDirectory(Folder.filePath("link")),
              CanonicalFolder(Folder.filePath("real")));

    for (const char* path : {"", " ", "Downloads"})
        EXPECT_EQ(Failure([&] { AppSettings::ValidateDownloadDirectory(path); }), ErrorKind::Io) << path;
    // This folder exists but takes no new files, so existence alone isn't enough.
    EXPECT_TRUE(Failure([] { AppSettings::ValidateDownloadDirectory("/proc/self"); }));
}

TEST_F(AppSettingsTest, OpensWhereTheUserWants)
{
    const auto opened = [](int page, bool local, bool cloud) {
        const auto [isLocal, isCloud] = AppSettings{.StartupPage = page}.RestoreWorkspace(local, cloud);
        return std::pair(isLocal, isCloud);
    };
    // Page 0 restores what was open, but the cloud part only together with the local one. Page 1
    // opens neither, and page 2 opens the local part whatever was open before.
    EXPECT_EQ(opened(0, true, true), std::pair(true, true));
    EXPECT_EQ(opened(0, false, true), std::pair(false, false));
    EXPECT_EQ(opened(1, true, true), std::pair(false, false));
    EXPECT_EQ(opened(2, false, true), std::pair(true, false));
}

}
