/*
 * Describes records by their members, so that one piece of code can compare and print them all.
 * The constructor joins the listed members with their names and offsets, after those of the base.
 * `AreEqual` and `ToText` walk this list and call themselves again for nested records and for what
 * containers hold.
 */
#include "base/RecordLayout.h"

#include <QLocale>
#include <QStringList>

#include <algorithm>

namespace Quillmere {

namespace {

/// `VersionId` is version_id, `XMLReader` xml_reader, `Page2Size` page2_size.
QByteArray SnakeCase(const QByteArray& name)
{
    const auto isUpper = [&](qsizetype i) { return name[i] >= 'A' && name[i] <= 'Z'; };
    const auto isLower = [&](qsizetype i) { return name[i] >= 'a' && name[i] <= 'z'; };
    QByteArray result;
    for (qsizetype i = 0; i < name.size(); i++) {
        const bool endsAcronym = i + 1 < name.size() && isLower(i + 1);
        // A capital starts a word after anything but a capital, or before a small letter. In
        // `XMLReader`, `M` and `L` do neither, but `R` stands before `e` and gets the underscore.
        if (i > 0 && isUpper(i) && (!isUpper(i - 1) || endsAcronym))
            result += '_';
        result += isUpper(i) ? char(name[i] - 'A' + 'a') : name[i];
    }
    return result;
}

/// `VersionId` is versionId.
QByteArray CamelCase(const QByteArray& name)
{
    // The name must not be empty, because `first(1)` needs one character.
    return name.first(1).toLower() + name.sliced(1);
}

/// The name in `Name`, `Secret(Name)` or `Computed(&Type::Name)`.
QByteArray BareName(const QByteArray& listed)
{
    // With neither sign, -1 + 1 starts at the first character. The last `(` and the first `)` also
    // enclose the name when wrappers are nested, as in `Secret(OmitNull(Name))`.
    const qsizetype start = std::max(listed.lastIndexOf('('), listed.lastIndexOf(':')) + 1;
    const qsizetype end = listed.indexOf(')');
    return listed.sliced(start, (end < 0 ? listed.size() : end) - start).trimmed();
}

bool AreEqual(const ValueType& type, const void* a, const void* b)
{
    if (type.Kind == ValueKind::Record)
        return AreEqual(type.Layout(), a, b);
    // Without `Look` there are no items inside, and the type compares its values itself.
    if (!type.Look)
        return type.AreEqual(a, b);
    const HeldItems left = type.Look(a), right = type.Look(b);
    bool areEqual = left.Count == right.Count;
    // Different counts skip the loop, so `At` isn't asked for an item that the shorter side lacks.
    for (size_t i = 0; areEqual && i < left.Count; i++)
        areEqual = AreEqual(*type.Item, left.At(i, *type.Item), right.At(i, *type.Item));
    return areEqual;
}

QString ToText(const ValueType& type, const void* value)
{
    // Has to come before the `Optional` case, which goes on to the value inside.
    if (IsAbsent(type, value))
        return {};
    switch (type.Kind) {
    case ValueKind::Boolean: return As<bool>(value) ? "True" : "False";
    case ValueKind::Text: return As<QString>(value);
    case ValueKind::Record: return ToText(type.Layout(), value);
    case ValueKind::List: return "List";
    case ValueKind::Set: return "Set";
    case ValueKind::Map: return "Map";
    case ValueKind::Optional: return ToText(*type.Item, type.Look(value).First);
    default: return PlainText(type, value);
    }
}

}

// Like the three wrappers below, it marks its own copy and returns it, so that they can be nested
// around one member.
ListedMember Secret(ListedMember member)
{
    member.IsSecret = true;
    return member;
}

ListedMember OmitNull(ListedMember member)
{
    member.IsOmittedWhenNull = true;
    return member;
}

ListedMember LocalDefault(ListedMember member)
{
    member.IsClearedWhenMissing = true;
    return member;
}

ListedMember Inline(ListedMember member)
{
    member.IsInline = true;
    return member;
}

RecordLayout::RecordLayout(const char* name, const RecordLayout* base, const void* record, size_t size,
                           const char* memberNames, std::initializer_list<ListedMember> members)
    : Name(name)
{
    if (base) {
        // The base's offsets are taken over unchanged, so the base must lie at the start of the
        // record.
        Members = base->Members;
        m_end = base->m_end;
    }
    OwnStart = Members.size();
    // Names and members are matched by position. A comma within a listed member would shift all
    // names after it.
    const QList<QByteArray> names = QByteArray(memberNames).split(',');
    for (const ListedMember& member : members) {
        const QByteArray memberName = BareName(names[Members.size() - OwnStart]);
        size_t offset = 0;
        // A computed member takes no room in the record: its offset stays 0, and `m_end` doesn't
        // move.
        if (!member.Compute) {
            offset = static_cast<const char*>(member.Address) - static_cast<const char*>(record);
            RequireNoHole(offset, member.Type->Alignment);
            m_end = offset + member.Type->Size;
        }
        Members.push_back({member, memberName, SnakeCase(memberName), CamelCase(memberName), offset});
    }
    // What follows the last member may only be padding, here less than a pointer's alignment.
    RequireNoHole(size, alignof(void*));
}

void RecordLayout::RequireNoHole(size_t next, size_t alignment) const
{
    // Padding before a member is smaller than its alignment. After an end at 4, a member aligned
    // to 8 belongs at 8, which is below 4 + 8; at 16 something must lie between them, and the
    // program ends.
    if (next >= m_end + alignment)
        qFatal("%s: its RECORD line leaves out a member", Name);
}

bool AreEqual(const RecordLayout& layout, const void* a, const void* b)
{
    return std::ranges::all_of(layout.Members, [&](const RecordMember& member) {
        // Computed members have no bytes of their own in the record, so they are passed over.
        return member.Compute || AreEqual(*member.Type, member.In(a), member.In(b));
    });
}

QString ToText(const RecordLayout& layout, const void* record)
{
    QStringList members;
    for (const RecordMember& member : layout.Members) {
        // Left out with its name, so that the text doesn't even show that there is such a member.
        if (member.IsSecret)
            continue;
        member.Show(record, [&](const void* value) { members += member.Name + " = " + ToText(*member.Type, value); });
    }
    return QString(layout.Name) + " { " + members.join(", ") + (members.isEmpty() ? "}" : " }");
}

bool IsAbsent(const ValueType& type, const void* value)
{
    // A text is absent only when null; an empty one that isn't null is present. Other types
    // without `Look` are never absent.
    return type.Kind == ValueKind::Text ? As<QString>(value).isNull() : type.Look && type.Look(value).AreAbsent;
}

QByteArray PlainText(const ValueType& type, const void* value)
{
    switch (type.Kind) {
    case ValueKind::Int32: return QByteArray::number(As<qint32>(value));
    case ValueKind::UInt32: return QByteArray::number(As<quint32>(value));
    case ValueKind::Int64: return QByteArray::number(As<qint64>(value));
    // The fewest digits that read back as the same number, and no exponent: 0.1 stays `0.1`, and
    // 1e21 is written out with all its zeros.
    case ValueKind::Double: return QByteArray::number(As<double>(value), 'f', QLocale::FloatingPointShortest);
    case ValueKind::Guid: return As<QUuid>(value).toByteArray(QUuid::WithoutBraces);
    case ValueKind::DateTime: return As<DateTime>(value).ToText();
    // Booleans, texts and containers end here with nothing; `ToText` handles them before it calls
    // this.
    default: return {};
    }
}

}
