/*
 * Passes files, texts and links between the program and the desktop. The clipboard methods do
 * their work directly and report trouble through Require, while the static methods hand system
 * calls to a worker and let Telling put failures into words. A move spans two calls: ReadFiles
 * returns the clipboard's sequence number with the paths, and KeepAfterMove needs that number
 * afterwards. Links copied with CopyOwnLink are also noted in m_ownLinks, where IsOwnLink finds
 * them.
 */
#include "desktop/shell/LocalShell.h"

#include "base/Errors.h"
#include "core/service/Display.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/FileManager.h"
#include "platform/desktop/Programs.h"
#include "ui/Prompts.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QMimeDatabase>

namespace Quillmere {

namespace {

constexpr qsizetype MostFiles = 10'000;
constexpr char TooMany[] = "所选项目过多，请分批操作。";
constexpr qsizetype LongestPath = 32'767;
constexpr qsizetype LongestText = 65'536;

void Require(bool condition, const char* message)
{
    if (!condition)
        throw Exception::ForUser(ErrorKind::Io, message);
}

/// Gives a task's failure a message for the user.
Task<> Telling(Task<> task, const char* message)
{
    try {
        co_await task;
    } catch (const Exception& error) {
        // Passed on unchanged, so that callers can still tell a cancelled task from a failed one.
        if (error.Kind() == ErrorKind::Cancelled)
            throw;
        // Kind and place of the first error are kept; its text gives way to the message.
        throw Exception::ForUser(error.Kind(), message, error.Place());
    }
}

QString DescribeFile(const QString& path)
{
    const QFileInfo file(path);
    // QFileInfo reports a missing file as empty instead of failing, so this has to be checked
    // first.
    if (!file.exists())
        ThrowSystemError(ENOENT, path);
    const QLocale locale;
    QStringList lines = {"名称：" + file.fileName(), "类型：" + QMimeDatabase().mimeTypeForFile(file).comment(),
                         "位置：" + QDir::toNativeSeparators(file.absolutePath())};
    if (file.isFile())
        lines += "大小：" + Display::Size(file.size()) + "（" + locale.toString(file.size()) + " 字节）";
    lines += "修改时间：" + locale.toString(file.lastModified(), "yyyy-MM-dd HH:mm");
    return lines.join('\n');
}

Task<> ShowProperties(Window* owner, QString path)
{
    // A false answer leads to a plain message with the same sort of details, which are gathered on
    // a worker as well.
    if (!co_await OnWorker(owner, &ShowFileProperties, path))
        co_await ShowMessage(owner, "属性", co_await OnWorker(owner, &DescribeFile, path));
}

Task<> ChooseProgram(Window* owner, QString path)
{
    // When this answers false, the user picks from a menu of the programs found for the file.
    if (co_await OnWorker(owner, &OpenFileWith, path, OwnerName(owner->windowHandle())))
        co_return;
    const std::vector<Program> programs = co_await OnWorker(owner, &ProgramsFor, path);
    if (programs.empty())
        throw Exception(ErrorKind::NotFound, "No program opens " + path);
    std::vector<MenuItem> items;
    // Ids start at 1 because 0 from ShowMenu means that nothing was chosen. The second program has
    // id 2 and is found again as programs[1].
    for (const Program& program : programs)
        items.push_back({int(items.size()) + 1, AsMenuText(program.Name)});
    if (const int chosen = co_await ShowMenu(owner, items))
        co_await OnWorker(owner, &Start, programs[size_t(chosen) - 1]);
}

}

void LocalShell::CopyFiles(const QStringList& paths, bool move)
{
    // Checked before the clipboard is touched, so a refused copy leaves its content alone. 10,000
    // paths pass, 10,001 don't.
    Require(paths.size() <= MostFiles, TooMany);
    Require(m_clipboard.SetFiles({paths, move}), "无法更新剪贴板，请重试。");
}

bool LocalShell::HasFiles() const
{
    return m_clipboard.HasFiles();
}

LocalClipboardFiles LocalShell::ReadFiles() const
{
    const FileList files = m_clipboard.Files();
    Require(files.Paths.size() <= MostFiles, TooMany);
    Require(std::all_of(files.Paths.begin(), files.Paths.end(),
                        [](const QString& path) { return path.size() <= LongestPath; }),
            "文件路径过长。");
    return {files.Paths, files.Move, m_clipboard.Sequence()};
}

void LocalShell::KeepAfterMove(const QStringList& left, quint32 sequence)
{
    // Another number means that the clipboard has new content, which must not be overwritten.
    if (m_clipboard.Sequence() != sequence)
        return;
    // If one of three cut files couldn't be moved, that one stays, still marked as cut, and can be
    // pasted again.
    if (left.isEmpty())
        m_clipboard.Clear();
    else
        m_clipboard.SetFiles({left, true});
}

void LocalShell::CopyText(const QString& text)
{
    Require(m_clipboard.SetText(text), "无法更新剪贴板。");
}

void LocalShell::CopyOwnLink(const QString& text)
{
    // Noted first, so that the link already counts as the user's own when it reaches the
    // clipboard.
    KeepOwnLink(text);
    CopyText(text);
}

QString LocalShell::ReadText() const
{
    const QString text = m_clipboard.Text();
    // Text over the limit is dropped whole, not cut; other text ends before its first null
    // character.
    return text.size() > LongestText ? QString() : text.section(QChar::Null, 0, 0);
}

Task<> LocalShell::Open(Window* owner, QString path)
{
    return Telling(OnWorker(owner, &OpenFile, path), "无法打开文件。");
}

Task<> LocalShell::OpenWith(Window* owner, QString path)
{
    return Telling(ChooseProgram(owner, path), "无法打开应用选择窗口。");
}

Task<> LocalShell::Reveal(Window* owner, QString path)
{
    return Telling(OnWorker(owner, &RevealFile, path), "无法打开所在文件夹。");
}

Task<> LocalShell::Properties(Window* owner, QString path)
{
    return Telling(ShowProperties(owner, path), "无法打开文件属性。");
}

Task<> LocalShell::OpenAddress(Window* owner, QString address)
{
    // Qualified because the method's own name hides the function.
    return Telling(OnWorker(owner, &Quillmere::OpenAddress, address), "无法打开默认浏览器，请稍后重试。");
}

}
