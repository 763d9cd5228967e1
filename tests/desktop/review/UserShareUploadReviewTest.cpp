/*
 * Drives the review of the upload of user shares through keys and buttons, and checks the state
 * file that it keeps. A key first sets how the next file choice, submission or save turns out,
 * then a click on the button sets it off, and the test waits for the message or the rows that
 * follow. The last test looks at the folder that the program makes when the switches name none.
 */
#include "base/Files.h"
#include "tests/desktop/review/ReviewDriver.h"
#include "tests/ui/Hands.h"

#include <QDir>
#include <QFileInfo>
#include <QJsonArray>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

class UserShareUploadReview : public testing::Test
{
protected:
    QJsonObject Read() const { return m_driver.Read(m_file); }
    void Await(const std::function<bool(const QJsonObject&)>& condition) { m_driver.Await(condition, m_file); }
    void AwaitMessage(const QString& beginning)
    {
        Await([=](const QJsonObject& state) { return state["message"].toString().startsWith(beginning); });
    }
    /// Chooses a file, or how the choice fails.
    void Import(Qt::Key choice)
    {
        // The key has to come before the click, which uses the outcome chosen by it.
        m_driver.Press(choice);
        ClickShown("导入 Excel");
    }

    const QTemporaryDir m_folder;
    const QString m_file = m_folder.filePath("new/state.json");
    // Declared last because it needs the folder's path, and so it is also destroyed first, while
    // the folder still exists. QTemporaryDir does not make the "new" folder inside.
    ReviewDriver m_driver{{"--ui-user-share-upload-review", "--review-output", m_folder.filePath("new")}};
};

TEST_F(UserShareUploadReview, TellsEveryKeyInItsOrder)
{
    EXPECT_EQ(m_driver.Keys("", m_file).join(' '),
              "processId:number handle:number closed:boolean rows:number canSubmit:boolean busy:boolean message:text "
              "choice:text submissions:number completed:number validFile:text invalidFile:text templateFile:text "
              "ui:object");
    m_driver.Shown().Close();
    // Read without waiting: the closed state must be in the file when Close returns.
    EXPECT_EQ(Read()["closed"], true);
}

TEST_F(UserShareUploadReview, ImportsEachWorkbook)
{
    struct Case
    {
        Qt::Key Key;
        const char* Choice;
        const char* Message;
    };
    const Case cases[] = {{Qt::Key_F2, "header", "首行需要包含"},
                          {Qt::Key_F5, "error", "导入失败"},
                          {Qt::Key_F3, "corrupt", "无法读取"},
                          {Qt::Key_F11, "oversized", "请选择不超过 10 MB"}};
    for (const Case& expected : cases) {
        // A good workbook comes first each time, so that the fall from 1 row to 0 shows that the
        // failed import cleared the list.
        Import(Qt::Key_F1);
        Await([](const QJsonObject& state) { return state["rows"] == 1 && state["canSubmit"].toBool(); });
        Import(expected.Key);
        AwaitMessage(expected.Message);
        EXPECT_EQ(Read()["choice"], expected.Choice);
        EXPECT_EQ(Read()["rows"], 0);
    }
    Import(Qt::Key_F1);
    Await([](const QJsonObject& state) { return state["rows"] == 1; });
    Import(Qt::Key_F4);
    Await([](const QJsonObject& state) { return state["choice"] == "cancel" && !state["busy"].toBool(); });
    // A cancelled choice, unlike a failed one, keeps the row that was there.
    EXPECT_EQ(Read()["rows"], 1);
}

TEST_F(UserShareUploadReview, SubmitsAgainAfterAFailure)
{
    Import(Qt::Key_F1);
    AwaitEnabled("提交分享");
    m_driver.Press(Qt::Key_F8);
    ClickShown("提交分享");
    AwaitMessage("原创离线夹具：服务暂时不可用，可重试。");
    m_driver.Press(Qt::Key_F9);
    ClickShown("提交分享");
    AwaitMessage("提交完成：新增 1 条");
    // Both attempts count as submissions, but only the second one as completed.
    EXPECT_EQ(Read()["submissions"], 2);
    EXPECT_EQ(Read()["completed"], 1);
}

TEST_F(UserShareUploadReview, SavesTheTemplate)
{
    m_driver.Press(Qt::Key_F6);
    ClickShown("下载模板");
    AwaitMessage("模板保存失败");
    m_driver.Press(Qt::Key_F7);
    ClickShown("下载模板");
    AwaitMessage("模板已保存");
    EXPECT_TRUE(QFileInfo::exists(Read()["templateFile"].toString()));
}

TEST(UserShareUploadReviewFolder, GoesWithTheReviewWhenNobodyNamedIt)
{
    // Counted rather than named, since the shared temporary folder may hold others from before.
    const auto folders = [] { return QDir::temp().entryList({"tarvane-share-review-*"}).size(); };
    const auto before = folders();
    {
        const ReviewDriver driver({"--ui-user-share-upload-review", "--review-output"});
        EXPECT_EQ(folders(), before + 1);
    }
    EXPECT_EQ(folders(), before);
}

}
}
