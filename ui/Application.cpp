#include "ui/Application.h"

#include "ui/Accessibility.h"
#include "ui/NativeStyle.h"
#include "ui/StrayClicks.h"
#include "ui/Theme.h"
#include "ui/ToolTips.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QElapsedTimer>
#include <QFontDatabase>
#include <QKeyEvent>
#include <QLibraryInfo>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTranslator>

using namespace std::chrono_literals;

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

/// A key that is held confirms once. Otherwise its next press would answer the dialog or menu that the first opens.
class HeldKeys : public QObject
{
public:
    explicit HeldKeys(QObject* program) : QObject(program)
    {
        const auto* events = QAbstractEventDispatcher::instance();
        connect(events, &QAbstractEventDispatcher::aboutToBlock, this, [this] { m_rest.start(); });
        connect(events, &QAbstractEventDispatcher::awake, this, [this] { EndRest(); });
    }

protected:
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease)
            return false;
        const auto& key = *static_cast<QKeyEvent*>(event);
        const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
        const bool confirms = isEnter || key.key() == Qt::Key_Space;
        return confirms && IsRepeated(key) && !IsWriting(isEnter);
    }

private:
    bool IsRepeated(const QKeyEvent& key)
    {
        // X11 repeats a key by releasing and pressing it at once, which Qt misses now and then while windows change.
        const bool isPress = key.type() == QEvent::KeyPress;
        const bool isAtOnce = isPress && key.key() == m_released && IsSoonAfterRelease(key);
        if (!isPress) {
            m_released = key.key();
            m_releaseTime = key.timestamp();
            m_restSinceRelease = {};
        }
        return key.isAutoRepeat() || isAtOnce;
    }

    /// Keys that come through an input method have lost their time, and wait as long as the program is busy with the
    /// release: what counts is for how long it had nothing to do since.
    bool IsSoonAfterRelease(const QKeyEvent& key) const
    {
        return key.timestamp() ? key.timestamp() - m_releaseTime <= 2 : m_restSinceRelease <= 20ms;
    }

    void EndRest()
    {
        if (m_rest.isValid())
            m_restSinceRelease += std::chrono::nanoseconds(m_rest.nsecsElapsed());
        m_rest.invalidate();
    }

    /// Whether the key writes into a field: lines and blanks may be repeated.
    static bool IsWriting(bool isEnter)
    {
        const QWidget* field = QApplication::focusWidget();
        return dynamic_cast<const QPlainTextEdit*>(field) || (!isEnter && dynamic_cast<const QLineEdit*>(field));
    }

    int m_released = 0;
    quint64 m_releaseTime = 0;
    QElapsedTimer m_rest; // as long as the program waits for events
    std::chrono::nanoseconds m_restSinceRelease{};
};

/// Translates Qt's file dialog, the menus of fields, and dates. The program speaks Chinese wherever it runs.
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
    application.installEventFilter(new HeldKeys(&application));
    application.installEventFilter(new StrayClicks(&application));
    DescribeElementsToScreenReaders();
}

}
