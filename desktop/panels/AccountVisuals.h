#pragma once

#include "ui/Border.h"

#include <QImage>

#include <optional>

namespace Quillmere {

class Icon;
class TextBlock;

/// What shows an account, wherever it stands.
namespace AccountVisuals {

/// The role that the user's badge stands for. Null for users without one.
QString Role(const QString& badge);
/// What is left of a quota, for example "3/5 份".
QString RemainingQuota(std::optional<int> remaining, std::optional<int> limit, const QString& unit);

Icon* StatusIcon();
/// Shows in the icon how a payment or an authorisation stands.
void Status(Icon& icon, bool isDone, bool isWarning);
TextBlock* Label(const QString& text, int size);

}

/// A round picture of the user, or a symbol in its place.
class AccountAvatarView : public ContentElement
{
public:
    explicit AccountAvatarView(int size);

    /// Shows a picture that `Read` has made. Without one the symbol comes back.
    void SetPicture(const QImage& picture);

    /// The round middle of a picture's file, for any thread. Null when that is no picture of a sensible size.
    static QImage Read(const QByteArray& file);

private:
    const int m_size;
};

}
