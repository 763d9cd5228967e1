/*
 * Turns the command line into words and hands them to the launcher, along with the folder of the
 * running executable; an exception ends in a message to the user and a failure code.
 */
#include "launcher/Launcher.h"
#include "launcher/NativeMessage.h"
#include "platform/ConsoleProgram.h"
#include "platform/Processes.h"

#include <QFileInfo>

#include <unistd.h>

using namespace Quillmere;

int main(int count, char** arguments)
{
    SecureStandardStreams(); // for the desktop program, too: whoever started it may be gone when it writes a warning
    try {
        QStringList words;
        for (int i = 1; i < count; i++)
            words += QString::fromLocal8Bit(arguments[i]);
        const Deployment deployment = Deployment::OfBuild();
        // Found by the process number, since `arguments[0]` is whatever the caller passed and may
        // be a relative path.
        const QString root = QFileInfo(ProgramOf(::getpid())).path();
        return Launcher({.Root = root, .Deployment = deployment, .Show = NativeMessage::Show}).Launch(words);
    } catch (const std::exception& error) {
        NativeMessage::Show("Tarvane无法完成启动或更新。原有用户数据未修改。\n请重新下载完整软件包，或稍后重试。\n\n" +
                                QString::fromUtf8(error.what()),
                            "Tarvane");
        return EXIT_FAILURE;
    }
}
