#pragma once

#include "ui/ShownList.h"

#include <QTest>

#include <gtest/gtest.h>

namespace Quillmere {

/// Runs the event loop until nothing is left to do.
void Settle();

/// The shown element with this text, or whose tool tip it is. Null, and a failed test, when there is none.
Element* Find(const QWidget& window, const QString& text);

/// Waits until the condition is met. False after a minute, which is long even for a machine that does much else; a test
/// that has failed already waits no more, so that it ends soon.
template <class Condition>
bool WaitFor(Condition condition)
{
    return QTest::qWaitFor(condition, testing::Test::HasFailure() ? 1'000 : 60'000);
}

/// Waits for all workers when a fixture ends. It stands behind the members that they use, so that these live as long.
struct WorkersEnd
{
    ~WorkersEnd();
};

/// Waits until the text stands in the window that the user has before them.
void AwaitShown(const QString& text);
/// Waits until the element with this text or tool tip reacts there.
void AwaitEnabled(const QString& text);
/// Clicks on it there, as soon as it reacts.
void ClickShown(const QString& text);

/// What the user does, through the windowing system: what is covered or disabled doesn't react.
void Click(const QWidget& window, const QString& text);
void Click(const Element* element);
/// Clicks at the place of the last click, whatever is there by now, so many milliseconds after it.
void ClickAgain(int later);
void DoubleClick(const QWidget& window, const QString& text);
void PointAt(const QWidget& window, QPoint point);
void Press(Qt::Key key, Qt::KeyboardModifiers modifiers = {});
/// Keeps the key down, so that it repeats.
void Hold(Qt::Key key);
void Type(const QString& text);

}
