/*
 * Checks what file cells show for long, short and missing texts, each in a real window of fixed
 * width. The same cell is bound again and again, so traces of the previous file would be noticed.
 */
#include "desktop/shell/FileCells.h"
#include "desktop/shell/FilePresentation.h"

#include "tests/ui/Hands.h"

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

struct Shown : QWidget
{
    Shown(Element* element, int width)
    {
        // The window owns the element from here on, so the tests create it with new and never
        // delete it.
        element->setParent(this);
        element->resize(width, 52);
        resize(element->size());
        show();
        Settle();
    }
};

TEST(FileNameCell, TheExtensionStaysBesideANameThatIsCut)
{
    const QString name = "XB/T 10287-2023 城市轨道交通车辆环境适应性试验.docx";
    auto* cell = new FileNameCell;
    cell->Bind(name, false, ".docx", name);
    const Shown window(cell, 240);
    const Element* extension = Find(window, ".docx");
    EXPECT_LT(extension->BoxInWindow().right(), 240);
    // The name is found by its whole text although it is cut on the screen, and its tooltip adds
    // the extension.
    EXPECT_EQ(Find(window, FileNameParts::From(name, false).Name)->ToolTipText(), name);

    cell->Bind("图纸.docx", false, ".docx", "图纸.docx");
    Settle();
    EXPECT_TRUE(Find(window, "图纸")->ToolTipText().isEmpty()) << "the whole name is there";

    cell->Bind("标准 2.0", true, "", "标准 2.0");
    Settle();
    EXPECT_FALSE(extension->isVisible());
    cell->Bind("标准\n2.0", true, "", "标准\n2.0"); // in one line
    Settle();
    EXPECT_TRUE(Find(window, "标准 2.0"));
}

TEST(FileRowPresentation, TellsWhenThereIsNoNumber)
{
    auto* row = new FileRowPresentation;
    row->Bind("工业阀门密封性能试验方法", {}, "pdf");
    const Shown window(row, 300);
    EXPECT_TRUE(Find(window, "未提供编号"));
    row->Bind("工业阀门密封性能试验方法", "XB/T 10213-2009", "pdf");
    EXPECT_TRUE(Find(window, "XB/T 10213-2009"));
}

}
}
