#include "sampleservice/StateStore.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Json.h"
#include "base/Text.h"
#include "platform/FileLock.h"

#include <QFile>
#include <QUrl>

namespace Quillmere::Sample {

namespace {

/// How many lines that nobody needs any more may be left in the journal, besides as many as it has records.
constexpr qsizetype MostWaste = 20'000;

/// A line for the record: its table, its key, and its JSON unless it is gone. An empty line ends what belongs together.
template <class Record>
QByteArray Line(const char* table, const QString& key, const Record* record)
{
    return table + (" " + EscapeData(key).toLatin1()) + (record ? " " + WriteJson(*record) : "") + "\n";
}

qsizetype CountRecords(State& memory)
{
    size_t count = 0;
    memory.EachTable([&](const char*, const auto& table) { count += table.All().size(); });
    return qsizetype(count);
}

/// Reads a record into its table. What another version of the program has written, and this one can't read, is dropped.
template <class Record>
void Apply(Table<Record>& table, const QString& key, const QByteArray& json)
{
    try {
        if (auto record = ReadJson<Record>(json))
            table[key] = std::move(*record);
    } catch (const Exception&) {
        table.Remove(key);
    }
}

}

StateStore::StateStore(const QString& folder) : m_path(folder.isEmpty() ? QString() : folder + "/journal")
{
    if (!m_path.isEmpty())
        MakeFolderOf(m_path);
}

StateStore::Visit::Visit(StateStore& store)
    : Memory(store.m_memory),
      m_store(store),
      m_guard(store.m_mutex),
      m_lock(store.m_path.isEmpty() ? nullptr : std::make_unique<FileLock>(FileLock::Await(store.m_path + ".lock")))
{
    if (m_lock)
        m_store.ReadNews();
}

StateStore::Visit::~Visit()
{
    Memory.EachTable([](const char*, auto& table) { table.TakeBack(); });
}

void StateStore::Visit::Keep()
{
    if (m_lock)
        m_store.WriteChanges();
    Memory.EachTable([](const char*, auto& table) { table.Keep(); });
}

void StateStore::ReadNews()
{
    QFile file(m_path);
    if (!file.open(QIODevice::ReadOnly))
        return Rewrite();
    const QByteArray firstLine = file.readLine();
    const bool isAnother = firstLine != m_firstLine;
    if (isAnother) {
        m_memory = State();
        m_firstLine = firstLine;
        m_end = firstLine.size();
    }
    if (file.size() == m_end)
        return;
    file.seek(m_end);
    const QByteArray news = file.readAll();
    ApplyChanges(news);
    if (isAnother && news.count('\n') > 2 * CountRecords(m_memory) + MostWaste)
        Rewrite();
}

void StateStore::ApplyChanges(const QByteArray& lines)
{
    // A killed program may have written half of what belongs together.
    const qsizetype end = lines.lastIndexOf("\n\n");
    if (end < 0)
        return;
    for (const QByteArray& line : lines.first(end).split('\n'))
        Apply(line);
    m_memory.EachTable([](const char*, auto& table) { table.Keep(); });
    m_end += end + 2;
}

void StateStore::Apply(const QByteArray& line)
{
    const QList<QByteArray> parts = line.split(' ');
    if (parts.size() < 2)
        return;
    const QString key = QUrl::fromPercentEncoding(parts[1]);
    const QByteArray json = line.sliced(std::min(line.size(), parts[0].size() + parts[1].size() + 2));
    m_memory.EachTable([&](const char* name, auto& table) {
        if (parts[0] != name)
            return;
        if (json.isEmpty())
            table.Remove(key);
        else
            Sample::Apply(table, key, json);
    });
}

void StateStore::WriteChanges()
{
    QByteArray lines;
    m_memory.EachTable([&](const char* name, const auto& table) {
        table.EachChange([&](const QString& key, const auto* record) { lines += Line(name, key, record); });
    });
    if (lines.isEmpty())
        return;
    lines += "\n";
    QFile file(m_path);
    if (!file.open(QIODevice::ReadWrite | QIODevice::Unbuffered) || !file.resize(m_end) || !file.seek(m_end) ||
        file.write(lines) != lines.size())
        throw Exception(ErrorKind::Io, m_path + ": " + file.errorString());
    m_end += lines.size();
}

/// Writes the journal anew, with what is there now, and nothing of how it came to be.
void StateStore::Rewrite()
{
    m_firstLine = "Sample service " + GuidText(QUuid::createUuid()).toLatin1() + "\n";
    QByteArray text = m_firstLine;
    m_memory.EachTable([&](const char* name, const auto& table) {
        for (const auto& [key, record] : table.All())
            text += Line(name, key, &record);
    });
    text += "\n";
    ReplaceFile(m_path, text);
    m_end = text.size();
}

}
