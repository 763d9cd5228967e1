#include "desktop/mainwindow/StartConfirmation.h"

#include "base/Files.h"
#include "tests/ui/Hands.h"
#include "ui/Window.h"

#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

TEST(StartConfirmation, IsWrittenAsSoonAsThatIsPossible)
{
    const QTemporaryDir root;
    Window frame{{}};
    MainWindowState state{.Frame = frame, .DataFolder = root.path(), .AccountClient = {}};
    const QString token(32, 'a'), inTheWay = root.filePath("control");
    ReplaceFile(inTheWay, "");
    StartConfirmation confirmation(state, {.Root = root.path(), .Token = token});
    confirmation.Confirm();
    ASSERT_TRUE(WaitFor([&] { return state.Notices.Current().Text.startsWith("无法写入启动确认"); }));

    QFile::remove(inTheWay);
    const QString file = inTheWay + '/' + token + ".ready";
    ASSERT_TRUE(WaitFor([&] { return QFile::exists(file); }));
    EXPECT_EQ(ReadFile(file), token.toLatin1());
}

}
