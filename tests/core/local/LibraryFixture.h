#pragma once

#include "base/Errors.h"
#include "base/Files.h"
#include "core/local/LocalLibraryStore.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

/// A library with one root, "Lib". Folders end with a slash where they are made.
class LibraryFixture : public testing::Test
{
protected:
    void SetUp() override
    {
        Make({"Lib/"});
        Store.AddRoot(At("Lib"));
    }

    QString At(const QString& path) const { return m_root + '/' + path; }

    void Make(const QStringList& paths) const
    {
        for (const QString& path : paths) {
            MakeFolderOf(At(path));
            if (!path.endsWith('/'))
                ReplaceFile(At(path), path.toUtf8());
        }
    }

    /// What the user is told when the action fails; empty when it doesn't.
    template <class Action>
    static QString Told(Action action)
    {
        try {
            action();
            return "";
        } catch (const Exception& error) {
            return error.IsForUser() ? error.Message() : "not for the user: " + error.Message();
        }
    }

    void Tag(const QString& path, const QString& tags)
    {
        Store.Update(At(path), [&](LocalFileMetadata& file) { file.Tags = tags; });
    }
    /// "Lib/a.pdf: tags", sorted.
    QStringList Tags() const
    {
        QStringList tags;
        for (const LocalFileMetadata& file : Store.TrackedFiles())
            tags += file.Path.sliced(m_root.size() + 1) + ": " + file.Tags;
        tags.sort();
        return tags;
    }

private:
    const QTemporaryDir m_folder;
    const QString m_root = QDir(m_folder.path()).canonicalPath();

protected:
    LocalLibraryStore Store{At("record")};
};

}
