#pragma once

#include <QStringList>

#include <utility>

namespace Quillmere {

namespace Detail {

template <auto Value>
QString NameInSignature()
{
    const QString signature = __PRETTY_FUNCTION__; // "… [Value = Quillmere::AppIconKind::Library]"
    return signature.sliced(signature.lastIndexOf(':') + 1).chopped(1);
}

template <class Enum, int... Values>
QStringList DeclaredNames(std::integer_sequence<int, Values...>)
{
    return {NameInSignature<Enum(Values)>()...};
}

}

/// The name of an enumeration's value as the code has it: `DeclaredName<AppIconKind::FilePresentation>(icon)`. The last
/// value is named, because the others count up to it from 0.
template <auto Last>
QString DeclaredName(decltype(Last) value)
{
    using Values = std::make_integer_sequence<int, int(Last) + 1>;
    static const QStringList names = Detail::DeclaredNames<decltype(Last)>(Values());
    return names[int(value)];
}

}
