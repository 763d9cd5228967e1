/*
 * Runs SaveAs through the choices a user can make and compares the returned path and the whole
 * folder afterwards. The file dialog and the question about replacing are both answered by
 * PresetAnswers. The folder lives through all rows, so each round first puts the old contents
 * back.
 */
#include "desktop/shell/SaveAs.h"

#include "base/Files.h"
#include "tests/ui/Hands.h"
#include "ui/Prompts.h"

#include <QDir>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

TEST(SaveAs, ReplacesOnlyWhatTheUserAgreedTo)
{
    const QTemporaryDir folder;
    Window owner({.Size = {300, 200}});
    PresetAnswers answers;
    // The extension is added unless the name ends in it, in either case. "a.txt" thus becomes
    // "a.txt.xlsx", an existing file the dialog hasn't asked about, so a second question follows
    // and only answer 1 replaces it. "b.XLSX" is kept as chosen and needs no question, nor does
    // "c.xlsx", which doesn't exist yet.
    const struct
    {
        QString Chosen; // in the dialog, which asks about this very name
        int Answer;     // to the question about another
        QString Saved;
        QString Files; // that are there then, with their content
    } cases[] = {
        {"", -1, "", "a.txt.xlsx=old b.XLSX=old link.xlsx=old"},
        {"a.txt", -1, "", "a.txt.xlsx=old b.XLSX=old link.xlsx=old"},
        {"a.txt", 0, "", "a.txt.xlsx=old b.XLSX=old link.xlsx=old"},
        {"a.txt", 1, "a.txt.xlsx", "a.txt.xlsx=new b.XLSX=old link.xlsx=old"},
        {"b.XLSX", -1, "b.XLSX", "a.txt.xlsx=old b.XLSX=new link.xlsx=new"},
        {"link.xlsx", -1, "link.xlsx", "a.txt.xlsx=old b.XLSX=new link.xlsx=new"},
        {"c", -1, "c.xlsx", "a.txt.xlsx=old b.XLSX=old c.xlsx=new link.xlsx=old"},
    };
    // Saving to the link must write to the file behind it: both then read "new". In the last row
    // both read "old" again although only b.XLSX was restored, so the link has survived.
    QFile::link(folder.filePath("b.XLSX"), folder.filePath("link.xlsx"));
    for (const auto& one : cases) {
        // c.xlsx isn't removed here, so the row that creates it has to stay last.
        for (const char* name : {"a.txt.xlsx", "b.XLSX"})
            ReplaceFile(folder.filePath(name), "old");
        // An empty list stands for a dialog that was cancelled.
        answers.Files = {one.Chosen.isEmpty() ? QStringList() : QStringList(folder.filePath(one.Chosen))};
        answers.Messages = {one.Answer};
        // Tells a task that hasn't ended from one that ended with an empty path.
        std::optional<QString> saved;
        Spawn(&owner, [&]() -> Task<> {
            saved = co_await SaveAs(&owner, {"保存", "表.xlsx", "Excel 工作簿 (*.xlsx)"},
                                    [](const QString& path) { MakeFile(path, "new"); });
        });
        ASSERT_TRUE(WaitFor([&] { return saved.has_value(); }));
        EXPECT_EQ(*saved, one.Saved.isEmpty() ? "" : folder.filePath(one.Saved));
        QStringList files;
        for (const QString& name : QDir(folder.path()).entryList(QDir::Files | QDir::Hidden, QDir::Name))
            files += name + "=" + ReadFile(folder.filePath(name));
        EXPECT_EQ(files.join(' '), one.Files) << qPrintable(one.Chosen);
    }
}

}
