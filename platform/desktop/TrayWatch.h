#pragma once

#include <QObject>

#include <chrono>

namespace Quillmere {

/// Notices that the desktop's tray has gone, and hasn't come back in the time of a restart.
class TrayWatch : public QObject
{
    Q_OBJECT

public:
    explicit TrayWatch(std::chrono::milliseconds restart);

signals:
    void Gone();
};

}
