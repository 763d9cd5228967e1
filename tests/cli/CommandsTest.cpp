#include "tests/cli/CliFixture.h"

namespace Quillmere {

TEST_F(CliFixture, LooksThingsUpWithoutASession)
{
    Session.Save("s");
    Answer = {.Body = "{}"};
    const std::pair<QString, QByteArray> cases[] = {
        {"search", "documents?q=&page=1&page_size=30&sort=relevance"},
        {"search 混凝土 --industry 3 --category 7 --status current --sort updated --page 2 --page-size 5 --json",
         "documents?q=%E6%B7%B7%E5%87%9D%E5%9C%9F&page=2&page_size=5&sort=updated&industry_id=3&category_id=7"
         "&document_status=current"},
        {"search --sort ∅ -- --help", "documents?q=--help&page=1&page_size=30&sort="},
        {"show ␣67C8770B-44F1-410A-AB9A-F9B5446F13EE", "documents/67c8770b-44f1-410a-ab9a-f9b5446f13ee"},
        {"categories", "categories"},
        {"standards updates", "standard-updates?q=&status=&days=0&page=1"},
        {"standards updates GB --status new --days 30 --page 2 --page-size 9",
         "standard-updates?q=GB&status=new&days=30&page=2&page_size=9"},
    };
    for (const auto& [line, path] : cases) {
        EXPECT_EQ(Run(line), 0) << line.toStdString();
        EXPECT_EQ(Sent().toStdString(), "GET /api/v1/" + path.toStdString());
    }
}

TEST_F(CliFixture, WritesAnswersAsOneLineOfReadableJson)
{
    Answer = {.Body = R"({"items": [], "page": 1, "page_size": 30, "total": 0, "new": "member"})"};
    Run("search");
    EXPECT_EQ(Output, "{\"items\":[],\"page\":1,\"page_size\":30,\"total\":0}\n");
    Answer = {.Body = R"({"industries":[{"id":1,"name":"\u5efa\u7b51 & \"A\"\u009b\u007f"}]})"};
    Run("categories");
    EXPECT_EQ(Output,
              R"({"industries":[{"id":1,"name":"建筑 & \"A\"\u009B\u007F","parent_id":null}],"categories":null})"
              "\n");
}

}
