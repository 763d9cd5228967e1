/*
 * Tests which names ValidateName accepts and which it refuses with an Io error.
 */
#include "core/local/FileNames.h"
#include "tests/base/Failure.h"

#include <gtest/gtest.h>

namespace Quillmere {

TEST(FileNames, AreThoseThatEverySystemTakes)
{
    // COM0 and LPT10 only resemble device names, and 240 characters are just allowed.
    for (const QString& name : {QString("标准.pdf"), QString(".gitignore"), QString("COM0"), QString("LPT10"),
                                QString("console"), QString(240, 'a')})
        EXPECT_FALSE(Failure([&] { ValidateName(name); })) << name.toStdString();
    // The last name has 86 characters, but at three bytes each it takes 258 in UTF-8, over the
    // usual limit of 255.
    for (const QString& name :
         {QString(""), QString(" "), QString("."), QString(".."), QString(" a"), QString("a\u3000"), QString("a."),
          QString("a/b"), QString("a\\b"), QString("a:b"), QString("a?"), QString("a\n"), QString("\u202Efdp.desktop"),
          QString("CON.txt"), QString("nul"), QString("com1"), QString("Lpt9.tar.gz"), QString(241, 'a'),
          QString(86, QChar(0x6807))})
        EXPECT_EQ(Failure([&] { ValidateName(name); }), ErrorKind::Io) << name.toStdString();
}

}
