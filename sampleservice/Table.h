#pragma once

#include <QString>

#include <map>
#include <optional>
#include <utility>

namespace Quillmere::Sample {

/// Records by key. It remembers the former state of those that the current request changes, so that the changes can be
/// taken back, or written down without a look at all the others.
template <class Record>
class Table
{
public:
    const std::map<QString, Record>& All() const { return m_records; }

    /// Null when there is none.
    const Record* Find(const QString& key) const
    {
        const auto found = m_records.find(key);
        return found == m_records.end() ? nullptr : &found->second;
    }

    /// The record, to be changed. It is made when there is none.
    Record& operator[](const QString& key)
    {
        Remember(key);
        return m_records[key];
    }

    /// Removes a record. Returns whether there was one.
    bool Remove(const QString& key)
    {
        Remember(key);
        return m_records.erase(key) > 0;
    }

    void TakeBack()
    {
        for (auto& [key, before] : m_before) {
            if (before)
                m_records.insert_or_assign(key, std::move(*before));
            else
                m_records.erase(key);
        }
        Keep();
    }

    void Keep() { m_before.clear(); }

    /// Shows each record that isn't as it was: its key, and null where it is gone.
    template <class See>
    void EachChange(const See& see) const
    {
        for (const auto& [key, before] : m_before) {
            const Record* record = Find(key);
            if (record ? before != *record : before.has_value())
                see(key, record);
        }
    }

private:
    void Remember(const QString& key)
    {
        const auto [entry, isNew] = m_before.try_emplace(key);
        if (!isNew)
            return;
        if (const Record* record = Find(key))
            entry->second = *record;
    }

    std::map<QString, Record> m_records;
    std::map<QString, std::optional<Record>> m_before;
};

}
