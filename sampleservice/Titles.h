#pragma once

#include <QString>

#include <span>

namespace Quillmere::Sample {

constexpr int TopicCount = 10;

struct Industry
{
    const char* Name;
    const char* Topics[TopicCount];
};

std::span<const Industry> Industries();

/// What a standard lays down, and the category to which that belongs.
struct Kind
{
    const char* Name;
    int Category; // position among the categories
};

std::span<const Kind> Kinds();

/// The categories, which are the same in every industry.
std::span<const char* const> Categories();

inline int IndustryId(int industry)
{
    return industry + 1;
}

inline int CategoryId(int industry, int category)
{
    return 100 * IndustryId(industry) + category + 1;
}

}
