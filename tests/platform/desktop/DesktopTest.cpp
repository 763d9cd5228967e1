/*
 * Checks the clipboard, notices, file manager, core file limit and session end against fakes
 * instead of a real desktop. Fake D-Bus services record the calls they get and send signals back,
 * and a fake opener stands in for the program that opens files and addresses. All tests share the
 * one application object that Program creates before the first of them. Answers arrive through the
 * event loop, so the tests wait with Until, WhileServing or exec.
 */
#include "base/Files.h"
#include "platform/CoreFiles.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/FileManager.h"
#include "platform/desktop/Notices.h"
#include "platform/desktop/SessionEnd.h"
#include "platform/linux/desktop/StartProgram.h"
#include "tests/base/Failure.h"
#include "tests/platform/desktop/FakeNoticeService.h"
#include "tests/platform/desktop/FakeOpener.h"

#include <gtest/gtest.h>

#include <QDBusArgument>
#include <QDBusObjectPath>
#include <QDir>
#include <QGuiApplication>
#include <QMimeData>
#include <QTemporaryDir>
#include <QTimer>

#include <csignal>

namespace Quillmere {

namespace {

class Program : public testing::Environment
{
public:
    void SetUp() override
    {
        // Sends what is meant for the system bus to the session bus, where a fake login service
        // can answer. It has to be set before the first connection.
        qputenv("DBUS_SYSTEM_BUS_ADDRESS", qgetenv("DBUS_SESSION_BUS_ADDRESS"));
        m_application = std::make_unique<QGuiApplication>(m_count, m_arguments);
    }
    void TearDown() override { m_application.reset(); }

private:
    // QGuiApplication keeps references to the count and the arguments, so these members must
    // outlive it and stay declared before it.
    int m_count = 1;
    char m_name[6] = "tests";
    char* m_arguments[2] = {m_name, nullptr};
    std::unique_ptr<QGuiApplication> m_application;
};

// googletest takes ownership of the environment and deletes it.
[[maybe_unused]] const auto* const program = testing::AddGlobalTestEnvironment(new Program);

}

TEST(Clipboard, CarriesFilesAsFileManagersDo)
{
    // The space, the percent sign and the Chinese letters must survive the encoding as a URL, and
    // "/" has no file name at all.
    const QStringList paths = {"/标准 1%.pdf", "/"};
    for (const bool move : {false, true}) {
        const auto data = ToMimeData({paths, move});
        const FileList files = FilesOf(*data);
        EXPECT_EQ(files.Paths, paths);
        EXPECT_EQ(files.Move, move);
        EXPECT_TRUE(data->data("x-special/gnome-copied-files").startsWith(move ? "cut\nfile:///" : "copy\nfile:///"));
    }

    struct Case
    {
        std::map<const char*, QByteArray> Data;
        QStringList Paths;
        bool Move;
    };
    const Case cases[] = {
        {{{"text/uri-list", "file:///a%20b\r\nfile:///c\r\n"}}, {"/a b", "/c"}, false},
        {{{"text/uri-list", "file:///a\r\n"}, {"application/x-kde-cutselection", "1"}}, {"/a"}, true},
        {{{"x-special/gnome-copied-files", "cut\nfile:///a\nfile:///c\n"}}, {"/a", "/c"}, true},
        {{{"text/uri-list", QByteArray("file:///a\0", 10)}}, {"/a"}, false},
        {{{"text/uri-list", "sftp://server/a\r\n"}}, {"sftp://server/a"}, false},
        {{{"text/plain", "file:///a"}}, {}, false},
    };
    for (const Case& sent : cases) {
        QMimeData data;
        for (const auto& [format, content] : sent.Data)
            data.setData(format, content);
        const FileList files = FilesOf(data);
        EXPECT_EQ(files.Paths, sent.Paths);
        EXPECT_EQ(files.Move, sent.Move);
        EXPECT_EQ(HoldsFiles(data), !sent.Paths.isEmpty());
    }
}

TEST(Clipboard, CountsItsChanges)
{
    Clipboard clipboard;
    int changes = 0;
    QObject::connect(&clipboard, &Clipboard::Changed, [&] { ++changes; });
    const quint32 before = clipboard.Sequence();
    EXPECT_TRUE(clipboard.SetText("链接"));
    EXPECT_NE(clipboard.Sequence(), before);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(clipboard.Text(), "链接");
    EXPECT_FALSE(clipboard.HasFiles());
    EXPECT_TRUE(clipboard.SetFiles({{"/a"}, true}));
    EXPECT_TRUE(clipboard.HasFiles());
    EXPECT_EQ(clipboard.Text(), "");
    clipboard.Clear();
    EXPECT_FALSE(clipboard.HasFiles());
    // One each for the text, the files and the clearing.
    EXPECT_EQ(changes, 3);
}

TEST(Notices, TellWhatBecomesOfThem)
{
    FakeNoticeService desktop;
    Notices notices;
    QString life;
    // Each event adds its word to one string, which so shows the order as well as events that come
    // twice or not at all.
    const auto tell = [&](const char* event) { return [&life, event] { life += event; }; };
    ASSERT_TRUE(notices.Show({"新增标准", "GB <1> & 2"}, {tell("shown "), tell("clicked "), tell("ended")}));
    // The signals below name the notice by its number, so they have to wait until the service has
    // given it one.
    ASSERT_TRUE(Until([&] { return life == "shown "; }));

    // In a Notify call argument 3 is the title, 4 the body, 5 the actions and 6 the hints. Only
    // the body may hold markup, so only there are the signs escaped.
    const QVariantList call = desktop.Calls.back().arguments();
    EXPECT_EQ(call[3], "新增标准");
    EXPECT_EQ(call[4], "GB &lt;1&gt; &amp; 2");
    EXPECT_EQ(call[5].toStringList().value(0), "default");

    // Signals go to every listener on the bus. Reacting to this one would put a second "clicked"
    // into the string.
    desktop.Tell("ActionInvoked", desktop.Last + 1, "default"); // another program's
    // The token comes before the click it belongs to.
    desktop.Tell("ActivationToken", "token");
    desktop.Tell("ActionInvoked", "default");
    desktop.Tell("NotificationClosed", 2u);
    EXPECT_TRUE(Until([&] { return life == "shown clicked ended"; })) << qPrintable(life);
    EXPECT_EQ(qgetenv("XDG_ACTIVATION_TOKEN"), "token");
}

TEST(Notices, FitWhatTheDesktopCan)
{
    Notices notices;
    EXPECT_FALSE(notices.Show({"a", "b"}, {}));

    // This desktop knows neither markup nor actions, so the body must arrive unescaped and without
    // a default action.
    FakeNoticeService plain({"body"});
    ASSERT_TRUE(notices.Show({"a", "<b>", true}, {}));
    ASSERT_TRUE(Until([&] { return plain.Calls.size() == 2; }));
    const QVariantList call = plain.Calls.back().arguments();
    EXPECT_EQ(call[4], "<b>");
    EXPECT_TRUE(call[5].toStringList().isEmpty());
    EXPECT_EQ(qdbus_cast<QVariantMap>(call[6]).value("suppress-sound"), true);
}

TEST(Notices, EndWhenTheDesktopRefuses)
{
    // The name is on the bus, but no method is answered. Show therefore still returns true, and
    // the refusal arrives later as "ended", without a "shown" before it.
    FakeService broken("org.freedesktop.Notifications", "/org/freedesktop/Notifications", {});
    Notices notices;
    QString life;
    ASSERT_TRUE(notices.Show({"a", "b"}, {[&] { life += "shown"; }, {}, [&] { life += "ended"; }}));
    EXPECT_TRUE(Until([&] { return life == "ended"; })) << qPrintable(life);
}

TEST(FileManager, ShowsFilesAndTheirProperties)
{
    EXPECT_FALSE(ShowFileProperties("/a"));

    const auto accept = [](auto&) { return QVariantList(); };
    FakeService manager("org.freedesktop.FileManager1", "/org/freedesktop/FileManager1",
                        {{"ShowItems", accept}, {"ShowItemProperties", accept}});
    WhileServing([] { RevealFile("/标 准#.pdf"); });
    ASSERT_EQ(manager.Calls.size(), 1u);
    EXPECT_EQ(manager.Calls.back().member(), "ShowItems");
    // An unencoded "#" would start the fragment of the URL and cut the name short.
    EXPECT_EQ(manager.Calls.back().arguments()[0].toStringList(), QStringList("file:///%E6%A0%87%20%E5%87%86%23.pdf"));
    WhileServing([] { EXPECT_TRUE(ShowFileProperties("/a")); });
}

TEST(FileManager, OpensWithTheUsersProgram)
{
    FakeOpener opener;
    EXPECT_EQ(Failure([] { OpenFile("/a"); }), ErrorKind::System);
    // The script's last test decides its exit code, so it succeeds for exactly this one argument
    // and fails for "/c".
    opener.Install("[ \"$1\" = '/a b' ]\n");
    EXPECT_EQ(Failure([] { OpenFile("/a b"); }), std::nullopt);
    EXPECT_EQ(Failure([] { OpenFile("/c"); }), ErrorKind::System);

    // The address holds backticks, "$(d)" and "&", which a shell on the way would act on, and
    // "%20", which must not be decoded.
    opener.Install("[ \"$*\" = 'https://pan.example/s/1%20%22a%22?pwd=%60b%60&c=$(d)' ]\n");
    EXPECT_EQ(Failure([] { OpenAddress("https://pan.example/s/1%20%22a%22?pwd=%60b%60&c=$(d)"); }), std::nullopt);
    // This opener accepts everything, so the refusals below can only come from OpenAddress itself.
    opener.Install("");
    for (const char* address : {"", "/a", "file:///a", "mailto:a", "https:///a", "--help", "javascript:a()"})
        EXPECT_EQ(Failure([=] { OpenAddress(address); }), ErrorKind::Argument) << address;
}

TEST(FileManager, ShowsDescriptionsOfProgramsInTheirFolder)
{
    QTemporaryDir folder;
    FakeOpener opener;
    opener.Install();
    // Opening such a file could start the program it describes, so its folder is opened instead.
    // Case doesn't matter in the ending.
    for (const char* name : {"招标文件.pdf.desktop", "A.DESKTOP"}) {
        ReplaceFile(folder.filePath(name), "[Desktop Entry]");
        OpenFile(folder.filePath(name));
        EXPECT_EQ(opener.Opened(), folder.path()) << name;
    }

    // A folder describes no program, whatever its name, and is opened itself.
    const QString inner = folder.filePath("folder.desktop");
    QDir().mkdir(inner);
    OpenFile(inner);
    EXPECT_EQ(opener.Opened(), inner);
}

#ifdef NDEBUG
// Limits pass on to started programs, so StartProgram has to give them the old ones back. Here
// "self" is cp, which copies its own limits, and they must equal those from before the ban. The
// copy is read at once, so the test relies on cp having ended when StartProgram returns.
TEST(CoreFiles, AreForbiddenToThisProgramAlone)
{
    const QByteArray before = ReadFile("/proc/self/limits");
    ForbidCoreFiles();
    EXPECT_NE(ReadFile("/proc/self/limits"), before);
    QTemporaryDir folder;
    const QString others = folder.filePath("limits");
    EXPECT_TRUE(StartProgram({"cp", "/proc/self/limits", others}));
    EXPECT_EQ(ReadFile(others), before);
}
#endif

TEST(FileManager, LetsTheUserChooseAProgram)
{
    QTemporaryDir folder;
    QFile file(folder.filePath("a"));
    file.open(QFile::WriteOnly);
    const QString path = file.fileName();
    EXPECT_FALSE(OpenFileWith(path, "", {}));
    EXPECT_EQ(Failure([&] { OpenFileWith(path + "b", "", {}); }), ErrorKind::NotFound);

    // Codes 0 to 2 are sent as the portal's response. With 3 no response comes, and the stop token
    // ends the wait.
    constexpr uint cancel = 3;
    uint code = 0;
    std::stop_source stop;
    // The answer needs the service to send its signal, but the service is built from the answer,
    // so the pointer is filled in afterwards.
    FakeService* portal = nullptr;
    const auto answer = [&](const QDBusMessage& call) {
        const QVariantMap options = qdbus_cast<QVariantMap>(call.arguments()[2]);
        EXPECT_EQ(options["ask"], true);
        // The request's path is made of the caller's bus name and its token: ":1.42" with the
        // token "t" ends in "/1_42/t". The caller can thus listen before it calls.
        const QString request = "/org/freedesktop/portal/desktop/request/" + call.service().mid(1).replace('.', '_') +
                                '/' + options["handle_token"].toString();
        // The delay lets the method's reply leave before the response.
        QTimer::singleShot(20, portal, [&, request] {
            if (code == cancel)
                stop.request_stop();
            else
                portal->Signal("org.freedesktop.portal.Request", "Response", {code, QVariantMap()}, request);
        });
        return QVariantList{QVariant::fromValue(QDBusObjectPath(request))};
    };
    FakeService service("org.freedesktop.portal.Desktop", "/org/freedesktop/portal/desktop", {{"OpenFile", answer}});
    portal = &service;
    const std::optional<ErrorKind> expected[] = {std::nullopt, std::nullopt, ErrorKind::System, ErrorKind::Cancelled};
    for (; code <= cancel; ++code)
        EXPECT_EQ(Failure([&] { WhileServing([&] { OpenFileWith(path, "x11:1", stop.get_token()); }); }),
                  expected[code])
            << code;
}

TEST(SessionEnd, MakesTheProgramQuit)
{
    const auto ends = [](auto cause) {
        SessionEnd session(std::chrono::milliseconds(0));
        // Starts as true so that the result is false if the timer below never fires.
        bool wasEnding = true;
        // Waits for the event loop, since a quit before exec has no effect.
        QTimer::singleShot(0, [&] {
            wasEnding = session.IsEnding();
            cause();
        });
        // Ends a loop that nothing else ended, with a code that fails the test. The timer is bound
        // to the session, so it can't reach into the next run.
        QTimer::singleShot(5'000, &session, [] { QCoreApplication::exit(1); });
        return QCoreApplication::exec() == 0 && !wasEnding && session.IsEnding();
    };
    // Without a handler this signal would end the whole test program.
    EXPECT_TRUE(ends([] { raise(SIGTERM); }));
    EXPECT_TRUE(ends([] { QCoreApplication::quit(); })); // as the X session manager does
    FakeService logind("org.freedesktop.login1", "/org/freedesktop/login1", {});
    EXPECT_TRUE(ends([&] { logind.Signal("org.freedesktop.login1.Manager", "PrepareForShutdown", {true}); }));
}

}
