/*
 * Gives tests two tmpfs disks below one temporary folder and skips the tests where mounting isn't
 * possible. A fixture that overrides SetUp or TearDown has to call the ones here.
 */
#pragma once

#include "tests/platform/OwnMounts.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

/// Two small disks that only this process sees, where the system lets it have them.
class Volumes : public testing::Test
{
protected:
    void SetUp() override
    {
        if (!OwnMounts::ArePossible() || !Mount(First, "64m") || !Mount(Second, "16m"))
            GTEST_SKIP() << "No disks can be made here";
    }

    void TearDown() override
    {
        // Also runs after a skip, when unmounting a folder that is no disk merely fails.
        for (const QString& disk : {First, Second})
            ::umount2(QFile::encodeName(disk), MNT_DETACH);
    }

    static bool Mount(const QString& folder, const char* size)
    {
        QDir().mkpath(folder);
        return ::mount("none", QFile::encodeName(folder), "tmpfs", 0, QByteArray("size=") + size) == 0;
    }

    // Must stay ahead of First and Second, which are initialised from it.
    const QTemporaryDir m_folder;
    const QString First = QDir(m_folder.path()).canonicalPath() + "/first";
    const QString Second = QDir(m_folder.path()).canonicalPath() + "/second";
};

}
