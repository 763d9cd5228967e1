/*
 * Hands files and web addresses to other programs on the desktop. Revealing a file and showing its
 * properties go over the session bus to the file manager, while plain opening starts a
 * command-line opener. RevealFile and OpenFile fall back on each other, one by opening the folder,
 * the other by revealing a launcher. OpenFileWith asks a portal whose answer comes later as a
 * signal, so PortalAnswer has to listen before the request goes out.
 */
#include "platform/desktop/FileManager.h"

#include "base/Errors.h"
#include "platform/linux/desktop/StartProgram.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusUnixFileDescriptor>
#include <QEventLoop>
#include <QFile>
#include <QFileInfo>
#include <QGuiApplication>
#include <QUrl>
#include <QUuid>
#include <QWindow>

#include <cerrno>

#include <fcntl.h>
#include <unistd.h>

namespace Quillmere {

namespace {

const QString Portal = "org.freedesktop.portal.Desktop";
const QString PortalPath = "/org/freedesktop/portal/desktop";

constexpr int AnswerLimit = 10'000; // ms; the service may have to be started first

/// Asks the desktop to do something, and returns whether it did. What it can't do, this program does in its own way.
bool AskDesktop(const QDBusMessage& call)
{
    // An error reply and a timeout have other message types, so both count as not done.
    return QDBusConnection::sessionBus().call(call, QDBus::Block, AnswerLimit).type() == QDBusMessage::ReplyMessage;
}

bool AskFileManager(const QString& method, const QString& path)
{
    QDBusMessage call = QDBusMessage::createMethodCall("org.freedesktop.FileManager1", "/org/freedesktop/FileManager1",
                                                       "org.freedesktop.FileManager1", method);
    call << QStringList(QUrl::fromLocalFile(path).toString(QUrl::FullyEncoded)) << QString();
    return AskDesktop(call);
}

void HandOver(const QString& pathOrAddress)
{
    // The second opener gets its turn just when the first isn't installed; one that starts and
    // soon fails throws from StartProgram.
    if (!StartProgram({"xdg-open", pathOrAddress}) && !StartProgram({"gio", "open", pathOrAddress}))
        throw Exception(ErrorKind::System, "No program to open files with");
}

/// The answer to one question that a portal asks the user.
class PortalAnswer : public QObject
{
    Q_OBJECT

public:
    PortalAnswer()
    {
        const QDBusConnection bus = QDBusConnection::sessionBus();
        // The portal builds the request's path from the caller's bus name and the token: ":1.42"
        // becomes "1_42".
        const QString sender = bus.baseService().mid(1).replace('.', '_');
        QDBusConnection(bus).connect(Portal, PortalPath + "/request/" + sender + '/' + m_token,
                                     "org.freedesktop.portal.Request", "Response", this, SLOT(Take(uint, QVariantMap)));
    }

    const QString& Token() const { return m_token; }

    void Wait(std::stop_token stop)
    {
        // A stop can come from another thread, so the quit is queued to the loop's own. Queued, it
        // also still works if the stop came before exec.
        const std::stop_callback wake(stop,
                                      [this] { QMetaObject::invokeMethod(&m_loop, "quit", Qt::QueuedConnection); });
        if (m_code < 0)
            m_loop.exec();
        ThrowIfCancelled(stop);
        constexpr int failed = 2; // 0 is done, 1 dismissed
        if (m_code == failed)
            throw Exception(ErrorKind::System, "The chosen program could not be started");
    }

private slots:
    void Take(uint code, const QVariantMap&)
    {
        m_code = int(code);
        m_loop.quit();
    }

private:
    // Id128 leaves out the dashes, which a D-Bus object path may not contain.
    const QString m_token = "quillmere_" + QUuid::createUuid().toString(QUuid::Id128);
    QEventLoop m_loop; // of a worker, which has no other
    int m_code = -1;
};

}

void RevealFile(const QString& path)
{
    if (!AskFileManager("ShowItems", path))
        OpenFile(QFileInfo(path).absolutePath());
}

void OpenFile(const QString& path)
{
    // The folder test also lets RevealFile fall back to a folder whose name ends in .desktop
    // without being called again for it.
    if (path.endsWith(".desktop", Qt::CaseInsensitive) && !QFileInfo(path).isDir())
        RevealFile(path); // Xfce would run the command in it, and goes by this name alone
    else
        HandOver(path);
}

void OpenAddress(const QString& address)
{
    const QUrl url(address, QUrl::StrictMode);
    if ((url.scheme() != "https" && url.scheme() != "http") || url.host().isEmpty())
        throw Exception(ErrorKind::Argument, "No web address");
    HandOver(url.toString(QUrl::FullyEncoded));
}

bool ShowFileProperties(const QString& path)
{
    return AskFileManager("ShowItemProperties", path);
}

// False means that the portal didn't take the request, so the caller can try another way. A
// question that the user dismissed still gives true.
bool OpenFileWith(const QString& path, const QString& owner, std::stop_token stop)
{
    const int file = ::open(QFile::encodeName(path), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        ThrowSystemError(errno, path);
    const QDBusUnixFileDescriptor handle(file); // a copy
    ::close(file);

    PortalAnswer answer;
    QDBusMessage call =
        QDBusMessage::createMethodCall(Portal, PortalPath, "org.freedesktop.portal.OpenURI", "OpenFile");
    call << owner << QVariant::fromValue(handle) << QVariantMap{{"handle_token", answer.Token()}, {"ask", true}};
    if (!AskDesktop(call))
        return false;
    answer.Wait(stop);
    return true;
}

QString OwnerName(const QWindow* window)
{
    // A winId of 31457287 gives "x11:1e00007"; without a window, or off X11, the owner is left
    // empty.
    return window && QGuiApplication::platformName() == "xcb" ? "x11:" + QString::number(window->winId(), 16)
                                                              : QString();
}

}

#include "FileManager.moc"
