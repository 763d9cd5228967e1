#pragma once

#include "ui/Border.h"

#include <optional>

namespace Quillmere {

class Icon;
class TextBlock;

/// What shows an account, wherever it stands.
namespace AccountVisuals {

/// Of the user's badge. Null for users without a role.
QString Role(const QString& badge);
/// For example "3/5 份".
QString RemainingQuota(std::optional<int> remaining, std::optional<int> limit, const QString& unit);

Icon* StatusIcon();
/// Shows in it how a payment or an authorisation stands.
void Status(Icon& icon, bool isDone, bool isWarning);
TextBlock* Label(const QString& text, int size);

}

/// A round picture of the user, or a symbol in its place.
class AccountAvatarView : public ContentElement
{
public:
    explicit AccountAvatarView(int size);

    /// Bytes of a picture's file; without them the symbol comes back. What is no picture of a sensible size changes
    /// nothing.
    void SetBytes(const std::optional<QByteArray>& file);

private:
    const int m_size;
};

}
