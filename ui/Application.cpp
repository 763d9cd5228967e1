#include "ui/Application.h"

#include "ui/Accessibility.h"
#include "ui/NativeStyle.h"
#include "ui/Theme.h"
#include "ui/ToolTips.h"

#include <QApplication>
#include <QFontDatabase>

namespace Quillmere {

namespace {

QFont ProgramFont()
{
    QStringList families;
    for (const char* family :
         {"Microsoft YaHei UI", "PingFang SC", "Noto Sans CJK SC", "Source Han Sans SC", "WenQuanYi Micro Hei"}) {
        if (QFontDatabase::hasFamily(QString::fromLatin1(family)))
            families.append(QString::fromLatin1(family));
    }
    QFont font;
    if (!families.isEmpty())
        font.setFamilies(families);
    font.setPixelSize(14);
    return font;
}

QPalette ProgramPalette()
{
    QPalette palette(Colors::Text, Colors::White, Colors::White, Colors::Border, Colors::Secondary, Colors::Text,
                     Colors::White);
    palette.setColor(QPalette::Highlight, Colors::Accent);
    palette.setColor(QPalette::HighlightedText, Colors::White);
    palette.setColor(QPalette::PlaceholderText, Rgb(0x94A3B8));
    palette.setColor(QPalette::Disabled, QPalette::Text, Colors::DisabledText);
    return palette;
}

}

void PrepareUi(QApplication& application)
{
    application.setStyle(new NativeStyle);
    application.setFont(ProgramFont());
    application.setPalette(ProgramPalette());
    new ToolTips(&application);
    DescribeElementsToScreenReaders();
}

}
