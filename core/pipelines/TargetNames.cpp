#include "core/pipelines/TargetNames.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"

using namespace std::chrono_literals;

namespace Quillmere {

QString TransferName(const QSet<QString>& taken, const QString& wanted)
{
    constexpr qsizetype longest = 255;
    if (!taken.contains(wanted.toCaseFolded()))
        return wanted;
    const QString extension = Extension(wanted);
    const qsizetype dot = wanted.lastIndexOf('.');
    const QString stem = dot < 0 ? wanted : wanted.first(dot);
    for (int number = 1; number < 10'000; number++) {
        const QString end = QString(" (%1)").arg(number) + extension;
        if (end.size() > longest)
            throw LibraryException("CLOUD_INVALID_NAME", "扩展名过长，无法生成合法的重名文件名");
        const QString name = Truncated(stem, longest - end.size()) + end;
        if (!taken.contains(name.toCaseFolded()))
            return name;
    }
    throw Exception::ForUser(ErrorKind::Io, "同名文件过多，请选择其他目录");
}

QString TargetNames::Choose(const QString& folder, const QString& wanted)
{
    auto names = m_folders.find(folder);
    if (names == m_folders.end() || m_clock.Uptime() - names->ReadAt > 1min)
        names = m_folders.insert(folder, Read(folder));
    const QString name = TransferName(names->Taken, wanted);
    names->Taken.insert(name.toCaseFolded());
    return name;
}

TargetNames::Names TargetNames::Read(const QString& folder) const
{
    Names names{.ReadAt = m_clock.Uptime()};
    try {
        ForEachInFolder(folder, m_listing,
                        [&](const CloudFile& file) { names.Taken.insert(file.Name.toCaseFolded()); });
    } catch (const LibraryException& fault) {
        if (fault.ResponseStatus || fault.Code == "INVALID_RESPONSE")
            throw;
        throw Exception::ForUser(ErrorKind::Io, fault.Message()); // the listing's own words say most
    }
    return names;
}

}
