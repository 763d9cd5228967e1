/*
 * Lists and pastes real files through the local library's view and reports how long the UI
 * thread's turns take meanwhile. `main` writes the files and records their root, then drives the
 * view as a user would, by pressing buttons found by their text. A text that appears in the window
 * marks the end of each step, so these texts have to match the view's own exactly.
 */
#include "benches/UiTurns.h"
#include "desktop/shell/Activities.h"
#include "desktop/shell/LocalShell.h"
#include "desktop/shell/NotificationHost.h"
#include "desktop/views/local/LocalFileGrid.h"
#include "desktop/views/local/LocalLibraryView.h"
#include "platform/desktop/Clipboard.h"
#include "ui/Application.h"
#include "ui/Button.h"
#include "ui/ShownList.h"

#include <QApplication>
#include <QDir>
#include <QTemporaryDir>

using namespace Quillmere;

namespace {

// With 50 files in each, the library starts with 100,000 files.
constexpr int FolderCount = 2'000;
constexpr int FilesInFolder = 50;
constexpr int PastedFiles = 10'000;

void MakeFiles(const QString& folder, int count)
{
    QDir().mkpath(folder);
    for (int i = 0; i < count; i++) {
        // 7919 shares no factor with 100,000, so the numbers don't repeat within a folder up to
        // that count, and no file overwrites another. They also come out of order: file 13 gets
        // 2947.
        QFile file(QString("%1/GB %2-2020 混凝土结构工程施工质量验收规范.pdf").arg(folder).arg(i * 7919 % 100'000));
        file.open(QIODevice::WriteOnly);
        file.write("%PDF-1.4");
    }
}

// The view with the parts it needs, in a window of its own. `Files` is declared last because its
// constructor takes references to the members above it, which have to exist before it and outlive
// it.
struct Program
{
    explicit Program(const QString& folder)
        : Files({.Frame = Frame,
                 .DataFolder = folder,
                 .SearchText = SearchText,
                 .Work = Work,
                 .Shell = Shell,
                 .Notices = Notices})
    {
        Frame.SetContent(Files.Root());
        Frame.Show();
        Files.SetWidth(Frame.width());
    }
    // Runs before the members are destroyed, so the view's elements go while `Files` and what it
    // refers to still exist.
    ~Program() { delete Frame.Content(); }

    bool Shows(const QString& text) const { return Describe(ListShown(&Frame)).contains(text); }
    // Presses the first button with this text and returns at once, as the press may change what is
    // shown. Without such a button it does nothing.
    void Press(const QString& text)
    {
        for (const ShownElement& shown : ListShown(&Frame))
            if (shown.Kind == ElementKind::Button && shown.Text == text)
                return static_cast<Button*>(shown.Source)->Press();
    }

    Window Frame{{.Size = {1320, 800}}};
    Observable<QString> SearchText;
    Activities Work{Frame};
    Clipboard Copied;
    LocalShell Shell{Copied};
    NotificationHost Notices;
    LocalLibraryView Files;
};

/// Measures the window until it shows `text`.
void Measure(const char* name, Program& program, const QString& text, const std::function<void()>& begin)
{
    UiTurns turns;
    turns.Measure(begin);
    // Looking for the text walks through the shown elements, so it happens outside the measured
    // turns and only after every tenth.
    while (!program.Shows(text)) // which takes its time, too
        for (int i = 0; i < 10; i++)
            turns.Measure([] {});
    turns.PrintAs(name);
}

}

/// Whether the window answers while the user's files are read, listed, sorted and copied: no turn may take more than
/// 16 ms.
int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    PrepareUi(application);
    const QTemporaryDir data(QDir::currentPath() + "/local-files-bench-XXXXXX");
    for (int i = 0; i < FolderCount; i++)
        MakeFiles(data.filePath("files/" + QString::number(i)), FilesInFolder);
    MakeFiles(data.filePath("copied"), PastedFiles);
    QDir().mkpath(data.filePath("files/pasted"));
    LocalLibraryStore(data.filePath("LocalLibrary")).AddRoot(data.filePath("files"));

    Program program(data.path());
    Measure("local_first_reading", program, "当前显示 500 项", [&] { program.Files.Activate(); });
    // Each press adds 500 rows, and the next waits until the new count is shown. 38 presses lead
    // from 500 to 19,500 rows, which leaves the step to 20,000 for the measurement below.
    for (int limit = 1'000; limit < 20'000; limit += 500) {
        program.Press("加载更多");
        while (!program.Shows(QLocale(QLocale::Chinese).toString(limit)))
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    Measure("local_20000_rows", program, "当前显示 20,000 项", [&] { program.Press("加载更多"); });
    UiTurns sorting;
    for (int i = 0; i < 5; i++)
        sorting.Measure([&] { program.Press("名称"); });
    sorting.PrintAs("local_sort");

    QStringList copied;
    for (const QFileInfo& file : QDir(data.filePath("copied")).entryInfoList(QDir::Files))
        copied += file.filePath();
    program.Shell.CopyFiles(copied, false);
    // The target lies within the library's root, so the view may have to take in the new files
    // too. The notice writes 10000 without the comma that the row counts have.
    Measure("local_paste", program, "已将 10000 项粘贴到目标文件夹。",
            [&] { program.Files.Actions().Run(FileCommand::Paste, {{}, data.filePath("files/pasted")}); });
    FinishTasks();
    return 0;
}
