#pragma once

#include "updates/UpdateManifest.h"

namespace Quillmere {

struct Deployment;

/// Which releases are the publisher's.
namespace UpdateSignatures {

/// The longest signed text.
constexpr qint64 MostBytes = 256 * 1024;

/// Returns the manifest in a signed text if the publisher that the build names has signed it and it keeps every rule.
/// With `now` it must also be in force then: so it is for releases that aren't installed yet. What is refused is
/// `ErrorKind::InvalidData`, with a message for the user.
UpdateManifest Verify(const QByteArray& signedText, const Deployment& deployment,
                      const std::optional<DateTime>& now = {});

/// Whether a path can name a file of a release: on every system, within the version's folder, and not the signed text.
bool SafeRelative(const QString& path);

}
}
