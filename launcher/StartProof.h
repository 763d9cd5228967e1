#pragma once

#include "updates/StartToken.h"

#include <optional>

namespace Quillmere {

/// Whether a program that was started has shown that it works. Its confirmation counts once the program has lived on
/// until the next look, or has ended well: one that confirms and crashes at once has proved nothing.
class StartProof
{
public:
    explicit StartProof(const StartToken& token) : m_token(token) {}
    ~StartProof() { m_token.Remove(); }
    StartProof(const StartProof&) = delete;

    /// To be asked again and again, with the exit code as soon as there is one.
    bool IsGiven(const std::optional<int>& exitCode);

private:
    const StartToken& m_token;
    bool m_isConfirmed = false;
    bool m_isGiven = false;
};

}
