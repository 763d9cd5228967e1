#include "updates/StartToken.h"

#include "base/Files.h"
#include "updates/UpdateFailures.h"
#include "updates/UpdateFiles.h"

#include <QFile>

namespace Quillmere {

void StartToken::Prepare() const
{
    UpdateFiles::NoLinks(m_file);
    MakeFolderOf(m_file);
    QFile file(m_file); // not flushed, as `AtomicText` does: the start waits for this, and a crash makes it worthless
    if (file.open(QIODevice::WriteOnly | QIODevice::Unbuffered) && file.write(m_text.toLatin1()) == m_text.size())
        return;
    file.remove();
    throw Exception(ErrorKind::Io, m_file + ": can't be written");
}

void StartToken::Confirm() const
{
    if (!Succeeds([this] { UpdateFiles::Replace(ReadyFile(), m_file); }))
        UpdateFiles::AtomicText(ReadyFile(), m_text.toLatin1());
}

bool StartToken::IsConfirmed() const
{
    QByteArray content;
    return QFile::exists(ReadyFile()) && Succeeds([&] { content = UpdateFiles::BoundedText(ReadyFile()); }) &&
           content == m_text.toLatin1();
}

void StartToken::Remove() const
{
    QFile::remove(m_file);
    QFile::remove(ReadyFile());
}

}
