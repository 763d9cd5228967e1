/*
 * Checks the fixture that plays the cloud drives for the review runs, using a real client
 * connected to it and no window. The review tests rely on what is settled here: which session is
 * answered, when a Quark drive becomes bound, and how a late confirmation looks.
 */
#include "desktop/review/fixtures/CloudDrivesFixture.h"
#include "core/LibraryClient.h"
#include "core/quark/FileRecords.h"
#include "core/quark/QuarkAccountRecords.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

class CloudDrivesFixtureTest : public testing::Test
{
protected:
    // Client and Session are made from Drives, so this order of declaration has to stay.
    const std::shared_ptr<CloudDrivesFixture> Drives = std::make_shared<CloudDrivesFixture>();
    const std::shared_ptr<LibraryClient> Client = Drives->Connect();
    const QString Session = Drives->SignIn();
    const QTemporaryDir Folder;
};

TEST_F(CloudDrivesFixtureTest, AnswersNoSessionButTheLast)
{
    // A second sign-in ends the first session. The request with the old one throws and is counted
    // as blocked; the new one gets the list.
    const QString next = Drives->SignIn();
    EXPECT_THROW(Client->CloudFiles(Session, "root", "", 0, {}), LibraryException);
    EXPECT_EQ(Drives->Blocked, 1);
    const CloudPage page = Client->CloudFiles(next, "root", "", 0, {});
    EXPECT_EQ(page.Items.size(), 10);
    EXPECT_FALSE(page.HasMore || page.CanUpload);
    EXPECT_EQ(page.Location, "我的网盘");
}

TEST_F(CloudDrivesFixtureTest, BindsAQuarkDriveAtTheFourthQuestion)
{
    QStringList answers;
    Client->StartQuarkAuthorization(Session, {});
    // The first three polls say pending and the fourth says authorized. Only then is the account
    // read and expected to be bound.
    for (int i = 0; i < 4; i++)
        answers += Client->PollQuarkAuthorization(Session, "synthetic-flow", {}).Status;
    EXPECT_EQ(answers.join(' '), "pending pending pending authorized");
    EXPECT_EQ(Client->GetQuarkAccount(Session, {}).Status, "bound");

    const QString target = Folder.filePath("夸克测试目录");
    const QuarkPage top = Client->QuarkFiles(Session, {.Folder = "root", .Text = "目录"}, {});
    // Stops the test when the search finds nothing, since the first item is used below.
    ASSERT_EQ(top.Items.size(), 1);
    EXPECT_EQ(
        Client->QuarkDownloadDirectory(CurrentSession([this] { return Session; }), top.Items[0].Id, target, {}, {})
            .Bytes,
        4096);
    EXPECT_EQ(Drives->CredentialViolations, 0) << "the file server gets its cookie and nothing else";
}

TEST_F(CloudDrivesFixtureTest, ConfirmsTheFirstUploadLateWhereTheRunWantsIt)
{
    const auto upload = [this](CloudDrivesFixture& drives) {
        const QString session = drives.SignIn();
        const auto client = drives.Connect();
        const QString path = Folder.filePath("upload.txt");
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write("upload") == 6);
        // Closing writes the six bytes to disk before the client reads the file by its path.
        file.close();
        return client->QuarkUploadBatch(CurrentSession([=] { return session; }), {path}, "root", {}, {})[0].Status;
    };
    // The variable is set only while the second fixture is built. Drives was built before it and
    // confirms at once. The other leaves its first upload incomplete and completes the next,
    // although each upload signs in anew.
    qputenv("TARVANE_UI_LATE_CONFIRM", "1");
    const auto late = std::make_shared<CloudDrivesFixture>();
    qunsetenv("TARVANE_UI_LATE_CONFIRM");
    EXPECT_EQ(upload(*Drives), "completed");
    EXPECT_EQ(upload(*late), "incomplete");
    EXPECT_EQ(upload(*late), "completed");
}

}
}
