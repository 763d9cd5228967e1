#pragma once

#include "base/Json.h"

#include <gtest/gtest.h>

namespace Quillmere {

/// Finds misspelt, forgotten and misplaced members: the JSON, with a value for each, must come back as it was.
template <class T>
void ExpectForm(const QByteArray& json, JsonNames names = JsonNames::SnakeCase)
{
    EXPECT_EQ(WriteJson(*ReadJson<T>(json, names), names, JsonText::Utf8), json);
}

}
