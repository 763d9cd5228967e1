/*
 * Describes each mode of the e-mail account dialog as a row of constant data and checks input
 * against it. A form's fields are bits in one number, and both Check and FieldFor consult them, so
 * no fault is reported for a field that the form doesn't show. Check works before a request is
 * sent, FieldFor on the code of a refusal that comes back.
 */
#include "desktop/panels/account/EmailAccountForm.h"

#include <algorithm>

namespace Quillmere {

namespace {

using enum EmailAccountField;

constexpr int LongestEmail = 254;
constexpr int ShortestPassword = 6, LongestPassword = 128;
constexpr int CodeLength = 6;

// Sets bit n for the field with value n. Email (0) and Password (3) give 1 + 8 = 9; Has(Password)
// then finds 9 >> 3 & 1 = 1, and Has(Confirmation) finds 0, which makes the form a login.
constexpr unsigned Fields(std::initializer_list<EmailAccountField> fields)
{
    unsigned flags = 0;
    for (const EmailAccountField field : fields)
        flags |= 1u << int(field);
    return flags;
}

// For indexes this by mode, so the rows must keep the order of EmailAccountMode.
constexpr EmailAccountForm Forms[] = {
    {"login", "登录Tarvane", "", "密码", "登录", 360, Fields({Email, Password})},
    {"register", "注册Tarvane账号", "", "密码", "注册并登录", 550,
     Fields({Email, Nickname, Password, Confirmation, Code})},
    {"reset", "找回密码", "通过邮箱验证码设置新密码，修改后将退出旧会话。", "新密码", "重置密码并登录", 500,
     Fields({Email, Password, Confirmation, Code})},
    {"migrate", "设置登录邮箱", "验证邮箱并设置密码，完成Tarvane账号设置。", "密码", "验证邮箱并保存", 500,
     Fields({Email, Password, Confirmation, Code})},
    {"change", "修改密码", "设置新密码后，将撤销其他设备的登录会话。", "新密码", "修改密码并重新登录", 430,
     Fields({CurrentPassword, Password, Confirmation})},
};

struct Refusal
{
    const char* Code;
    EmailAccountField Field;
};

constexpr Refusal Refusals[] = {
    {"INVALID_EMAIL", Email},       {"EMAIL_CONFLICT", Email}, {"INVALID_PASSWORD", Password},
    {"INVALID_USERNAME", Nickname}, {"INVALID_CODE", Code},    {"INVALID_LOGIN", CurrentPassword},
};

// Compares with '0' to '9' because QChar::isDigit would also accept digits of other scripts.
bool IsCode(const QString& text)
{
    return text.size() == CodeLength && std::ranges::all_of(text, [](QChar c) { return c >= u'0' && c <= u'9'; });
}

}

const EmailAccountForm& EmailAccountForm::For(EmailAccountMode mode)
{
    return Forms[int(mode)];
}

std::optional<EmailAccountForm::Fault> CheckEmail(const QString& address)
{
    // Blanks at the ends count as well, so callers trim first. An empty address fails for want of
    // an '@'.
    const bool hasSpace = std::ranges::any_of(address, [](QChar c) { return c.isSpace(); });
    if (address.size() <= LongestEmail && address.contains('@') && !hasSpace)
        return {};
    return EmailAccountForm::Fault{Email, "请输入有效的邮箱地址。"};
}

std::optional<EmailAccountForm::Fault> EmailAccountForm::Check(const EmailAccountRequest& request,
                                                               const QString& confirmation) const
{
    if (const auto fault = Has(Email) ? CheckEmail(request.Email) : std::nullopt)
        return fault;
    if (request.Password.isEmpty())
        return Fault{Password, "请输入密码。"};
    // A login needs no more than a password that isn't empty; length and confirmation matter only
    // where a new one is set.
    if (IsLogin())
        return {};
    if (request.Password.size() < ShortestPassword || request.Password.size() > LongestPassword)
        return Fault{Password, "密码须为 6～128 个字符。"};
    if (request.Password != confirmation)
        return Fault{Confirmation, "两次密码输入不一致。"};
    if (Has(Code) && !IsCode(request.Code))
        return Fault{Code, "请输入邮件中的 6 位数字验证码。"};
    return {};
}

std::optional<EmailAccountField> EmailAccountForm::FieldFor(const QString& code) const
{
    const auto* found = std::ranges::find_if(Refusals, [&](const Refusal& refusal) { return code == refusal.Code; });
    // An unknown code and a field outside this form both yield nothing, which leaves the message
    // to the general notice.
    return found != std::end(Refusals) && Has(found->Field) ? std::optional(found->Field) : std::nullopt;
}

}
