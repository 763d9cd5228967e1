#pragma once

#include "base/Records.h"

namespace Quillmere {

class Window;

struct EmailNotice
{
    QString Text = "";
    bool Visible = false;
    bool FullyVisible = false;

    RECORD(EmailNotice, Text, Visible, FullyVisible)
};
struct EmailFieldError
{
    QString Field;
    QString Text;
    bool FullyVisible = false;

    RECORD(EmailFieldError, Field, Text, FullyVisible)
};
struct EmailFocusedField
{
    QString Field = ""; // empty when the focus is elsewhere
    bool FullyVisible = false;
    bool InputFullyVisible = false;

    RECORD(EmailFocusedField, Field, FullyVisible, InputFullyVisible)
};

/// What the dialog for accounts by e-mail says to its user, and whether they can read it where they are.
struct EmailFeedback
{
    std::optional<EmailNotice> Notice;
    List<EmailFieldError> FieldErrors;
    std::optional<EmailFocusedField> FocusedField;

    RECORD(EmailFeedback, Notice, FieldErrors, FocusedField)

    static EmailFeedback Of(const Window& dialog);
};

}
