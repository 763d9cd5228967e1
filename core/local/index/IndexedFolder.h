#pragma once

#include "core/local/index/FileTable.h"

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <optional>

namespace Quillmere {

/// What the index knows of a folder, and what is left to be read there.
class IndexedFolder : public std::enable_shared_from_this<IndexedFolder>
{
public:
    using Pointer = std::shared_ptr<IndexedFolder>;
    using Names = std::set<std::string, std::less<>>;

    /// An added folder has a path, in bytes and with a slash at its end; others get theirs when they are inserted.
    explicit IndexedFolder(std::string path = {}) : m_name(std::move(path)) {}
    IndexedFolder(const IndexedFolder&) = delete;

    std::string Path() const;
    IndexedFolder* Parent() const { return m_parent; }
    /// Whether `folder` is this one, or lies in it at any depth.
    bool Contains(const IndexedFolder* folder) const;

    // The folders in it.

    const std::map<std::string, Pointer, std::less<>>& Folders() const { return m_folders; }
    /// Null if there is none.
    Pointer Find(std::string_view name) const;
    /// The name must be free.
    void Insert(const std::string& name, const Pointer& folder);
    /// Takes it out with all that is in it.
    Pointer Remove(std::string_view name);

    /// Calls `action` for the folder and all below it.
    void ForEach(const std::function<void(IndexedFolder&)>& action);

    /// Marks the folder as no longer part of the index: without a parent, and with nothing pending. A thread may still
    /// read it.
    void Forget();
    bool IsForgotten() const { return m_isForgotten; }

    /// Whether it is to be read or is being read.
    bool IsPending() const { return m_isPending; }
    void SetPending(bool isPending);
    /// Whether it or one below it is pending.
    bool HasPending() const { return m_pendingCount > 0; }

    FileTable Files;
    /// Whether the files may no longer be there: nobody reports changes, and the disk hasn't answered yet.
    bool IsInDoubt() const { return !Watch && m_isPending; }

    /// The number by which changes name the folder; none if nobody reports them.
    std::optional<int> Watch;
    /// When it was changed last; none if a later change could have the same time.
    std::optional<DateTime> ModifiedAt;
    quint64 Id = 0;

    // What is left to be done.

    enum class Visit { None, IfChanged, Always } Next = Visit::None;
    /// Names in it to which something has happened.
    Names Changed;

    // For searches in it.

    /// Whether all that is in it was read once.
    bool WasRead = false;
    /// Since when searches wait for what is pending.
    std::optional<std::chrono::steady_clock::time_point> AwaitedSince;
    /// Whether a search was answered without the rest, and whether the rest has come since then.
    enum class RestState { None, Owed, Here } Rest = RestState::None;

private:
    void CountPending(int change);

    std::string m_name;
    IndexedFolder* m_parent = nullptr;
    std::map<std::string, Pointer, std::less<>> m_folders;
    bool m_isForgotten = false;
    bool m_isPending = false;
    int m_pendingCount = 0;
};

}
