#pragma once

#include <QFile>
#include <QTemporaryDir>

namespace Quillmere {

/// The desktop's opener of files and addresses, for the life of this object. No other program can be found then.
class FakeOpener
{
public:
    FakeOpener() { qputenv("PATH", m_folder.path().toUtf8()); }
    ~FakeOpener() { qputenv("PATH", m_path); }

    void Install(const QByteArray& script)
    {
        QFile opener(m_folder.filePath("xdg-open"));
        opener.open(QFile::WriteOnly | QFile::Truncate);
        opener.write("#!/bin/sh\n" + script);
        opener.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    /// Installs an opener that only notes what it was given.
    void Install() { Install("printf %s \"$1\" > '" + m_folder.filePath("opened").toUtf8() + "'\n"); }
    /// What the opener was given last; empty if nothing yet.
    QString Opened() const
    {
        QFile opened(m_folder.filePath("opened"));
        return opened.open(QFile::ReadOnly) ? opened.readAll() : QString();
    }

private:
    const QTemporaryDir m_folder;
    const QByteArray m_path = qgetenv("PATH");
};

}
