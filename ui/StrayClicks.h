#pragma once

#include <QObject>
#include <QPointF>
#include <QPointer>
#include <QWidget>

namespace Quillmere {

/// Keeps a second click from what has come under the pointer since the first one: people who click twice, or once more
/// because nothing has happened yet, mean what stood there. In the same place as the last press, another one counts
/// - within the time of a double-click only for the button, the row or the window that took the last one, and for a
///   `OneClickButton` not at all,
/// - within a second for a `OneClickButton` only if it still says the same.
///
/// Whoever goes to another button, or presses a key, is never held up.
class StrayClicks : public QObject
{
public:
    explicit StrayClicks(QObject* program) : QObject(program) {}

    /// For runs that tell a test driver what has come: its next click means that, however soon. Only a double-click on
    /// a `OneClickButton` stays one.
    static void ExpectClicks();

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    struct Press
    {
        QPointer<const QWidget> Taker;
        int Meaning = 0; // `Element::Meaning`
        QString Text;
        QPointF Place;
        quint64 Time = 0;        // ms
        bool IsSecond = false;   // of a double-click
        bool IsOutdated = false; // whoever clicks next knows what has come since
    };

    bool IsStray(const Press& press) const;

    Press m_last;
};

}
