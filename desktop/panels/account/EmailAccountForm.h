#pragma once

#include "core/service/AccountRecords.h"

#include <optional>

namespace Quillmere {

/// What can be done with an account by e-mail. Each ends with a sign-in.
enum class EmailAccountMode { Login, Register, Reset, Migrate, Change };

/// The fields, in the order in which the dialog shows them.
enum class EmailAccountField { Email, Nickname, CurrentPassword, Password, Confirmation, Code };

/// The form for one mode: what it asks for, and what it says.
struct EmailAccountForm
{
    const char* Action; // as the service names it
    const char* Title;
    const char* Description; // may be empty
    const char* PasswordCaption;
    const char* Submit;
    int Height; // of the dialog
    unsigned Fields;

    static const EmailAccountForm& For(EmailAccountMode mode);

    bool Has(EmailAccountField field) const { return Fields >> int(field) & 1; }
    bool IsLogin() const { return !Has(EmailAccountField::Confirmation); }

    /// What the service would refuse, told without asking it.
    struct Fault
    {
        EmailAccountField Field;
        QString Message;
    };
    std::optional<Fault> Check(const EmailAccountRequest& request, const QString& confirmation) const;

    /// The field that a refusal of the service is about, if the form has it.
    std::optional<EmailAccountField> FieldFor(const QString& code) const;
};

/// What is wrong with an e-mail address, if anything.
std::optional<EmailAccountForm::Fault> CheckEmail(const QString& address);

}
