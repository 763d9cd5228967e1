/*
 * Runs a share upload panel in a real window through twenty rounds: an import of a missing file
 * that leaves the list empty, an import of the 5,000-row workbook, then a walk through the
 * filter's choices. The work on the panel goes through two `UiTurns`, which gather the length of
 * every event loop pass until the figures are printed. Where soffice is installed, its conversion
 * of the same workbook is timed as well.
 */
#include "benches/Lists.h"
#include "benches/Workbooks.h"
#include "desktop/mainwindow/usershares/UserShareUploadPanel.h"
#include "ui/Application.h"
#include "ui/Kit.h"

#include <QApplication>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>

using namespace Quillmere;

namespace {

/// Imports a workbook, and waits until the list has so many rows.
void Import(const QWidget& window, const QString& path, int rows, UiTurns& turns)
{
    PresetAnswers answers;
    answers.Files = {{path}};
    const auto* list = Find<ListView>(window, ElementKind::GridView, {});
    auto* import = Find<Button>(window, ElementKind::Button, "导入 Excel");
    turns.Measure([=] { import->Press(); });
    // The row count alone doesn't tell the end: for the missing file in the first round it can be
    // 0 from the start, so the button must be enabled again, too.
    while (list->Items().Count() != rows || !import->isEnabled())
        turns.Measure([] {});
}

// The time covers the whole process, start-up included, because `execute` blocks until it exits.
double ConvertByLibreOffice(const QTemporaryDir& folder, const QString& path)
{
    const double start = Milliseconds();
    QProcess::execute("soffice", {"-env:UserInstallation=file://" + folder.filePath("profile"), "--headless",
                                  "--convert-to", "csv", "--outdir", folder.path(), path});
    return Milliseconds() - start;
}

}

/// How long the window is busy at a stretch while a workbook of 5,000 links is imported and filtered.
int main(int argc, char** argv)
{
    QApplication application(argc, argv);
    PrepareUi(application);
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.xlsx");
    WriteFilledInTemplate(path);

    Window window({.Size = {1060, 720}});
    window.SetContent(new UserShareUploadPanel(&window, Deployment::OfBuild(), {}));
    window.Show();
    UiTurns importing, filtering;
    std::vector<double> times;
    for (int run = 0; run < 20; run++) {
        Import(window, folder.filePath("missing.xlsx"), 0, importing);
        // The clock starts once the list is empty. The total includes the 1 ms that each turn
        // sleeps.
        const double start = Milliseconds();
        Import(window, path, 5'000, importing);
        times.push_back(Milliseconds() - start);
        auto* filter = Find<ComboBox>(window, ElementKind::ComboBox, "全部结果");
        // Ending on 0 gives every later round the same choice to start from.
        for (const int choice : {1, 2, 3, 0}) {
            filtering.Measure([=] { filter->Select(choice); });
            // An empty turn records what the choice left queued for the next pass.
            filtering.Measure([] {});
        }
    }
    importing.PrintAs("import");
    filtering.PrintAs("filter");
    Print("import_of_5000_rows", times);
    if (QStandardPaths::findExecutable("soffice").isEmpty())
        return 0;
    ConvertByLibreOffice(folder, path); // makes its profile
    std::printf("same_by_libreoffice %.0f ms\n", ConvertByLibreOffice(folder, path));
    return 0;
}
