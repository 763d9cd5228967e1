#pragma once

#include "base/DateTime.h"
#include "base/List.h"

#include <QString>
#include <QUuid>

#include <functional>
#include <map>
#include <optional>
#include <set>

/// How records describe themselves to the code that reads, writes and compares them. That code is no template: it
/// reaches every value through its address and a `ValueType`. Code that declares records needs only the marks for their
/// members, such as `Secret`.
namespace Quillmere {

class RecordLayout;

enum class ValueKind : quint8 {
    Boolean,
    Int32,
    UInt32,
    Int64,
    Double,
    Text,
    Guid,
    DateTime,
    Record,
    Optional,
    List,
    Set,
    Map
};

struct ValueType;

/// What a list or an optional value holds.
struct HeldItems
{
    bool AreAbsent = true;
    const void* First = nullptr;
    size_t Count = 0;

    const void* At(size_t index, const ValueType& type) const;
};

/// Meets the items of a set (no values) or the entries of a map one by one, to read them or to fill a new one.
using SeeEntry = std::function<void(const void* key, const void* value)>;
using FillEntry = std::function<void(void* key, void* value)>;

struct ValueType
{
    ValueKind Kind;
    size_t Size;
    size_t Alignment;
    bool (*AreEqual)(const void* a, const void* b) = nullptr; // not of a record, a list or an optional value
    void (*Clear)(void* value) = nullptr;                     // not of a record

    const RecordLayout& (*Layout)() = nullptr; // of a record

    const ValueType* Item = nullptr;                    // of all that holds others
    HeldItems (*Look)(const void* value) = nullptr;     // of a list or an optional value, like the next one
    void* (*Fill)(void* value, size_t count) = nullptr; // puts new items in and returns the first

    const ValueType* Key = nullptr;                                 // of a map: `qint32` or `QString`
    void (*Each)(const void* value, const SeeEntry& see) = nullptr; // of a set or a map, like the next one
    void (*Add)(void* value, const FillEntry& fill) = nullptr;      // a later entry replaces one of the same key
};

inline const void* HeldItems::At(size_t index, const ValueType& type) const
{
    return static_cast<const char*>(First) + index * type.Size;
}

template <class T>
T& As(void* value)
{
    return *static_cast<T*>(value);
}

template <class T>
const T& As(const void* value)
{
    return *static_cast<const T*>(value);
}

template <class T>
bool AreEqual(const void* a, const void* b)
{
    return As<T>(a) == As<T>(b);
}

template <class T>
constexpr ValueType Describe(ValueKind kind)
{
    return {kind, sizeof(T), alignof(T), AreEqual<T>, [](void* value) { As<T>(value) = T(); }};
}

template <class T>
constexpr ValueType DescribeRecord()
{
    return {.Kind = ValueKind::Record, .Size = sizeof(T), .Alignment = alignof(T), .Layout = T::Layout};
}

template <class T>
constexpr ValueType DescribeOptional(const ValueType& item)
{
    using Optional = std::optional<T>;
    ValueType type{.Kind = ValueKind::Optional, .Size = sizeof(Optional), .Alignment = alignof(Optional)};
    type.Clear = [](void* value) { As<Optional>(value).reset(); };
    type.Item = &item;
    type.Look = [](const void* value) {
        const auto& optional = As<Optional>(value);
        return optional ? HeldItems{false, &*optional, 1} : HeldItems();
    };
    type.Fill = [](void* value, size_t) -> void* { return &As<Optional>(value).emplace(); };
    return type;
}

template <class T>
constexpr ValueType DescribeList(const ValueType& item)
{
    ValueType type{.Kind = ValueKind::List, .Size = sizeof(List<T>), .Alignment = alignof(List<T>)};
    type.Clear = [](void* value) { As<List<T>>(value) = List<T>(); };
    type.Item = &item;
    type.Look = [](const void* value) {
        const auto& list = As<List<T>>(value);
        return HeldItems{list.IsAbsent(), list.begin(), list.size()};
    };
    type.Fill = [](void* value, size_t count) -> void* {
        std::vector<T> items(count);
        T* first = items.data();
        As<List<T>>(value) = std::move(items);
        return first;
    };
    return type;
}

template <class T>
constexpr ValueType DescribeSet(const ValueType& item)
{
    ValueType type = Describe<std::set<T>>(ValueKind::Set);
    type.Item = &item;
    type.Each = [](const void* value, const SeeEntry& see) {
        for (const T& each : As<std::set<T>>(value))
            see(&each, nullptr);
    };
    type.Add = [](void* value, const FillEntry& fill) {
        T added{};
        fill(&added, nullptr);
        As<std::set<T>>(value).insert(std::move(added));
    };
    return type;
}

template <class K, class T>
constexpr ValueType DescribeMap(const ValueType& key, const ValueType& item)
{
    ValueType type = Describe<std::map<K, T>>(ValueKind::Map);
    type.Item = &item;
    type.Key = &key;
    type.Each = [](const void* value, const SeeEntry& see) {
        for (const auto& [name, each] : As<std::map<K, T>>(value))
            see(&name, &each);
    };
    type.Add = [](void* value, const FillEntry& fill) {
        K name{};
        T added{};
        fill(&name, &added);
        As<std::map<K, T>>(value).insert_or_assign(std::move(name), std::move(added));
    };
    return type;
}

template <class T>
inline constexpr ValueType TypeOf = DescribeRecord<T>();
template <class T>
inline constexpr ValueType TypeOf<std::optional<T>> = DescribeOptional<T>(TypeOf<T>);
template <class T>
inline constexpr ValueType TypeOf<List<T>> = DescribeList<T>(TypeOf<T>);
template <class T>
inline constexpr ValueType TypeOf<std::set<T>> = DescribeSet<T>(TypeOf<T>);
template <class K, class T>
inline constexpr ValueType TypeOf<std::map<K, T>> = DescribeMap<K, T>(TypeOf<K>, TypeOf<T>);
template <>
inline constexpr ValueType TypeOf<bool> = Describe<bool>(ValueKind::Boolean);
template <>
inline constexpr ValueType TypeOf<qint32> = Describe<qint32>(ValueKind::Int32);
template <>
inline constexpr ValueType TypeOf<quint32> = Describe<quint32>(ValueKind::UInt32);
template <>
inline constexpr ValueType TypeOf<qint64> = Describe<qint64>(ValueKind::Int64);
template <>
inline constexpr ValueType TypeOf<double> = Describe<double>(ValueKind::Double);
template <>
inline constexpr ValueType TypeOf<QString> = Describe<QString>(ValueKind::Text);
template <>
inline constexpr ValueType TypeOf<QUuid> = Describe<QUuid>(ValueKind::Guid);
template <>
inline constexpr ValueType TypeOf<DateTime> = Describe<DateTime>(ValueKind::DateTime);

/// Works out a member's value and shows it to `see`.
using ComputeMember = std::function<void(const void* record, const std::function<void(const void* value)>& see)>;

/// A member as the record's line names it.
struct ListedMember
{
    ListedMember(const ValueType& type, ComputeMember compute) : Type(&type), Compute(std::move(compute)) {}

    template <class T>
    ListedMember(const T& value) : Address(&value), Type(&TypeOf<T>)
    {
        static_assert(TypeOf<T>.Kind != ValueKind::Record, "JSON can leave out an inner record: make it std::optional");
    }

    const void* Address = nullptr;
    const ValueType* Type;
    ComputeMember Compute; // of a computed member
    bool IsSecret = false;
    bool IsOmittedWhenNull = false;
    bool IsClearedWhenMissing = false;
    bool IsInline = false;
};

/// Keeps the member out of the text form.
ListedMember Secret(ListedMember member);
/// Leaves the member out of the JSON when it is absent, instead of writing null.
ListedMember OmitNull(ListedMember member);
/// Makes the member absent, or a number 0, when the JSON lacks it. Others keep the value that the struct gives them.
ListedMember LocalDefault(ListedMember member);
/// Writes the members of an optional record in its place: keys that are there together or not at all. Not for records
/// that are read.
ListedMember Inline(ListedMember member);

/// A function of the record without arguments: `Computed(&CloudFile::Kind)`. It is written and shown like a member, but
/// neither read nor compared.
template <class T, class Record>
ListedMember Computed(T (Record::*function)() const)
{
    return {TypeOf<T>, [function](const void* record, const std::function<void(const void*)>& see) {
                const T value = (As<Record>(record).*function)();
                see(&value);
            }};
}

struct RecordMember : ListedMember
{
    QByteArray Name;
    QByteArray SnakeCaseName;
    QByteArray CamelCaseName;
    size_t Offset; // of a stored member

    void* In(void* record) const { return static_cast<char*>(record) + Offset; }
    const void* In(const void* record) const { return static_cast<const char*>(record) + Offset; }

    /// Shows the value to `see`, also a computed one.
    template <class See>
    void Show(const void* record, const See& see) const
    {
        Compute ? Compute(record, see) : see(In(record));
    }
};

class RecordLayout
{
public:
    /// `record` is any object of the type. Ends the program if its `RECORD` line visibly leaves out a member.
    RecordLayout(const char* name, const RecordLayout* base, const void* record, size_t size, const char* memberNames,
                 std::initializer_list<ListedMember> members);

    const char* Name;
    std::vector<RecordMember> Members; // those of the extended record first
    size_t OwnStart = 0;

private:
    void RequireNoHole(size_t next, size_t alignment) const;

    size_t m_end = 0; // of the last stored member
};

bool AreEqual(const RecordLayout& layout, const void* a, const void* b);
QString ToText(const RecordLayout& layout, const void* record);

/// Whether a text, list or optional value is absent; others never are.
bool IsAbsent(const ValueType& type, const void* value);

/// The text of a number, GUID or date, the same everywhere.
QByteArray PlainText(const ValueType& type, const void* value);

}
