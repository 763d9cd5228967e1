#pragma once

#include "base/Clock.h"
#include "core/drives/FolderTree.h"

#include <QHash>
#include <QSet>

namespace Quillmere {

/// The wanted name, or the first free one with a number: "a.pdf", "a (1).pdf" … `taken` are case-folded.
QString TransferName(const QSet<QString>& taken, const QString& wanted);

/// Chooses names in the folders that a transfer writes to. Each folder is listed once a minute at most; the user may
/// put something there meanwhile.
class TargetNames
{
public:
    TargetNames(FolderListing listing, const Clock& clock) : m_listing(std::move(listing)), m_clock(clock) {}

    /// The name counts as taken from then on.
    QString Choose(const QString& folder, const QString& wanted);

private:
    struct Names
    {
        std::chrono::milliseconds ReadAt;
        QSet<QString> Taken;
    };
    Names Read(const QString& folder) const;

    const FolderListing m_listing;
    const Clock& m_clock;
    QHash<QString, Names> m_folders;
};

}
