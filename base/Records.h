#pragma once

#include "base/RecordLayout.h"

/// Makes a struct a record: one line names all its members in their order, and from it come JSON, equality and text.
///
///     struct LoginPoll
///     {
///         QString Status = "waiting";
///         QString SessionToken;
///         std::optional<int> RetryAfter;
///
///         RECORD(LoginPoll, Status, Secret(SessionToken), OmitNull(RetryAfter))
///     };
///
/// Members are `bool`, numbers, `QString`, `QUuid`, `DateTime`, a `List`, a `std::set`, a `std::map` from `int` or
/// text, or a `std::optional` of a value or a record. Absent and empty texts are equal, and so are absent and empty
/// lists. One that is missing in the JSON keeps the value that the struct gives it; in `LocalDefault(…)` it becomes
/// absent, or a number 0.
#define RECORD(Type, ...) QUILLMERE_RECORD(Type, nullptr, __VA_ARGS__)

/// The same for a record that extends another.
#define RECORD_EXTENDING(Type, Base, ...)                                                                              \
    QUILLMERE_RECORD(Type, &Base::Layout(), __VA_ARGS__)                                                               \
    friend bool operator==(const Type&, const Base&) = delete;

#define QUILLMERE_RECORD(Type, BaseLayout, ...)                                                                        \
    static const ::Quillmere::RecordLayout& Layout()                                                                   \
    {                                                                                                                  \
        static const ::Quillmere::RecordLayout layout = Type().MakeLayout();                                           \
        return layout;                                                                                                 \
    }                                                                                                                  \
    ::Quillmere::RecordLayout MakeLayout() const                                                                       \
    {                                                                                                                  \
        return {#Type, BaseLayout, this, sizeof(*this), #__VA_ARGS__, {__VA_ARGS__}};                                  \
    }                                                                                                                  \
    [[maybe_unused]] friend bool operator==(const Type& a, const Type& b)                                              \
    {                                                                                                                  \
        return ::Quillmere::AreEqual(Layout(), &a, &b);                                                                \
    }

namespace Quillmere {

/// `LoginPoll { Status = waiting, RetryAfter = 2 }`, for diagnostics.
template <class T>
QString ToText(const T& record)
{
    return ToText(T::Layout(), &record);
}

}
