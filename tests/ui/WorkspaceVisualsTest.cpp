/*
 * Checks what widgets show to the user and report to screen readers. TextsOf flattens an element
 * tree into its texts, so a missing, extra or reordered text fails a test. The accessibility and
 * tooltip tests need a shown Window and then go through Qt's own accessibility interface and help
 * events.
 */
#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <QAccessible>
#include <QApplication>
#include <QHelpEvent>

#include <gtest/gtest.h>

using namespace Quillmere;

namespace {

QStringList TextsOf(Element* element)
{
    // Takes ownership of the tree, which has to live until the entries of ListShown have been
    // read.
    const std::unique_ptr<Element> owned(element);
    QStringList texts;
    for (const ShownElement& shown : ListShown(element)) {
        if (shown.Kind == ElementKind::TextBlock)
            texts << shown.Text;
    }
    return texts;
}

}

TEST(WorkspaceVisuals, BlankNotesAreHidden)
{
    // A blank and an ideographic space count as no note, though the string is not empty.
    EXPECT_EQ(TextsOf(WorkspaceVisuals::Header("标题", " \u3000")), QStringList{"标题"});
    EXPECT_EQ(TextsOf(WorkspaceVisuals::Header("标题", "说明")), (QStringList{"标题", "说明"}));
    // The empty last note leaves no entry and the progress bar adds no text, but the button's
    // caption counts.
    EXPECT_EQ(TextsOf(WorkspaceVisuals::TaskCard("任务", "saving", new ProgressBar, "细节", "", new Button("取消"))),
              (QStringList{"任务", "正在转存", "细节", "取消"}));
}

TEST(WorkspaceVisuals, ShareStatusCountsExactly)
{
    EXPECT_EQ(TextsOf(WorkspaceVisuals::ShareBadge("failed")), QStringList{"失败"});
    // Codes are case-sensitive; "Failed" shows as unconfirmed, not as failed.
    EXPECT_EQ(TextsOf(WorkspaceVisuals::ShareBadge("Failed")), QStringList{"状态待确认"});
}

TEST(Accessibility, ScreenReadersReadAndPress)
{
    int presses = 0;
    auto* button = new Button(new Icon(AppIconKind::Download, 18), [&] { presses++; }, {.ToolTip = "下载资料"});
    auto* box = new CheckBox("已确认");
    Window window({.Size = {200, 100}}, new VStack(0, {button, box}));
    window.Show();
    QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(button);
    // The button holds just an icon, so its name comes from the tooltip.
    EXPECT_EQ(reader->text(QAccessible::Name), "下载资料");
    EXPECT_EQ(reader->role(), QAccessible::Button);
    reader->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    EXPECT_EQ(presses, 1);
    box->Press();
    reader = QAccessible::queryAccessibleInterface(box);
    EXPECT_EQ(reader->text(QAccessible::Name), "已确认");
    EXPECT_TRUE(reader->state().checked);

    for (const bool isOpen : {true, false}) { // one of several places
        // Setting IsOpen, even to false, turns the role from Button into RadioButton.
        button->Set({.IsOpen = isOpen});
        reader = QAccessible::queryAccessibleInterface(button);
        EXPECT_EQ(reader->role(), QAccessible::RadioButton);
        EXPECT_EQ(reader->state().checked, isOpen);
    }
}

TEST(ToolTips, ShowTextsAsTheyStand)
{
    // The tags and the entity would be lost if Qt took the text for rich text.
    auto* text = new TextBlock("文件", {.ToolTip = "<b>报告</b>&amp;.pdf", .Width = 100});
    Window window({.Size = {200, 100}}, new VStack(0, {text}));
    window.Show();
    Settle();
    const QPoint at = text->rect().center();
    QHelpEvent help(QEvent::ToolTip, at, text->mapToGlobal(at));
    QCoreApplication::sendEvent(text, &help);
    QStringList shown;
    for (const QWidget* top : QApplication::topLevelWidgets()) {
        // Qt shows a tooltip as a top-level window of its own, so it has to be looked for outside
        // the tree.
        if (top->windowType() == Qt::ToolTip && top->isVisible())
            shown << ListShown(top).back().Text;
    }
    EXPECT_EQ(shown, QStringList{"<b>报告</b>&amp;.pdf"});
    Press(Qt::Key_A);
}
