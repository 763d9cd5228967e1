/*
 * Runs a review window inside the test process and plays the part of an outside driver: it sends
 * keys and clicks to the window and learns their effect from the JSON file that the window writes.
 * Read parses that file, while Keys walks through its raw text to see the order of the keys. Await
 * repeats the reading until a condition holds, which connects an action with the check after it.
 */
#include "tests/desktop/review/ReviewDriver.h"

#include "base/Files.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/ReviewWindows.h"
#include "platform/desktop/SessionEnd.h"
#include "sampleservice/SampleService.h"
#include "tests/ui/Hands.h"
#include "ui/Tasks.h"

#include <QApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QTest>

#include <gtest/gtest.h>

#include <semaphore>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

/// Shortens the waits that are made for people. But a test on a slow machine must see, too, what happens meanwhile: so
/// the window gets some turns of its event loop, however long these take.
class HurriedClock : public Clock
{
public:
    // A wait of 1000 ms becomes 200 ms and then 12 turns (500 / 40, rounded down) with 10 ms each.
    // Below 40 ms there are no turns. It must not run on the UI thread, which would block itself
    // in acquire.
    void Wait(std::chrono::milliseconds duration, std::stop_token stop) const override
    {
        Clock::Wait(duration / 5, stop);
        for (auto turns = std::min(duration, 500ms) / 40ms; turns > 0; turns--) {
            // Shared, because the waiting thread may go on and drop its pointer while release is
            // still running on the UI thread.
            const auto isOver = std::make_shared<std::binary_semaphore>(0);
            PostToUiThread([=] { isOver->release(); });
            isOver->acquire();
            Clock::Wait(10ms, stop);
        }
    }
};

using Member = std::pair<QByteArray, QByteArray>;

/// What an object or array without white space holds, in its order: `QJsonObject` sorts its keys.
std::vector<Member> MembersOf(const QByteArray& json)
{
    std::vector<Member> members;
    int depth = 0;
    bool isText = false;
    qsizetype start = 1;
    for (qsizetype i = 0; i < json.size(); i++) {
        const char c = json[i];
        if (c == '"' && json[i - 1] != '\\')
            isText = !isText;
        // Brackets within a text do not count. In {"a":1,"b":[2,3]} the comma in the inner array
        // stands at depth 2, so it ends no member; the last brace brings the depth to 0 and ends
        // "b".
        depth += isText ? 0 : (c == '{' || c == '[') - (c == '}' || c == ']');
        const bool isEnd = !isText && ((c == ',' && depth == 1) || depth == 0);
        // Nothing lies between the brackets of an empty object or array, so it yields no member.
        if (!isEnd || start == i)
            continue;
        const QByteArray member = json.sliced(start, i - start);
        // Members of an array have no name and get their index instead, which lets a path such as
        // "/combos/0" lead into an array.
        const qsizetype colon = json.startsWith('{') ? member.indexOf("\":") : -1;
        members.push_back({colon < 0 ? QByteArray::number(members.size()) : member.sliced(1, colon - 1),
                           colon < 0 ? member : member.sliced(colon + 2)});
        start = i + 1;
    }
    return members;
}

// An absolute path is taken as it is; anything else is the name of a window whose file ReviewFiles
// knows.
QString PathOf(const QString& window)
{
    return window.startsWith('/') ? window : ReviewFiles::PathFor(window);
}

// The first character is enough to tell the kinds of JSON values apart, so the value must not be
// empty.
const char* KindOf(const QByteArray& value)
{
    switch (value[0]) {
    case '"': return "text";
    case '{': return "object";
    case '[': return "array";
    case 'n': return "null";
    case 't':
    case 'f': return "boolean";
    default: return "number";
    }
}

}

ReviewDriver::ReviewDriver(const QStringList& switches)
{
    // Both are static so that they outlive the windows of all drivers in this process.
    static const SessionEnd session;
    static const HurriedClock clock;
    const auto real = std::make_shared<SampleService>(Deployment::OfBuild()); // for runs that ask the real service
    const auto createClient = [=] {
        return std::make_shared<LibraryClient>(real->ConnectAll(), Deployment::OfBuild());
    };
    m_window = CreateReviewWindow(switches, {.CreateClient = createClient, .Session = session}, clock,
                                  [=] { return real->ConnectAll(); });
    m_window->Show();
    Settle();
}

QJsonObject ReviewDriver::Read(const QString& window) const
{
    // Text that is not valid JSON gives an empty object, not an error.
    return QJsonDocument::fromJson(ReadFile(PathOf(window))).object();
}

QStringList ReviewDriver::Keys(const QString& path, const QString& window) const
{
    QByteArray place = ReadFile(PathOf(window));
    // Each name goes one level deeper: "/download/buttons/0" ends at the text of the first button,
    // whose members are then listed.
    for (const QString& name : path.split('/', Qt::SkipEmptyParts)) {
        const std::vector<Member> members = MembersOf(place);
        place = std::ranges::find(members, name.toUtf8(), &Member::first)->second;
    }
    QStringList keys;
    for (const auto& [name, value] : MembersOf(place))
        keys += name + ":" + KindOf(value);
    return keys;
}

void ReviewDriver::Await(const std::function<bool(const QJsonObject&)>& condition, const QString& window)
{
    const bool isMet = WaitFor([&] { return QFile::exists(PathOf(window)) && condition(Read(window)); });
    // Shows the state last read. The assertion leaves this function alone, so the calling test
    // continues after a timeout.
    ASSERT_TRUE(isMet) << QJsonDocument(Read(window)).toJson().toStdString();
}

void ReviewDriver::Press(Qt::Key key, Qt::KeyboardModifiers modifiers)
{
    // Without the namespace, the name would mean this method and not the free function.
    Quillmere::Press(key, modifiers);
}

void ReviewDriver::ClickAt(double x, double y)
{
    // A dialog or opened list may be in front and then gets the click, with the position counted
    // from its own corner. With no active window, the driver's own one gets it.
    const QWidget* front = QApplication::activeWindow();
    QTest::mouseClick((front ? front : m_window.get())->windowHandle(), Qt::LeftButton, {},
                      QPoint(qRound(x), qRound(y)));
    Settle();
}

void ReviewDriver::Click(const QJsonArray& buttons, const QString& name)
{
    for (const QJsonValue& button : buttons) {
        if (button["name"] == name)
            return ClickAt(button["x"].toDouble(), button["y"].toDouble());
    }
    ADD_FAILURE() << "no button " << name.toStdString();
}

}
