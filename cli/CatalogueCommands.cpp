/*
 * Turns the words of the catalogue commands into queries, sends them through `program.Client` and
 * writes the answers as they come. Numbers and ids are checked while the query is filled in, so a
 * bad one throws before anything is sent. None of these commands asks for a session.
 */
#include "cli/Commands.h"
#include "cli/Program.h"
#include "core/LibraryClient.h"
#include "core/service/Categories.h"
#include "core/service/News.h"
#include "core/service/SearchQuery.h"

#include <limits>

namespace Quillmere {

namespace {

// Leaves ids without an upper limit other than that of int.
constexpr int AnyId = std::numeric_limits<int>::max();

QString Keyword(const Arguments& arguments)
{
    // The keyword is optional; without one the text is empty.
    return arguments.Positionals().value(0, "");
}

}

void Search(Program& program, const Arguments& arguments)
{
    SearchQuery query{.Text = Keyword(arguments)};
    // An absent option leaves the id unset, whereas the page and its size below fall back to 1 and
    // 30.
    query.IndustryId = arguments.Integer("--industry", 1, AnyId);
    query.CategoryId = arguments.Integer("--category", 1, AnyId);
    query.Status = arguments.Options().value("--status");
    query.Sort = arguments.Options().value("--sort", "relevance");
    query.Page = arguments.Integer("--page", 1, 1'000'000).value_or(1);
    query.PageSize = arguments.Integer("--page-size", 1, 100).value_or(30);
    program.Output.Write(program.Client.Search(query, program.Stop));
}

void Show(Program& program, const Arguments& arguments)
{
    const QUuid id = Arguments::ParseGuid(arguments.Positionals()[0], "资料 ID");
    program.Output.Write(program.Client.Detail(id, program.Stop));
}

void Categories(Program& program, const Arguments&)
{
    program.Output.Write(program.Client.Categories(program.Stop));
}

void StandardUpdates(Program& program, const Arguments& arguments)
{
    StandardUpdateQuery query{.Text = Keyword(arguments), .Status = arguments.Options().value("--status")};
    // 0 is allowed and is also the default, so "--days 0" equals leaving the option out. The upper
    // limit is about ten years.
    query.Days = arguments.Integer("--days", 0, 3650).value_or(0);
    query.Page = arguments.Integer("--page", 1, 10'000).value_or(1);
    query.PageSize = arguments.Integer("--page-size", 1, 100).value_or(30);
    program.Output.Write(program.Client.StandardUpdates(query, program.Stop));
}

}
