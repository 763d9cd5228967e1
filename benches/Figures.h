/*
 * Clock readings and order statistics for the benches, in milliseconds except where a name says
 * seconds.
 */
#pragma once

#include <algorithm>
#include <cstdio>
#include <vector>

#include <time.h>

namespace Quillmere {

inline double Milliseconds(clockid_t clock = CLOCK_MONOTONIC)
{
    timespec now{};
    clock_gettime(clock, &now);
    return double(now.tv_sec) * 1e3 + double(now.tv_nsec) / 1e6;
}

template <class Action>
double Seconds(Action action)
{
    const double start = Milliseconds();
    action();
    return (Milliseconds() - start) / 1000;
}

/* Sorts its own copy. The values mustn't be empty; of an even count it takes the upper middle, so
   1, 2, 3, 4 give 3. */
inline double Median(std::vector<double> values)
{
    std::ranges::sort(values);
    return values[values.size() / 2];
}

inline void Print(const char* name, std::vector<double> times)
{
    std::ranges::sort(times);
    std::printf("%s_p50 %.2f ms\n", name, times[times.size() / 2]);
    /* With 100 times or fewer this is the longest one; with 200 it is the second longest. */
    std::printf("%s_p99 %.2f ms\n", name, times[times.size() * 99 / 100]);
    std::printf("%s_longest %.2f ms\n", name, times.back());
}

}
