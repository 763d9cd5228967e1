#include "platform/ConsoleOutput.h"
#include "tests/base/Failure.h"

#include <gtest/gtest.h>

#include <unistd.h>

namespace Quillmere {

TEST(ConsoleOutput, IsNotHeldByAReaderThatTakesNothing)
{
    int pipe[2];
    ASSERT_EQ(::pipe(pipe), 0);
    std::stop_source stop;
    stop.request_stop();
    const auto write = [&](qsizetype size) {
        return Failure([&] { WriteToConsole(pipe[1], QByteArray(size, 'x'), stop.get_token()); });
    };
    EXPECT_EQ(write(10'000), std::nullopt) << "there is room";
    EXPECT_EQ(write(10'000'000), ErrorKind::Cancelled);
    ::close(pipe[0]);
    ::close(pipe[1]);
}

}
