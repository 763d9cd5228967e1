/*
 * Drives the desktop program from outside: a test starts it with switches, waits for a state, acts
 * through xdotool and waits for the next state. The program writes its states as JSON into the
 * test's temporary folder. Window handles and the places of buttons come from there too, so a test
 * has to await a state before it presses or clicks.
 */
#include "base/Files.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

/// The real program on a display of its own, with a real keyboard and mouse. What is on the screen is known from the
/// program's files alone.
class ReviewRun : public testing::Test
{
protected:
    ReviewRun()
    {
        // With -displayfd the X server picks a free display itself and writes its number to the
        // given descriptor, here standard output, once it is ready. Waiting for that output is
        // therefore also waiting for the display.
        Display.start("Xvfb", {"-displayfd", "1", "-screen", "0", "1400x900x24", "-nolisten", "tcp"});
        Display.waitForReadyRead();
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("DISPLAY", ":" + Display.readAllStandardOutput().trimmed());
        environment.insert("QT_QPA_PLATFORM", "xcb");
        // State looks for the program's files in this folder.
        environment.insert("TMPDIR", Folder.path());
        environment.insert("XDG_DATA_HOME", Folder.path());
        Program.setProcessEnvironment(environment);
    }
    ~ReviewRun() override
    {
        // The program goes first, as it needs the display until its end.
        for (QProcess* process : {&Program, &Display}) {
            process->terminate();
            process->waitForFinished();
        }
    }

    void Start(const QStringList& switches) { Program.start(DESKTOP_PROGRAM, switches); }

    QJsonObject State(const QString& window) const
    {
        // The process id keeps apart the files of different runs. It is known only while the
        // program runs.
        const QString file = Folder.filePath(QString("quillmere-%1-%2.json").arg(window).arg(Program.processId()));
        // Before the first write the state is empty, so a condition must cope with missing values.
        return QFileInfo::exists(file) ? QJsonDocument::fromJson(ReadFile(file)).object() : QJsonObject();
    }
    template <class Condition>
    void Await(const QString& window, Condition condition)
    {
        // Gives up after 6000 pauses of 5 ms, at least 30 seconds. The state is then read again,
        // so that a failure shows what the program said last.
        for (int i = 0; i < 6000 && !condition(State(window)); i++)
            QThread::msleep(5);
        EXPECT_TRUE(condition(State(window))) << QJsonDocument(State(window)).toJson().constData();
    }

    void UseHands(const QStringList& action) const
    {
        QProcess hands;
        // Gives xdotool the same DISPLAY as the program.
        hands.setProcessEnvironment(Program.processEnvironment());
        hands.start("xdotool", action);
        EXPECT_TRUE(hands.waitForFinished() && hands.exitCode() == 0) << hands.readAllStandardError().constData();
    }
    void Press(const QString& window, const QString& key)
    {
        // The key goes to whichever window has the focus; --sync waits until this one has it.
        UseHands({"windowfocus", "--sync", QString::number(State(window)["handle"].toInteger()), "key", key});
    }
    void Click(const QJsonValue& place)
    {
        // The place is relative to the window's corner, so it holds wherever the window stands.
        UseHands({"mousemove", "--window", QString::number(State("ui")["handle"].toInteger()),
                  QString::number(place["x"].toInt()), QString::number(place["y"].toInt()), "click", "1"});
    }

    const QTemporaryDir Folder;
    QProcess Display;
    QProcess Program;
};

TEST_F(ReviewRun, IsDrivenByKeysAndClicks)
{
    const auto isIn = [](const char* phase) {
        return [=](const QJsonObject& state) { return state["download"]["phase"] == phase; };
    };
    Start({"--ui-test", "--ui-test-download"});
    Await("ui", [](const QJsonObject& state) { return state["loadedCount"].toInt() > 0; });
    Press("ui", "F7");
    Await("ui", isIn("Downloading"));
    const QJsonArray buttons = State("ui").value("download")["buttons"].toArray();
    Click(buttons.last()); // opens the panel
    Await("ui", [](const QJsonObject& state) { return state["tasks"].toBool(); });
    Await("ui", isIn("Completed"));
    EXPECT_TRUE(QFileInfo::exists(State("ui").value("download")["completedPath"].toString()));
}

TEST_F(ReviewRun, TellsFromTheStartWhereToClick)
{
    Start({"--ui-test", "--ui-test-cloud"});
    Await("ui", [](const QJsonObject& state) { return !state.isEmpty(); });
    const QJsonValue drives = State("ui")["cloud"];
    // Click wants x and y, which this state calls actionX and actionY.
    Click(QJsonObject{{"x", drives["actionX"]}, {"y", drives["actionY"]}}); // signs in
    Await("ui", [](const QJsonObject& state) { return state["cloud"]["count"] == 10; });
}

TEST_F(ReviewRun, EndsWithItsWindow)
{
    Start({"--ui-account-qr-review", "--qr-scenario=denied"});
    Await("qr", [](const QJsonObject& state) { return state["phase"] == "Denied"; });
    // Taken now, since QProcess reports 0 after the end and the name of the last file contains the
    // id.
    const qint64 process = Program.processId();
    Press("qr", "Escape");
    ASSERT_TRUE(Program.waitForFinished());
    EXPECT_EQ(Program.exitCode(), 0);
    const QByteArray last = ReadFile(Folder.filePath(QString("quillmere-qr-%1.json").arg(process)));
    EXPECT_TRUE(last.contains(R"("closed":true)"));
}

TEST_F(ReviewRun, TellsWhatIsWrongWithASwitch)
{
    Start({"--ui-account-qr-review", "--qr-scenario=lost"});
    ASSERT_TRUE(Program.waitForFinished());
    EXPECT_EQ(Program.exitCode(), 1);
    EXPECT_TRUE(Program.readAllStandardError().contains("Unknown offline authorization scenario."));
}

}
}
