/*
 * Reads the dialog's elements by name and reports its notice, its visible errors and the focused
 * field, each with whether it is fully in view.
 */
#include "desktop/review/account/EmailFeedback.h"

#include "desktop/review/UiReviewProbe.h"
#include "ui/Window.h"

namespace Quillmere {

namespace {

// A name leads to three elements that the dialog must have: for `code` these are `code`,
// `codeField` and `codeFault`. Errors are told in this order.
constexpr const char* Fields[] = {"email", "name", "currentPassword", "password", "confirmPassword", "code"};

const Element* Find(const Window& dialog, const QString& name)
{
    return FindElement(dialog, name.toLatin1());
}

EmailNotice NoticeOf(const Window& dialog)
{
    const Element* notice = Find(dialog, "notice");
    // A closed dialog has no notice, whatever its elements still say. The result then holds an
    // empty text and false.
    if (dialog.IsClosed() || !notice->isVisible())
        return {};
    return {notice->ShownText(), true, FullyVisible(notice, Find(dialog, "noticeArea"))};
}

EmailFocusedField FocusOf(const Window& dialog)
{
    const Element* viewport = Find(dialog, "fields");
    for (const QString field : Fields) {
        const Element* input = Find(dialog, field);
        if (input->HasFocus())
            return {field, FullyVisible(Find(dialog, field + "Field"), viewport), FullyVisible(input, viewport)};
    }
    return {};
}

}

EmailFeedback EmailFeedback::Of(const Window& dialog)
{
    std::vector<EmailFieldError> errors;
    for (const QString field : Fields) {
        const Element* fault = Find(dialog, field + "Fault");
        if (!dialog.IsClosed() && fault->isVisible())
            errors.push_back({field, fault->ShownText(), FullyVisible(fault, Find(dialog, "fields"))});
    }
    return {NoticeOf(dialog), std::move(errors), FocusOf(dialog)};
}

}
