#pragma once

#include <QObject>
#include <QPointF>
#include <QPointer>
#include <QWidget>

class QMouseEvent;
class QWindow;

namespace Quillmere {

/// Keeps a second click from what has come under the pointer since the first one: people who click twice, or once more
/// because nothing has happened yet, mean what stood there. In the same place as the last press, another one reaches
/// what is new there only after the time of a double-click, and a `OneClickButton` after a second. One that is still
/// the same takes a double-click as one click.
///
/// Whoever has gone to another place, scrolled or pressed a key since is never held up.
class StrayClicks : public QObject
{
public:
    explicit StrayClicks(QObject* program) : QObject(program) {}

    /// Lets a test driver's next click count, however soon, in runs that tell it what has come. Only a double-click on
    /// a `OneClickButton` is still one click.
    static void ExpectClicks();

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    struct Press
    {
        QPointer<const QWidget> Taker;
        int Meaning = 0; // `Element::Meaning`
        QString Text;    // of a `OneClickButton`
        QPointF Place;
        quint64 Time = 0;        // ms
        bool IsSecond = false;   // of a double-click
        bool IsOutdated = false; // whoever clicks next knows what has come since
    };

    static Press Read(const QWindow& window, const QMouseEvent& mouse);
    /// Takes note of a press. Returns whether it may reach what lies there.
    bool Take(const Press& press);
    bool IsStray(const Press& press) const;
    bool IsOnLast(QPointF place) const;
    bool IsSoon(const Press& press) const;

    Press m_last;           // that was taken, unless the user has done something else since
    bool m_isStray = false; // the press at hand
};

}
