#include "platform/desktop/SessionEnd.h"

#include <QCoreApplication>
#include <QDBusConnection>
#include <QEvent>
#include <QSocketNotifier>
#include <QTimer>

#include <csignal>

#include <sys/eventfd.h>
#include <unistd.h>

namespace Quillmere {

namespace {

// At its end a session sends SIGTERM, and SIGHUP right behind it.
constexpr int EndSignals[] = {SIGTERM, SIGHUP, SIGINT};

/// What a signal handler can reach.
int endRequested = -1;

void RequestEnd(int)
{
    const int error = errno;
    ::eventfd_write(endRequested, 1);
    errno = error;
}

/// A second signal of a kind ends the program at once, should it hang.
void Handle(void (*handler)(int))
{
    struct sigaction action = {};
    action.sa_handler = handler;
    action.sa_flags = int(SA_RESETHAND | SA_RESTART);
    for (const int signal : EndSignals)
        ::sigaction(signal, &action, nullptr);
}

}

SessionEnd::SessionEnd(std::chrono::milliseconds pause)
{
    // The program quits by closing its window. So the wish to quit comes from outside: from the X session manager, or
    // from here.
    qApp->installEventFilter(this);

    endRequested = ::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    connect(new QSocketNotifier(endRequested, QSocketNotifier::Read, this), &QSocketNotifier::activated, this, [] {
        eventfd_t count;
        ::eventfd_read(endRequested, &count);
        QCoreApplication::quit();
    });
    Handle(RequestEnd);

    QTimer::singleShot(pause, this, [this] {
        QDBusConnection::systemBus().connect("org.freedesktop.login1", "/org/freedesktop/login1",
                                             "org.freedesktop.login1.Manager", "PrepareForShutdown", this,
                                             SLOT(TakeShutdown(bool)));
    });
}

SessionEnd::~SessionEnd()
{
    Handle(SIG_DFL);
    ::close(std::exchange(endRequested, -1));
}

void SessionEnd::TakeShutdown(bool begins)
{
    if (begins)
        QCoreApplication::quit();
}

bool SessionEnd::eventFilter(QObject* watched, QEvent* event)
{
    const bool isWish = watched == qApp && event->type() == QEvent::Quit && event->spontaneous();
    if (isWish && !std::exchange(m_isEnding, true))
        Began();
    return false;
}

}
