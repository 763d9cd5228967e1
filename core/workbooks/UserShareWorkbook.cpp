/*
 * Turns the rows of a filled-in workbook into drafts of share links, each with a verdict. `Read`
 * finds the columns by their headings and passes each row with texts through `ReadRow` to
 * `Validate`, where `Complete` stops at the first problem. `ReadRow` can then still refuse the
 * draft for what only the sheet shows, and `Read` marks repeated ones last. What is wrong with a
 * row goes into its draft; unusable headings or files throw.
 */
#include "core/workbooks/UserShareWorkbook.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"
#include "core/service/HttpsAddress.h"
#include "core/workbooks/Sheet.h"

#include <ranges>
#include <unordered_set>

namespace Quillmere {

namespace {

constexpr int MostRows = 5'001; // the headings included

const QStringList Headings{"名称", "编号", "链接", "提取码"}; // the last one may be missing
// In the order of `Headings`: `FindColumns` stores a column by its heading's index, and the others
// look it up by field.
enum Field { Name, Number, Link, Code };

const QString Valid = "有效", Wrong = "错误", Repeated = "重复";
const QString Checked = "格式校验通过，尚未核验链接可用性", Baidu = "百度网盘", Quark = "夸克网盘";

/// The columns of the headings; 0 for one that is missing.
using Columns = std::array<int, 4>;

std::optional<QUrl> ReadLink(const QString& link)
{
    // Checked before the address is parsed: what stands before an "@" would be a user name and not
    // the host, and some programs take a backslash for a slash.
    const bool isPlain = std::ranges::none_of(
        link, [](QChar c) { return c.isSpace() || c.category() == QChar::Other_Control || c == '\\' || c == '@'; });
    return isPlain ? ReadHttpsAddress(RequestedAddress(link)) : std::nullopt;
}

/// Whether a text has `least` to `most` characters, all of them ASCII letters or digits, or among `others`.
bool IsWord(QStringView text, qsizetype least, qsizetype most, QStringView others = u"")
{
    // The limit of 128 is needed because `isLetterOrNumber` is also true for Chinese characters.
    return text.size() >= least && text.size() <= most && std::ranges::all_of(text, [&](QChar c) {
               return (c.unicode() < 128 && c.isLetterOrNumber()) || others.contains(c);
           });
}

std::optional<QString> ProviderOf(const QUrl& link, const Deployment& deployment)
{
    // The host has to match as a whole, so subdomains don't count. After "/s/1" or "/s/" only one
    // word may follow; a further slash is refused, as it isn't among the characters allowed.
    const QString host = link.host(), path = link.path();
    if (host == deployment.BaiduShareHost && path.startsWith("/s/1") && IsWord(path.sliced(4), 1, 127, u"_-"))
        return Baidu;
    if (host == deployment.QuarkShareHost && path.startsWith("/s/") && IsWord(path.sliced(3), 6, 64))
        return Quark;
    return {};
}

/// The codes that the link carries. Nothing when it carries anything else.
std::optional<QStringList> CodesIn(const QUrl& link)
{
    QStringList codes;
    // Split while still encoded, so that a "%26" within a code doesn't separate parameters. A link
    // without a query gives an empty list, which is not the same as nothing.
    for (const QString& parameter : link.query(QUrl::FullyEncoded).split('&', Qt::SkipEmptyParts)) {
        const qsizetype equals = parameter.indexOf('=');
        // A parameter without "=" gets an empty name here and is refused below, before `equals +
        // 1` matters.
        const QString name = parameter.first(std::max<qsizetype>(equals, 0));
        if (name != "pwd" && name != "passcode")
            return {};
        codes += QUrl::fromPercentEncoding(parameter.sliced(equals + 1).toLatin1());
    }
    return codes;
}

/// Takes the code that the link carries into the draft. Returns what is wrong with it.
QString TakeCode(UserShareDraft& draft, const QUrl& link)
{
    const std::optional<QStringList> codes = CodesIn(link);
    if (!codes)
        return "链接包含不支持的查询参数";
    if (codes->size() > 1)
        return "链接包含重复的提取码参数";
    // A code in the link fills an empty column; when both are there, they have to be equal, upper
    // and lower case included.
    if (codes->size() == 1) {
        if (!draft.Code.isEmpty() && draft.Code != codes->first())
            return "链接与提取码列不一致";
        draft.Code = codes->first();
    }
    return draft.Code.isEmpty() || IsWord(draft.Code, 4, 16) ? "" : "提取码须为 4 至 16 位字母或数字";
}

/// Completes the draft. Returns what is wrong with it.
QString Complete(UserShareDraft& draft, const Deployment& deployment)
{
    if (IsBlank(draft.Name) || IsBlank(draft.Number) || IsBlank(draft.Link))
        return "名称、编号、链接不能为空";
    if (draft.Name.size() > 200 || draft.Number.size() > 100 || draft.Link.size() > 2'048)
        return "字段超过长度限制";
    const std::optional<QUrl> link = ReadLink(draft.Link);
    if (!link)
        return "请填写完整的 HTTPS 网盘分享链接";
    const std::optional<QString> provider = ProviderOf(*link, deployment);
    if (!provider)
        return "仅支持百度、夸克官方域名的标准分享链接";
    // Set before the code is checked, so a draft with a wrong code still shows its provider. Name,
    // number and link stay as entered until nothing can fail any more.
    draft.Provider = *provider;
    if (const QString problem = TakeCode(draft, *link); !problem.isEmpty())
        return problem;
    draft.Name = draft.Name.trimmed();
    draft.Number = draft.Number.trimmed();
    // The query can go, since its code is in the draft by now: "/s/1abc?pwd=ab12" leaves "/s/1abc"
    // and the code "ab12". Links that differ only there become equal for `KeyOf`.
    draft.Link = "https://" + link->host() + link->path();
    return "";
}

Columns FindColumns(const Sheet& sheet)
{
    const SheetRow first = sheet.Rows.empty() ? SheetRow() : sheet.Rows[0];
    Columns columns{};
    for (const auto& [column, text] : first.Texts) {
        const qsizetype heading = Headings.indexOf(text);
        if (heading < 0)
            continue;
        // `exchange` stores the new column and returns the one before; anything but 0 means that
        // the heading was there already. Unknown headings are passed over above.
        if (std::exchange(columns[size_t(heading)], column) != 0)
            throw Exception::ForUser(ErrorKind::InvalidData, "模板包含重复列。");
    }
    if (!columns[Name] || !columns[Number] || !columns[Link])
        throw Exception::ForUser(ErrorKind::InvalidData, "首行需要包含：名称、编号、链接，可选提取码。");
    return columns;
}

void Refuse(UserShareDraft& draft, const QString& message)
{
    draft.State = Wrong;
    draft.Message = message;
}

UserShareDraft ReadRow(const UserShareWorkbook& workbook, const Sheet& sheet, const SheetRow& row,
                       const Columns& columns)
{
    const auto text = [&](Field field) {
        const auto cell = row.Texts.find(columns[field]);
        // The column itself is checked too: cells without a usable place lie in column 0, and
        // would otherwise be taken for a missing code column.
        return columns[field] && cell != row.Texts.end() ? cell->second : QString(""); // not null: it is sent
    };
    const QString shown = text(Link);
    const auto target = sheet.Links.find({row.Number, columns[Link]});
    // Where a click leads counts more than what the cell shows. A link without a known target
    // gives an empty address, so the draft fails as incomplete.
    const QString link = target == sheet.Links.end() ? shown : target->second;

    UserShareDraft draft = workbook.Validate(row.Number, text(Name), text(Number), link, text(Code));
    // Only a shown text that is itself an address can contradict the target; a title may differ.
    // These refusals follow `Validate` because they replace its verdict, and the one for formulas
    // wins over all others.
    if (link != shown && shown.startsWith("https://", Qt::CaseInsensitive))
        Refuse(draft, "显示链接与实际跳转地址不一致");
    if (row.HasFormula)
        Refuse(draft, "请将公式转换为纯文本后重新导入");
    return draft;
}

/// A text that is equal for drafts with the same link and number, however the number is written.
QString KeyOf(const UserShareDraft& draft)
{
    // "ab/1-2" and "AB 12" both become "AB12".
    QString number = draft.Number.normalized(QString::NormalizationForm_C).toUpper();
    number.removeIf([](QChar c) { return c.isSpace() || QStringView(u"/—–-").contains(c); });
    return draft.Link + "|" + number;
}

}

void UserShareWorkbook::Template(const QString& path)
{
    // The one group of widths spans all four headings, so each column that users fill in has the
    // style for texts.
    MakeFile(path, MakeWorkbook({.Name = "用户分享", .Widths = {{4, 32}}, .Rows = {Headings}}));
}

std::vector<UserShareDraft> UserShareWorkbook::Read(const QString& path) const
{
    const Sheet sheet = ReadWorkbook(path, MostRows);
    const Columns columns = FindColumns(sheet);
    std::vector<UserShareDraft> drafts;
    std::unordered_set<QString> keys;
    for (const SheetRow& row : sheet.Rows | std::views::drop(1)) {
        if (row.Texts.empty())
            continue;
        UserShareDraft draft = ReadRow(*this, sheet, row, columns);
        // Only valid drafts leave a key, so a wrong row can't turn a later correct one into a
        // repeat. The first of several equal ones stays valid.
        if (draft.State == Valid && !keys.insert(KeyOf(draft)).second) {
            draft.State = Repeated;
            draft.Message = "与本批次中的相同编号、链接重复";
        }
        drafts.push_back(std::move(draft));
    }
    return drafts;
}

UserShareDraft UserShareWorkbook::Validate(int row, const QString& name, const QString& number, const QString& link,
                                           const QString& code) const
{
    UserShareDraft draft{.Row = row, .Name = name, .Number = number, .Link = link, .Code = code};
    // `Complete` changes the draft as well as judging it; an empty text means that nothing is
    // wrong.
    const QString problem = Complete(draft, m_deployment);
    draft.State = problem.isEmpty() ? Valid : Wrong;
    draft.Message = problem.isEmpty() ? Checked : problem;
    return draft;
}

}
