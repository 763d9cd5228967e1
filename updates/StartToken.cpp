#include "updates/StartToken.h"

#include "updates/UpdateFailures.h"
#include "updates/UpdateFiles.h"

#include <QFile>

namespace Quillmere {

void StartToken::Prepare() const
{
    UpdateFiles::AtomicText(m_file, m_text.toLatin1());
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
