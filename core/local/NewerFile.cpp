/*
 * Gathers the member names of both JSON texts into two flat sets, and copies the stored file only
 * if it has a name that `known` lacks; values are not compared.
 */
#include "core/local/NewerFile.h"

#include "base/Files.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QSet>

namespace Quillmere {

namespace {

void AddNames(const QJsonValue& value, QSet<QString>& names)
{
    for (const QJsonValue& item : value.toArray())
        AddNames(item, names);
    const QJsonObject object = value.toObject();
    for (const QString& name : object.keys()) {
        names.insert(name);
        AddNames(object[name], names);
    }
}

/// The names of all members, at any depth.
QSet<QString> NamesIn(const QByteArray& json)
{
    QSet<QString> names;
    AddNames(QJsonDocument::fromJson(json).object(), names);
    return names;
}

}

void KeepIfNewer(const QString& path, const QByteArray& known)
{
    if (!QFile::exists(path))
        return;
    const QByteArray stored = ReadFile(path);
    // A stored text that isn't a JSON object yields no names, so it is never copied.
    if (!NamesIn(known).contains(NamesIn(stored)))
        ReplaceFile(path + ".newer", stored);
}

}
