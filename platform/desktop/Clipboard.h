#pragma once

#include <QObject>
#include <QStringList>

#include <memory>
#include <optional>

class QMimeData;

namespace Quillmere {

/// Files and folders on their way from one program to another.
struct FileList
{
    QStringList Paths; // as the sender gave them; what is no local file stays an address
    bool Move = false; // cut, not copied
};

// A list as file managers write and read it, on the clipboard or dragged.

std::unique_ptr<QMimeData> ToMimeData(const FileList& files);
bool HoldsFiles(const QMimeData& data);
FileList FilesOf(const QMimeData& data);

/// The desktop's clipboard, and a number that changes whenever its content does. For the UI thread.
class Clipboard : public QObject
{
    Q_OBJECT

public:
    Clipboard();

    quint32 Sequence() const { return m_sequence; }

    bool HasFiles() const;
    FileList Files() const;
    /// Empty when there is none.
    QString Text() const;

    // False when the desktop refuses.
    bool SetFiles(const FileList& files);
    bool SetText(const QString& text);
    void Clear();

signals:
    void Changed();

private:
    void CountChange();
    void LookAgain();
    bool Set(std::unique_ptr<QMimeData> data);

    quint32 m_sequence = 1;
    std::optional<size_t> m_fingerprint; // of the content last seen, where changes can be missed
};

}
