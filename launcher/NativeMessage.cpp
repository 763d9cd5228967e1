/*
 * Prints a message as "caption: text" and then hands RunApart a lambda that builds its own
 * QApplication for a single message box.
 */
#include "launcher/NativeMessage.h"

#include "platform/Processes.h"

#include <QApplication>
#include <QMessageBox>

#include <cstdio>

namespace Quillmere {

void NativeMessage::Show(const QString& text, const QString& caption)
{
    std::fprintf(stderr, "%s: %s\n", qUtf8Printable(caption), qUtf8Printable(text));
    RunApart([&] {
        qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) {}); // without a display
        // QApplication refers to `count` and `arguments` as long as it lives, so both are declared
        // before it.
        char name[] = "Tarvane";
        char* arguments[] = {name, nullptr};
        int count = 1;
        const QApplication application(count, arguments);
        QMessageBox box(QMessageBox::Information, caption, text);
        box.addButton("确定", QMessageBox::AcceptRole);
        box.exec();
    });
}

}
