#pragma once

#include "base/DateTime.h"
#include "base/List.h"

#include <QString>
#include <QUuid>

#include <optional>

/// How records describe themselves to the code that reads, writes and compares them. That code is no template: it
/// reaches every value through its address and a `ValueType`. Who declares or uses records needs nothing of this.
namespace Quillmere {

class RecordLayout;

enum class ValueKind : quint8 { Boolean, Int32, UInt32, Int64, Double, Text, Guid, DateTime, Record, Optional, List };

/// What a list or an optional value holds.
struct Items
{
    bool AreAbsent = true;
    const void* First = nullptr;
    size_t Count = 0;
};

struct ValueType
{
    ValueKind Kind;
    size_t Size;
    size_t Alignment;
    bool (*AreEqual)(const void* a, const void* b) = nullptr; // not of a record or an optional value
    void (*Clear)(void* value) = nullptr;                     // not of a record

    const RecordLayout& (*Layout)() = nullptr; // of a record

    const ValueType* Item = nullptr; // of a list or an optional value, as the next two
    Items (*Look)(const void* value) = nullptr;
    void* (*Fill)(void* value, size_t count) = nullptr; // puts new items in and returns the first
};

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

template <> // tells an absent text from an empty one
bool AreEqual<QString>(const void* a, const void* b);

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
        return optional ? Items{false, &*optional, 1} : Items();
    };
    type.Fill = [](void* value, size_t) -> void* { return &As<Optional>(value).emplace(); };
    return type;
}

template <class T>
constexpr ValueType DescribeList(const ValueType& item)
{
    ValueType type = Describe<List<T>>(ValueKind::List);
    type.Item = &item;
    type.Look = [](const void* value) {
        const auto& list = As<List<T>>(value);
        return Items{list.IsAbsent(), list.begin(), list.size()};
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
inline constexpr ValueType TypeOf = DescribeRecord<T>();
template <class T>
inline constexpr ValueType TypeOf<std::optional<T>> = DescribeOptional<T>(TypeOf<T>);
template <class T>
inline constexpr ValueType TypeOf<List<T>> = DescribeList<T>(TypeOf<T>);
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

/// A member as the record's line names it.
struct ListedMember
{
    template <class T>
    ListedMember(const T& value) : Address(&value), Type(&TypeOf<T>)
    {
        static_assert(TypeOf<T>.Kind != ValueKind::Record, "JSON can leave out an inner record: make it std::optional");
    }

    const void* Address;
    const ValueType* Type;
    bool IsSecret = false;
    bool IsOmittedWhenNull = false;
    bool IsClearedWhenMissing = false;
};

/// Keeps the member out of the text form.
ListedMember Secret(ListedMember member);
/// Leaves the member out of the JSON when it is absent, instead of writing null.
ListedMember OmitNull(ListedMember member);
/// The value that the struct gives the member is for records that the program makes, not for those that it reads.
ListedMember LocalDefault(ListedMember member);

struct RecordMember : ListedMember
{
    QByteArray Name;
    QByteArray SnakeCaseName;
    size_t Offset;

    void* In(void* record) const { return static_cast<char*>(record) + Offset; }
    const void* In(const void* record) const { return static_cast<const char*>(record) + Offset; }
};

class RecordLayout
{
public:
    /// `record` is any object of the type. Ends the program when the line has left out a member, as far as it shows.
    RecordLayout(const char* name, const RecordLayout* base, const void* record, size_t size, const char* memberNames,
                 std::initializer_list<ListedMember> members);

    const char* Name;
    std::vector<RecordMember> Members; // those of the extended record first
    size_t OwnStart = 0;

private:
    void RequireNoHole(size_t next, size_t alignment) const;
};

bool AreEqual(const RecordLayout& layout, const void* a, const void* b);
QString ToText(const RecordLayout& layout, const void* record);

/// Whether a text, list or optional value is absent; others never are.
bool IsAbsent(const ValueType& type, const void* value);

/// The text of a number, GUID or date, the same everywhere.
QByteArray PlainText(const ValueType& type, const void* value);

}
