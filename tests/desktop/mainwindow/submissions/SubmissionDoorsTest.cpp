/*
 * Follows a user from the upload button to a document of the library: they sign in with mail and
 * password, submit a chosen file, and are led to the document that is there already. The file has
 * the bytes of that document, which is why its upload is skipped.
 */
#include "base/ErrorSink.h"
#include "base/Files.h"
#include "tests/desktop/mainwindow/ProgramTest.h"
#include "ui/Prompts.h"

namespace Quillmere {
namespace {

using SubmissionDoorsTest = ProgramTest;

/// A file with the content of one of the library's documents.
void WriteDocument(const Sample::Catalogue& library, size_t document, const QString& path)
{
    const Sample::Content file = library.File(library.Documents()[document]);
    // Copy fills memory that exists already, so the buffer gets its full size first.
    QByteArray content(file.Size, 0);
    file.Copy(0, {content.data(), size_t(content.size())});
    ReplaceFile(path, content);
}

TEST_F(SubmissionDoorsTest, LeadFromAMissingDocumentToOneThatTheLibraryHas)
{
    const DocumentSummary known = Service->Catalogue().Documents()[2];
    WriteDocument(Service->Catalogue(), 2, Folder.filePath("a.pdf"));
    PresetAnswers answers;
    answers.Files = {{Folder.filePath("a.pdf")}};

    ClickOn("上传资料");
    Await("登录Tarvane");
    Type("a@b.cn");
    Press(Qt::Key_Tab);
    Type("secret123");
    Press(Qt::Key_Return);
    Await("已添加 1 个文件");
    EXPECT_TRUE(answers.Asked.join("").contains("上传资料 · ")) << qPrintable(answers.Asked.join(""));
    Await("补充资料 · ");
    ClickOn("提交 1 个文件");
    Await("已收录，已跳过上传");
    ClickOn("查看资料");
    Await("共 1 条资料");
    Await(known.Title);
}

}
}
