/*
 * Supplies drive sign-in texts with a neutral instruction, and reads phase, title and two elements
 * from an open LoginDialog.
 */
#include "desktop/review/account/LoginProbe.h"

#include "desktop/review/UiReviewProbe.h"
#include "ui/Element.h"

namespace Quillmere {

namespace {

// Works on its own copy, so LoginTexts keeps its instruction.
LoginTexts WithoutCode(LoginTexts texts)
{
    texts.Instruction = "本地验收图样 · 不含授权信息";
    return texts;
}

const char* NameOf(LoginPhase phase)
{
    // Indexed by the enum's value, so the order must be that of LoginPhase: value 2 gives
    // Authorized.
    constexpr const char* names[] = {"Loading", "Waiting",      "Authorized",   "Denied",
                                     "Expired", "NetworkError", "ServiceError", "BindingConflict"};
    return names[size_t(phase)];
}

}

const LoginTexts& ReviewTexts::Baidu()
{
    // Static, so that callers may keep the address.
    static const LoginTexts texts = WithoutCode(LoginTexts::Baidu);
    return texts;
}

const LoginTexts& ReviewTexts::Quark()
{
    static const LoginTexts texts = WithoutCode(LoginTexts::Quark);
    return texts;
}

LoginProbe LoginProbe::Of(const Window& dialog)
{
    const auto* login = dynamic_cast<const LoginDialog*>(&dialog);
    if (!login)
        return {};
    return {.Phase = NameOf(login->Phase()),
            .Title = FindElement(dialog, "state")->ShownText(),
            .Code = FindElement(dialog, "code"),
            .Refresh = FindElement(dialog, "refresh")};
}

}
