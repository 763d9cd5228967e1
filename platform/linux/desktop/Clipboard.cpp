/*
 * Translates file lists to and from the forms that file managers put on the clipboard, and counts
 * the clipboard's changes. Reading and writing go through Qt's clipboard, with `ToMimeData` and
 * `FilesOf` as the two directions. Each counted change raises `m_sequence` and emits `Changed`. On
 * Wayland, a fingerprint of the contents shows whether something changed while the program was out
 * of focus.
 */
#include "platform/desktop/Clipboard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QUrl>

namespace Quillmere {

namespace {

constexpr char PlainText[] = "text/plain";
constexpr char UriList[] = "text/uri-list";
// GTK's file managers: "copy" or "cut", then an address a line.
constexpr char GtkFiles[] = "x-special/gnome-copied-files";
// KDE's: "1" beside the addresses when they were cut.
constexpr char KdeCut[] = "application/x-kde-cutselection";

/// Wayland tells a program of the clipboard only while it has the focus, and anew each time that it gets it.
bool IsOnWayland()
{
    return QGuiApplication::platformName().startsWith("wayland");
}

size_t Fingerprint(const QMimeData* data)
{
    return data ? qHashMulti(0, data->formats(), data->data(PlainText), data->data(UriList)) : 0;
}

}

std::unique_ptr<QMimeData> ToMimeData(const FileList& files)
{
    QList<QUrl> addresses;
    QByteArray gtk = files.Move ? "cut" : "copy";
    for (const QString& path : files.Paths) {
        addresses += QUrl::fromLocalFile(path);
        gtk += '\n' + addresses.last().toEncoded();
    }
    auto data = std::make_unique<QMimeData>();
    data->setUrls(addresses);
    data->setData(GtkFiles, gtk);
    data->setData(KdeCut, files.Move ? "1" : "0");
    return data;
}

bool HoldsFiles(const QMimeData& data)
{
    return data.hasFormat(UriList) || data.hasFormat(GtkFiles);
}

FileList FilesOf(const QMimeData& data)
{
    QByteArrayList gtk = data.data(GtkFiles).split('\n');
    // Splitting empty data still gives one empty part, so there is a first one to take even
    // without GTK's format.
    const QByteArray verb = gtk.takeFirst().trimmed();
    QList<QUrl> addresses = data.urls();
    // GTK's lines are used only when there is no usable address list, or each file would come
    // twice.
    if (addresses.isEmpty())
        for (const QByteArray& line : gtk)
            if (!line.trimmed().isEmpty())
                addresses += QUrl::fromEncoded(line.trimmed());

    FileList files{.Move = verb == "cut" || data.data(KdeCut).startsWith('1')};
    for (const QUrl& address : addresses) {
        const QString path = address.isLocalFile() ? address.toLocalFile() : address.toString();
        files.Paths += path.section(QChar::Null, 0, 0); // some file managers end their lists with one
    }
    return files;
}

Clipboard::Clipboard()
{
    // On Wayland, news without the focus is left to `LookAgain`, which compares once the focus is
    // back.
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, [this] {
        if (!IsOnWayland() || QGuiApplication::applicationState() == Qt::ApplicationActive)
            CountChange();
    });
    if (IsOnWayland())
        connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &Clipboard::LookAgain);
}

/// Counts a change that was missed without the focus. What the clipboard holds at the program's start is no change.
void Clipboard::LookAgain()
{
    if (QGuiApplication::applicationState() != Qt::ApplicationActive)
        return;
    const size_t fingerprint = Fingerprint(QGuiApplication::clipboard()->mimeData());
    // At the first look there is no old fingerprint, so the new one is compared with itself and
    // nothing is counted.
    if (m_fingerprint.value_or(fingerprint) != fingerprint)
        CountChange();
    m_fingerprint = fingerprint;
}

void Clipboard::CountChange()
{
    ++m_sequence;
    // Renewed here, too, or `LookAgain` would count the same change again at the next focus.
    if (IsOnWayland())
        m_fingerprint = Fingerprint(QGuiApplication::clipboard()->mimeData());
    emit Changed();
}

bool Clipboard::HasFiles() const
{
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    return data && HoldsFiles(*data);
}

FileList Clipboard::Files() const
{
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    return data ? FilesOf(*data) : FileList();
}

QString Clipboard::Text() const
{
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    return data && data->hasFormat(PlainText) ? data->text() : QString();
}

bool Clipboard::SetFiles(const FileList& files)
{
    return Set(ToMimeData(files));
}

bool Clipboard::SetText(const QString& text)
{
    auto data = std::make_unique<QMimeData>();
    data->setText(text);
    return Set(std::move(data));
}

// The clipboard takes ownership, so `own` is kept just to compare addresses. If the clipboard then
// holds another object, or none, the data wasn't taken and the result is false.
bool Clipboard::Set(std::unique_ptr<QMimeData> data)
{
    const QMimeData* const own = data.get();
    QGuiApplication::clipboard()->setMimeData(data.release());
    return QGuiApplication::clipboard()->mimeData() == own;
}

void Clipboard::Clear()
{
    QGuiApplication::clipboard()->clear();
}

}
