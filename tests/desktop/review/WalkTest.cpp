/*
 * Runs each row of WalkRows() as one test: it starts the program through a ReviewDriver, carries
 * out the row's steps in order and then looks for faults in the window that is active at the end.
 * Steps that need a place or a value wait until the state file named by the row shows it. Errors
 * that reach the error sink meanwhile are collected under a mutex and compared with the row's
 * Reported last. The sink is set before the program starts and taken away after the Walker is
 * gone.
 */
#include "tests/desktop/review/Walk.h"

#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "tests/desktop/review/Inspection.h"
#include "tests/desktop/review/ReviewDriver.h"
#include "tests/ui/Hands.h"

#include <QApplication>
#include <QJsonArray>
#include <QMenu>
#include <QTemporaryDir>
#include <QTest>

#include <gtest/gtest.h>

#include <mutex>

namespace Quillmere {
namespace {

// A name wins over an index: "2" is first looked for as the text of a naming member and only then
// taken as the third item. An index out of range gives undefined, an unknown word null.
QJsonValue ItemOf(const QJsonArray& items, const QString& name)
{
    bool isNumber = false;
    const int number = name.toInt(&isNumber);
    for (const QJsonValue& item : items) {
        for (const char* key : {"name", "id", "text", "title", "label"}) {
            if (item[key] == name)
                return item;
        }
    }
    return isNumber ? items.at(number) : QJsonValue();
}

QJsonValue Find(const QJsonObject& state, const QString& path)
{
    // "account.buttons.refresh" goes through two objects and then picks an array item. A missing
    // part gives undefined, and looking into that gives undefined again, so no check is needed on
    // the way.
    QJsonValue value = state;
    for (const QString& part : path.split('.'))
        value = value.isArray() ? ItemOf(value.toArray(), part) : value[part];
    return value;
}

/// Something with a place of its own, or a pair of keys that end in "X" and "Y". Null while there is none.
QPoint PlaceIn(const QJsonObject& state, const QString& path)
{
    const QJsonValue place = Find(state, path);
    // For "table" without an object of its own, this reads "tableX" and "tableY". Missing numbers
    // count as 0, which makes the null point that callers wait on.
    const QPointF middle = place.isObject()
                               ? QPointF(place["x"].toDouble(), place["y"].toDouble())
                               : QPointF(Find(state, path + "X").toDouble(), Find(state, path + "Y").toDouble());
    return middle.toPoint();
}

class Walker
{
public:
    explicit Walker(const WalkRow& row)
        : m_file(row.File), m_driver(QString(row.Switches).split(' ', Qt::SkipEmptyParts) + OutputFor(row))
    {
        // A dot marks a file name, which lies in the folder that OutputFor has passed to the
        // program. A word without a dot goes to the driver as it is.
        if (m_file.contains('.'))
            m_file.prepend(m_output.path() + '/');
    }

    void Go(const QString& step)
    {
        // The words are tested before the signs, so that "type a=b" types its text instead of
        // waiting. The first sign splits the step: "message~a=b" waits for "a=b" within message. A
        // lone "=" stands at 0 and remains a key.
        if (step.startsWith("click "))
            Click(step.sliced(6));
        else if (step.startsWith("type "))
            Type(step.sliced(5));
        else if (step.startsWith("see "))
            AwaitShown(step.sliced(4));
        else if (step.startsWith("choose "))
            Choose(step.sliced(7));
        else if (const qsizetype sign = step.indexOf(QRegularExpression("[=~]")); sign > 0)
            Await(step.first(sign), step[sign] == '~', step.sliced(sign + 1));
        else
            Press(step);
    }

private:
    QStringList OutputFor(const WalkRow& row) const
    {
        return QString(row.File).contains('.') ? QStringList{"--review-output", m_output.path()} : QStringList();
    }

    void Click(const QString& path)
    {
        SCOPED_TRACE("click " + path.toStdString());
        m_driver.Await([&](const QJsonObject& state) { return !PlaceIn(state, path).isNull(); }, m_file);
        // Read anew after the wait, because the predicate keeps no place.
        const QPoint place = PlaceIn(m_driver.Read(m_file), path);
        m_driver.ClickAt(place.x(), place.y());
    }

    void Await(const QString& path, bool isPart, const QString& value)
    {
        SCOPED_TRACE((path + "=" + value).toStdString());
        m_driver.Await(
            [&](const QJsonObject& state) {
                // Numbers and booleans become text, so steps can say "total=1" or "enabled=true".
                // Lists are joined by line breaks, and a missing value equals the empty text.
                const QVariant found = Find(state, path).toVariant();
                const QString text =
                    found.typeId() == QMetaType::QVariantList ? found.toStringList().join('\n') : found.toString();
                return isPart ? text.contains(value) : text == value;
            },
            m_file);
    }

    static void Choose(const QString& text)
    {
        const auto menu = [] { return qobject_cast<QMenu*>(QApplication::activePopupWidget()); };
        ASSERT_TRUE(WaitFor([&] { return menu() != nullptr; }));
        for (QAction* item : menu()->actions()) {
            if (item->text().startsWith(text)) {
                QTest::mouseClick(menu(), Qt::LeftButton, {}, menu()->actionGeometry(item).center());
                // Must leave the loop here: the click may close the menu, and menu() would then be
                // null for the next item.
                return Settle();
            }
        }
        FAIL() << "no " << text.toStdString() << " in the menu";
    }

    void Press(const QString& name)
    {
        // Only the first combination counts: "Ctrl+Shift+F7" gives F7 with two modifiers.
        const QKeyCombination key = QKeySequence::fromString(name)[0];
        m_driver.Press(key.key(), key.keyboardModifiers());
    }

    // Stands before m_driver, whose switches need the path, and so also outlives it when the
    // members are destroyed.
    const QTemporaryDir m_output;
    QString m_file;
    ReviewDriver m_driver;
};

class Walk : public testing::TestWithParam<WalkRow>
{
protected:
    Walk()
    {
        SetErrorSink([this](const std::exception_ptr& error, const char* module, bool) {
            const std::scoped_lock guard(m_mutex);
            m_reported += QString(module) + ": " + MessageOf(error);
        });
    }
    // The sink holds this, so it has to go before the list and the mutex do.
    ~Walk() override { SetErrorSink({}); }

    /// Looks for faults in the window at its usual size and at its smallest.
    void Inspect()
    {
        auto* window = dynamic_cast<Window*>(QApplication::activeWindow());
        ASSERT_TRUE(window);
        window->Closing += [](CloseRequest& request) { request.Refused = true; }; // some go by themselves
        Settle(); // files tell of changes before they are drawn
        SavePicture(*window);
        // Both sizes are read before the first resize, so the usual one is still the window's own.
        for (const QSize size : {window->size(), window->minimumSize()}) {
            window->resize(size);
            Settle();
            EXPECT_EQ(FaultsOf(*window).join('\n').toStdString(), "")
                << window->windowTitle().toStdString() << " at " << size.width() << "x" << size.height();
        }
    }

    QStringList Reported()
    {
        const std::scoped_lock guard(m_mutex);
        return m_reported;
    }

private:
    static QString MessageOf(const std::exception_ptr& error)
    {
        // An exception_ptr shows its content only by being thrown again.
        try {
            std::rethrow_exception(error);
        } catch (const std::exception& exception) {
            return QString::fromUtf8(exception.what());
        } catch (...) {
            return "?";
        }
    }

    /// Saves a picture where `tools/review` wants it.
    static void SavePicture(Window& window)
    {
        const QString folder = qEnvironmentVariable("REVIEW_PICTURES");
        const WalkRow& row = GetParam();
        if (folder.isEmpty())
            return;
        // This compares pointers, not letters. It works because the parameter is a copy of the row
        // and keeps the same Name pointer. The fourth row gets "003-" before its name.
        const auto number = std::ranges::find(WalkRows(), row.Name, &WalkRow::Name) - WalkRows().begin();
        const QString file = folder + QString("/%1-%2").arg(number, 3, 10, QChar('0')).arg(row.Name);
        window.grab().save(file + ".png");
        ReplaceFile(file + ".txt", row.Switches + QByteArray("\n") + row.Steps);
    }

    std::mutex m_mutex;
    QStringList m_reported;
};

TEST_P(Walk, LeadsToAWindowWithoutFaults)
{
    const WalkRow& row = GetParam();
    Walker walker(row);
    for (const QString& step : QString(row.Steps).split("; ", Qt::SkipEmptyParts)) {
        walker.Go(step);
        // A failed ASSERT leaves only the helper it stands in, so the walk has to be stopped here.
        if (HasFatalFailure())
            return;
    }
    Inspect();
    for (const QString& error : Reported())
        EXPECT_TRUE(*row.Reported && error.contains(row.Reported)) << error.toStdString();
}

// The row's Name becomes part of the test's name, so it must be unique and made of letters, digits
// or underscores.
INSTANTIATE_TEST_SUITE_P(To, Walk, testing::ValuesIn(WalkRows()), [](const auto& info) { return info.param.Name; });

}
}
