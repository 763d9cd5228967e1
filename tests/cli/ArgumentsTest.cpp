#include "tests/cli/CliFixture.h"

namespace Quillmere {

namespace {

const QString Unknown = "存在无法识别的选项。请运行 tarvane-cli --help。";
const QString WrongCount = "位置参数数量有误。请运行 tarvane-cli --help。";

}

TEST_F(CliFixture, ComplainsBeforeItSendsAnything)
{
    const std::pair<QString, QString> cases[] = {
        {"find", "无法识别该命令。请运行 tarvane-cli --help。"},
        {"Search", "无法识别该命令。请运行 tarvane-cli --help。"},
        {"--json search", "无法识别该命令。请运行 tarvane-cli --help。"},
        {"auth", "请指定子命令。请运行 tarvane-cli --help。"},
        {"auth Login", "auth 支持 login、whoami 和 logout 子命令。"},
        {"auth out now", WrongCount},
        {"standards new", "standards 支持 updates 子命令。"},

        {"search a b", WrongCount},
        {"show", WrongCount},
        {"search --Page 2", Unknown},
        {"search --page=2", Unknown},
        {"search --page", "--page 需要参数值。"},
        {"search --sort --page 2", "--sort 需要参数值。"},
        {"search --page 1 --page 1", "--page 只能出现一次。"},
        {"search --json --json", "--json 只能出现一次。"},

        {"search --page 0", "--page 需要 1 至 1000000 之间的整数。"},
        {"search --page +1", "--page 需要 1 至 1000000 之间的整数。"},
        {"search --page ␣1", "--page 需要 1 至 1000000 之间的整数。"},
        {"search --page ∅", "--page 需要 1 至 1000000 之间的整数。"},
        {"search --industry 99999999999999999999", "--industry 需要 1 至 2147483647 之间的整数。"},

        {"show 67c8770b44f1410aab9af9b5446f13ee", "资料 ID 需要有效的 UUID。"},
        {"show {67c8770b-44f1-410a-ab9a-f9b5446f13ee}", "资料 ID 需要有效的 UUID。"},
        {"show 00000000-0000-0000-0000-000000000000", "资料 ID 需要有效的 UUID。"},
    };
    for (const auto& [line, message] : cases) {
        EXPECT_EQ(Run(line), 2) << line.toStdString();
        EXPECT_EQ(Error(), (CliError{.Code = "INVALID_ARGUMENT", .Message = message, .ExitCode = 2}))
            << line.toStdString();
    }
    EXPECT_EQ(RequestCount, 0);
}

TEST(Arguments, TakesEverythingBehindTwoHyphensAsItIs)
{
    const Arguments arguments({"-", "--yes", "-5", "--", "--yes", "--"}, 0, 9, {}, {"--yes"});
    EXPECT_EQ(arguments.Positionals(), QStringList({"-", "-5", "--yes", "--"}));
    EXPECT_TRUE(arguments.Has("--yes"));
}

}
