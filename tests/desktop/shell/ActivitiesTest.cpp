/*
 * Checks that IsOtherWindowOpen counts shown windows besides the frame, even a message box whose
 * parent is the frame, but neither the frame itself nor a window hidden again.
 */
#include "desktop/shell/Activities.h"

#include "ui/Window.h"

#include <QMessageBox>

#include <gtest/gtest.h>

namespace Quillmere {

TEST(Activities, KnowWhetherAnotherWindowIsOpen)
{
    Window frame{{.Size = {900, 600}}};
    const Activities work(frame);
    frame.Show();
    EXPECT_FALSE(work.IsOtherWindowOpen());
    Window other{{.Size = {300, 200}}};
    other.Show();
    EXPECT_TRUE(work.IsOtherWindowOpen());
    other.hide();
    EXPECT_FALSE(work.IsOtherWindowOpen());
    QMessageBox question(&frame);
    question.show();
    EXPECT_TRUE(work.IsOtherWindowOpen());
}

}
