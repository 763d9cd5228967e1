#pragma once

#include "base/Deployment.h"
#include "base/Records.h"

namespace Quillmere {

/// A share link that a user wants to contribute to the library's public ones.
struct UserShareDraft
{
    int Row = 0; // in the workbook, from 1
    QString Name;
    QString Number; // the document's
    QString Link;   // when valid, without what follows the path
    QString Code;   // for extraction; may be empty
    QString Provider = "—";
    QString State;   // "有效", "错误" or "重复"
    QString Message; // why

    RECORD(UserShareDraft, Row, Name, Number, Secret(Link), Secret(Code), Provider, State, Message)
};

/// The Excel file in which users hand in many links at once.
class UserShareWorkbook
{
public:
    explicit UserShareWorkbook(const Deployment& deployment) : m_deployment(deployment) {}

    /// Makes a file to fill in. A taken name is `ErrorKind::AlreadyExists`.
    static void Template(const QString& path);

    /// One draft for each row that isn't empty. Only a file that can't be used at all is an error, told to the user.
    std::vector<UserShareDraft> Read(const QString& path) const;

    /// Makes a draft and completes it from its link. Checks only its form, not whether the link opens.
    UserShareDraft Validate(int row, const QString& name, const QString& number, const QString& link,
                            const QString& code) const;

private:
    const Deployment m_deployment;
};

}
