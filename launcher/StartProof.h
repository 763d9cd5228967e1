#pragma once

#include <QString>

#include <optional>

namespace Quillmere {

/// Whether a program that was started has shown that it works. It does so by a file that holds its token. That counts
/// once the program has lived on until the next look, or has ended well: one that confirms and crashes at once has
/// proved nothing.
class StartProof
{
public:
    StartProof(const QString& file, const QString& token) : m_file(file), m_token(token) {}

    /// To be asked again and again, with the exit code as soon as there is one.
    bool IsGiven(const std::optional<int>& exitCode);

private:
    bool HasConfirmed() const;

    const QString m_file;
    const QString m_token;
    bool m_wasConfirmed = false;
    bool m_isGiven = false;
};

}
