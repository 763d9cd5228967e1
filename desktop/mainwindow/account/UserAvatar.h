#pragma once

#include "base/RequestGate.h"
#include "ui/Tasks.h"

#include <QImage>

namespace Quillmere {

struct MainWindowState;

/// The signed-in user's picture in their Baidu drive. It comes from the disk, and once a day anew from the drive.
class UserAvatar : public QObject
{
public:
    explicit UserAvatar(MainWindowState& state);

    /// The picture, cut out as a circle; null when there is none.
    const QImage& Picture() const { return m_picture; }
    Event<> Changed;

private:
    void Follow();
    void Show(const QImage& picture);
    Task<> Load(QString user);

    MainWindowState& m_state;
    QString m_user; // whose picture is shown or on its way; empty without one
    RequestGate m_loads;
    QImage m_picture;
};

}
