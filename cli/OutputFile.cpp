#include "cli/OutputFile.h"

#include "base/Text.h"
#include "cli/CliException.h"
#include "core/local/FileNames.h"
#include "platform/Folders.h"
#include "platform/Moves.h"

#include <QDir>
#include <QFileInfo>

namespace Quillmere {

namespace {

/// Whether some system would open a device under this path, or a stream beside a file's content.
bool IsDevicePath(const QString& path)
{
    const QString native = QDir::toNativeSeparators(path);
    return native.startsWith(R"(\\?\)") || native.startsWith(R"(\\.\)") || path.section('/', -1).contains(':');
}

/// Checks that the path names a new file in a folder that exists. Returns the full path.
QString Examine(const QString& path)
{
    if (IsDevicePath(path))
        throw CliException::File("请使用普通文件路径。");
    ValidateName(path.section('/', -1));
    const QFileInfo target(WithCanonicalParent(path));
    if (!target.dir().exists())
        throw CliException::File("输出目录不存在。");
    if (target.exists() || target.isSymLink())
        throw CliException::File("目标文件或目录已存在。请选择新的文件名。");
    return target.filePath();
}

QString MakeWorkFolder(const QString& beside)
{
    const QString folder = QFileInfo(beside).path() + "/.tarvane-" + QUuid::createUuid().toString(QUuid::Id128);
    if (!QDir().mkdir(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner))
        throw Exception(ErrorKind::Io, folder + ": can't be made");
    return folder;
}

}

OutputFile::OutputFile(const QString& path)
{
    try {
        m_finalPath = Examine(path);
        m_workFolder = MakeWorkFolder(m_finalPath);
    } catch (const CliException&) {
        throw;
    } catch (const Exception&) {
        throw CliException::File("无法在指定路径创建输出文件。请检查文件名和目录权限。");
    }
}

OutputFile::~OutputFile()
{
    QDir(m_workFolder).removeRecursively();
}

void OutputFile::Commit() const
{
    try {
        MoveWithoutReplacing(TemporaryPath(), m_finalPath);
    } catch (const Exception&) {
        throw CliException::File("无法保存到目标位置。请检查路径、权限和同名文件。");
    }
}

}
