/*
 * Exercises the clipboard, the properties prompt and the choice of a program to open a file with.
 * The fixture gives each test its own folder, window, clipboard and preset answers to prompts.
 * Tasks go through Await, which turns their outcome into a text, so a test compares one string for
 * success and failure alike. Files that a test needs are made by Write.
 */
#include "desktop/shell/LocalShell.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "platform/desktop/Clipboard.h"
#include "tests/platform/desktop/FakeService.h"
#include "ui/Prompts.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>
#include <QUrl>

namespace Quillmere {

namespace {

class LocalShells : public testing::Test
{
protected:
    /// What the user is told when the task fails; null when it succeeds.
    QString Await(Task<> task)
    {
        bool isDone = false;
        QString message;
        // The exception is caught inside the spawned task, as it would not come out of Spawn's
        // caller by itself. The locals are captured by reference, so Await has to wait for isDone
        // before it returns.
        Spawn(&m_owner, [&]() -> Task<> {
            try {
                co_await task;
            } catch (const Exception& error) {
                // The prefix makes an error that isn't meant for users differ from any text the
                // tests expect.
                message = error.IsForUser() ? error.Message() : "not for users: " + error.Message();
            }
            isDone = true;
        });
        EXPECT_TRUE(Until([&] { return isDone; }));
        return message;
    }

    QString Write(const QString& name, const QByteArray& content)
    {
        const QString path = m_folder.filePath(name);
        // The name may hold a folder, as "applications/Viewer.desktop" does, which has to exist
        // before the file is written.
        QDir().mkpath(QFileInfo(path).path());
        ReplaceFile(path, content);
        return path;
    }

    QTemporaryDir m_folder;
    Window m_owner{{.Title = "窗口", .Size = {300, 200}}};
    PresetAnswers m_answers;
    Clipboard m_clipboard;
    // Takes the clipboard, which must therefore be declared, and so constructed, before it.
    LocalShell m_shell{m_clipboard};
};

}

TEST_F(LocalShells, ForgetMovedFilesUnlessTheClipboardChanged)
{
    m_shell.CopyFiles({"/a.pdf"}, true);
    const LocalClipboardFiles files = m_shell.ReadFiles();
    EXPECT_EQ(files.Paths, QStringList("/a.pdf"));
    EXPECT_TRUE(files.Move);
    // The second copy makes the sequence number in files out of date. KeepAfterMove with the old
    // number must leave "/b" alone; with the current number and no paths to keep, it empties the
    // clipboard.
    m_shell.CopyFiles({"/b"}, false);
    m_shell.KeepAfterMove({}, files.Sequence);
    EXPECT_TRUE(m_shell.HasFiles());
    m_shell.KeepAfterMove({}, m_shell.ReadFiles().Sequence);
    EXPECT_FALSE(m_shell.HasFiles());
    EXPECT_TRUE(m_shell.ReadFiles().Paths.isEmpty());

    // One path more than 10,000 is refused on both ways. CopyFiles already throws, so the list for
    // ReadFiles has to be put on the clipboard directly.
    const QStringList many(10'001, "/a");
    EXPECT_THROW(m_shell.CopyFiles(many, false), Exception);
    m_clipboard.SetFiles({many}); // as other programs do
    EXPECT_THROW(m_shell.ReadFiles(), Exception);
}

TEST_F(LocalShells, ReadOnlyTextsOfSensibleLength)
{
    // 65,536 characters are still read. One more gives an empty text, not a shortened one.
    m_shell.CopyText(QString(65'536, 'a'));
    EXPECT_EQ(m_shell.ReadText().size(), 65'536);
    m_shell.CopyText(QString(65'537, 'a'));
    EXPECT_EQ(m_shell.ReadText(), "");
}

TEST_F(LocalShells, ShowPropertiesWithoutAFileManagerToo)
{
    // 1,280 bytes are 1.25 KB of 1,024 bytes, shown as 1.3 with the exact count beside it. The
    // empty string from Await means that the task succeeded.
    EXPECT_EQ(Await(LocalShell::Properties(&m_owner, Write("标准.pdf", QByteArray(1280, 'x')))), QString());
    EXPECT_TRUE(m_answers.Asked.value(0).contains("名称：标准.pdf\n")) << qPrintable(m_answers.Asked.join('|'));
    EXPECT_TRUE(m_answers.Asked.value(0).contains("大小：1.3 KB（1,280 字节）"));
    EXPECT_EQ(Await(LocalShell::Properties(&m_owner, "/missing")), "无法打开文件属性。");
}

TEST_F(LocalShells, OfferProgramsWhereTheDesktopHasNoChoice)
{
    const QString output = m_folder.filePath("output");
    // The script writes each argument on a line of its own, which shows exactly how the program
    // was called.
    const QString script = Write("viewer", "#!/bin/sh\nprintf '%s\\n' \"$@\" > " + output.toUtf8() + "\n");
    QFile::setPermissions(script, QFile::ReadOwner | QFile::ExeOwner);
    // The second section has a Name too, and only the one under [Desktop Entry] may be offered.
    // Exec holds a quoted path, a plain option and two field codes: %U gives way to the file's
    // URL, and %i to nothing, as there is no Icon.
    const auto describe = [&](const char* name, const char* kinds, const char* more) {
        Write(QString("applications/%1.desktop").arg(name),
              QString("[Desktop Entry]\nType=Application\nName=%1\nExec=\"%2\" -x %U %i\nMimeType=%3\n%4\n"
                      "[Desktop Action new]\nName=wrong\n")
                  .arg(name, script, kinds, more)
                  .toUtf8());
    };
    // Pictures doesn't take PDF files and Hidden asks not to be displayed, so only Viewer fits the
    // file below.
    describe("Pictures", "image/png;", "");
    describe("Hidden", "application/pdf;", "NoDisplay=true");
    describe("Viewer", "image/png;application/pdf;", "");
    qputenv("XDG_DATA_DIRS", m_folder.path().toUtf8() + ":/usr/share"); // there the kinds of files are described
    // Keeps programs installed for the current user out of the choice. Both variables hold for the
    // whole process and are removed at the end for the sake of later tests.
    qputenv("XDG_DATA_HOME", "/missing");

    const QString file = Write("a b.pdf", "%PDF-1.4");
    m_answers.Menus = {1};
    EXPECT_EQ(Await(LocalShell::OpenWith(&m_owner, file)), QString());
    EXPECT_EQ(m_answers.Asked.value(0), "Viewer");
    // The blank in the name arrives as %20 within one URL, so the file remains a single argument.
    EXPECT_EQ(ReadFile(output), "-x\n" + QUrl::fromLocalFile(file).toEncoded() + "\n");
    qunsetenv("XDG_DATA_DIRS");
    qunsetenv("XDG_DATA_HOME");
}

}
