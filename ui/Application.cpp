#include "ui/Application.h"

#include "ui/Accessibility.h"
#include "ui/NativeStyle.h"
#include "ui/Theme.h"
#include "ui/ToolTips.h"

#include <QApplication>
#include <QFontDatabase>
#include <QLibraryInfo>
#include <QTranslator>

namespace Quillmere {

namespace {

QFont ProgramFont()
{
    const QStringList installed = QFontDatabase::families(); // asking for each family would cost a millisecond
    QStringList families;
    for (const char* family :
         {"Microsoft YaHei UI", "PingFang SC", "Noto Sans CJK SC", "Source Han Sans SC", "WenQuanYi Micro Hei"}) {
        if (installed.contains(QLatin1StringView(family)))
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
    palette.setColor(QPalette::Window, Colors::Surface);
    palette.setColor(QPalette::Button, Colors::Panel);
    palette.setColor(QPalette::Highlight, Colors::Accent);
    palette.setColor(QPalette::HighlightedText, Colors::White);
    palette.setColor(QPalette::PlaceholderText, Rgb(0x94A3B8));
    palette.setColor(QPalette::Disabled, QPalette::Text, Colors::DisabledText);
    return palette;
}

/// Qt's own texts and dates, in its file dialog and the menus of fields. The program speaks Chinese wherever it runs.
void Translate(QApplication& application)
{
    if (QLocale().language() != QLocale::Chinese)
        QLocale::setDefault(QLocale(QLocale::Chinese, QLocale::China));
    auto* texts = new QTranslator(&application);
    if (texts->load(QStringLiteral("qtbase_zh_CN"), QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        application.installTranslator(texts);
}

}

void PrepareUi(QApplication& application)
{
    Translate(application);
    application.setStyle(new NativeStyle);
    application.setFont(ProgramFont());
    application.setPalette(ProgramPalette());
    new ToolTips(&application);
    DescribeElementsToScreenReaders();
}

}
