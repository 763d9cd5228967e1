#pragma once

#include <QObject>
#include <QPointer>
#include <QTimer>

namespace Quillmere {

class Border;
class Element;

/// Shows the tool tips of all elements, as plain text or with the element that they made for it. Qt's own would show
/// file names and service texts that hold tags as formatted text.
class ToolTips : public QObject
{
public:
    explicit ToolTips(QObject* owner);

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    bool ShowFor(QWidget* widget, const QPoint& at);
    void Hide();

    QPointer<Border> m_tip;
    QPointer<Element> m_source;
    QTimer m_end;
};

}
