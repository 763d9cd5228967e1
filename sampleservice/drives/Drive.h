#pragma once

#include "sampleservice/State.h"

namespace Quillmere::Sample {

/// One user's cloud drive, within the service's memory. A null id stands for the drive's own folder.
///
/// The memory has each file under its place (drive, folder and name), which is also the order of listings, and its
/// place under its id.
class Drive
{
public:
    Drive(State& memory, QString key) : m_memory(memory), m_key(std::move(key)) {}

    /// Tells the drives of all users apart.
    const QString& Key() const { return m_key; }

    /// Null when there is none. The result holds until the drive changes.
    const DriveFile* Find(const QUuid& id) const;
    const DriveFile* Find(const QUuid& folder, const QString& name) const;

    struct Page
    {
        std::vector<DriveFile> Files;
        bool HasMore = false;
    };
    /// What the folder holds, its folders first. With a `text`, everything below it whose name contains that.
    Page List(const QUuid& folder, const QString& text, int offset, int count) const;

    /// The file or folder, and everything below it. Each folder comes before what it holds.
    std::vector<DriveFile> Tree(const QUuid& id) const;
    bool IsWithin(QUuid id, const QUuid& folder) const;
    /// The names of the folders down to this one, each with a slash before it.
    QString PathOf(const QUuid& folder) const;

    /// Adds a file or folder, or puts it in place of the one with its id. The name must be free in its folder.
    void Put(const DriveFile& file);
    /// Removes a file or folder, with everything below it.
    void Remove(const QUuid& id);

private:
    QString IdKey(const QUuid& id) const;
    QString FolderKey(const QUuid& folder) const;
    QString PlaceOf(const DriveFile& file) const;
    template <class See>
    void EachIn(const QUuid& folder, const See& see) const;
    void AddTree(const QUuid& folder, std::vector<DriveFile>& to) const;

    State& m_memory;
    const QString m_key;
};

/// The same tree with ids of its own. What was at its top is in `folder` then.
std::vector<DriveFile> CopyTree(std::vector<DriveFile> tree, const QUuid& folder, const DateTime& now);

}
