#include "base/Files.h"
#include "base/Zip.h"
#include "core/service/LibraryException.h"
#include "core/service/UserShareRecords.h"
#include "core/workbooks/WorkbookParts.h"
#include "desktop/mainwindow/usershares/UserShareUploadPanel.h"
#include "desktop/review/GuidFolder.h"
#include "desktop/review/ReviewFiles.h"
#include "desktop/review/ReviewKeys.h"
#include "desktop/review/UiReviewProbe.h"
#include "desktop/review/windows/StandaloneWindows.h"

#include <QCoreApplication>
#include <QDir>

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr qsizetype TooLarge = 10 * 1024 * 1024 + 1;

struct UploadState
{
    qint64 ProcessId = QCoreApplication::applicationPid();
    qint64 Handle = 0;
    bool Closed = false;
    int Rows = 0;
    bool CanSubmit = false;
    bool Busy = false;
    QString Message;
    QString Choice;
    int Submissions = 0;
    int Completed = 0;
    QString ValidFile;
    QString InvalidFile;
    QString TemplateFile;
    std::optional<UiReviewProbe> Ui;

    RECORD(UploadState, ProcessId, Handle, Closed, Rows, CanSubmit, Busy, Message, Choice, Submissions, Completed,
           ValidFile, InvalidFile, TemplateFile, Ui)
};

QByteArray Cell(const char* place, const QString& text)
{
    return QString(R"(<c r="%1" t="inlineStr"><is><t>%2</t></is></c>)").arg(place, text).toUtf8();
}

QByteArray MakeSheet(bool hasLinkColumn)
{
    const QString link = "https://" + Deployment::OfBuild().QuarkShareHost + "/s/OriginalReview123";
    return QByteArray("<worksheet xmlns=\"") + SheetNamespace + "\"><sheetData><row r=\"1\">" + Cell("A1", "名称") +
           Cell("B1", "编号") + (hasLinkColumn ? Cell("C1", "链接") : "") + "</row><row r=\"2\">" +
           Cell("A2", "原创上传回归资料") + Cell("B2", "QV-REVIEW-001") + Cell("C2", link) +
           "</row></sheetData></worksheet>";
}

/// Writes the template with this sheet in it.
void WriteWorkbook(const QString& path, const QByteArray& sheet)
{
    QFile::remove(path);
    UserShareWorkbook::Template(path);
    ZipReader blank(ReadFile(path), {.Files = 100, .Bytes = 1024 * 1024});
    std::vector<ZipFile> parts;
    for (const ZipReader::Entry& part : blank.Entries())
        parts.push_back({part.Name, part.Name == "xl/worksheets/sheet1.xml" ? sheet : *blank.Read(part.Name)});
    ReplaceFile(path, MakeZip(parts));
}

/// The folder that the arguments name, else one of the review's own.
QString ChooseFolder(const QStringList& arguments, std::optional<GuidFolder>& own)
{
    const qsizetype place = arguments.indexOf("--review-output") + 1;
    const bool isNamed = place > 0 && place < arguments.size();
    return isNamed ? QFileInfo(arguments[place]).absoluteFilePath() : own.emplace("tarvane-share-review").Path;
}

/// The real panel, for which function keys choose the files and the answers of the service.
class UserShareUploadReview : public Window
{
public:
    explicit UserShareUploadReview(const QStringList& arguments);

private:
    QString File(const char* name) const { return m_folder + "/original-" + name + ".xlsx"; }
    void WriteFiles() const;
    bool TakeKey(const KeyPress& key);
    Task<UserShareImportResult> Submit(UserShareImport import);
    Task<QString> PickWorkbook();
    Task<QString> PickNewWorkbook();
    UploadState State() const;

    std::optional<GuidFolder> m_ownFolder;
    const QString m_folder;
    QString m_choice = "valid";
    bool m_failsToSubmit = false;
    bool m_failsToSave = false;
    int m_submissions = 0;
    int m_completed = 0;
    UserShareUploadPanel* const m_panel;
};

UserShareUploadReview::UserShareUploadReview(const QStringList& arguments)
    : Window({.Title = "用户分享上传 · 离线回归", .Size = {1060, 720}, .MinSize = {760, 560}}),
      m_folder(ChooseFolder(arguments, m_ownFolder)),
      m_panel(new UserShareUploadPanel(
          this, Deployment::OfBuild(),
          {.Send = [this](const UserShareImport& import) { return Submit(import); },
           .Sent = [this] { m_completed++; },
           .Cancel = [this] { Close(); },
           .PickWorkbook = [this](Window*, const QString&, const QString&) { return PickWorkbook(); },
           .PickNewWorkbook = [this](Window*, const QString&, const QString&,
                                     const QString&) { return PickNewWorkbook(); }}))
{
    WriteFiles();
    SetContent(m_panel);
    OfferKeys(*this, [this](const KeyPress& key) { return TakeKey(key); });
    ReviewFiles::Follow(*this, m_folder + "/state.json", 100ms, [this] { return ReviewFiles::ToJson(State()); });
}

void UserShareUploadReview::WriteFiles() const
{
    MakeFolder(m_folder);
    WriteWorkbook(File("valid"), MakeSheet(true));
    WriteWorkbook(File("missing-header"), MakeSheet(false));
    ReplaceFile(File("corrupt"), "Original invalid ZIP fixture, not a user document.");
    ReplaceFile(File("oversized"), QByteArray(TooLarge, '\0'));
}

bool UserShareUploadReview::TakeKey(const KeyPress& key)
{
    switch (key.Key) {
    case Qt::Key_F1: m_choice = "valid"; break;
    case Qt::Key_F2: m_choice = "header"; break;
    case Qt::Key_F3: m_choice = "corrupt"; break;
    case Qt::Key_F4: m_choice = "cancel"; break;
    case Qt::Key_F5: m_choice = "error"; break;
    case Qt::Key_F6: m_failsToSave = true; break;
    case Qt::Key_F7:
        m_failsToSave = false;
        m_choice = "valid";
        break;
    case Qt::Key_F8: m_failsToSubmit = true; break;
    case Qt::Key_F9: m_failsToSubmit = false; break;
    case Qt::Key_F10: m_choice = "native"; break;
    case Qt::Key_F11: m_choice = "oversized"; break;
    default: return false;
    }
    return true;
}

Task<UserShareImportResult> UserShareUploadReview::Submit(UserShareImport import)
{
    m_submissions++;
    co_await Delay(this, 150ms);
    if (m_failsToSubmit)
        throw LibraryException("HTTP_503", "原创离线夹具：服务暂时不可用，可重试。");
    const int count = int(import.Rows.size());
    co_return {.BatchId = "original-review-batch", .Inserted = count, .Total = count};
}

Task<QString> UserShareUploadReview::PickWorkbook()
{
    if (m_choice == "error")
        throw std::runtime_error("Original picker failure fixture.");
    if (m_choice == "native") {
        QDir::setCurrent(m_folder); // where the dialog begins
        co_return co_await PickFile(this, "导入用户分享 Excel", "Excel 工作簿 (*.xlsx)");
    }
    const bool isMissingHeader = m_choice == "header";
    co_return m_choice == "cancel" ? QString() : File(isMissingHeader ? "missing-header" : m_choice.toLatin1());
}

Task<QString> UserShareUploadReview::PickNewWorkbook()
{
    if (m_failsToSave)
        throw std::runtime_error("Original save picker failure fixture.");
    if (m_choice == "native") {
        QDir::setCurrent(m_folder);
        co_return co_await PickNewFile(this, "保存用户分享模板（回归）", "original-native-template.xlsx",
                                       "Excel 工作簿 (*.xlsx)");
    }
    co_return m_choice == "cancel" ? QString() : File("saved-template");
}

UploadState UserShareUploadReview::State() const
{
    return {.Handle = HandleOf(this),
            .Closed = IsClosed(),
            .Rows = int(m_panel->RowCount()),
            .CanSubmit = FindElement(*m_panel, "submit")->isEnabled(),
            .Busy = m_panel->IsBusy(),
            .Message = FindElement(*m_panel, "status")->ShownText(),
            .Choice = m_choice,
            .Submissions = m_submissions,
            .Completed = m_completed,
            .ValidFile = File("valid"),
            .InvalidFile = File("missing-header"),
            .TemplateFile = File("saved-template"),
            .Ui = UiReviewProbe::Of(m_panel)};
}

}

std::unique_ptr<Window> MakeUserShareUploadReview(const QStringList& arguments, const Clock&)
{
    return std::make_unique<UserShareUploadReview>(arguments);
}

}
