/*
 * Drives the main window through sample downloads and follows them in the "download" object of its
 * JSON file. One test fixes the keys of that object and their order, the other pauses a transfer,
 * resumes it and opens the result. Each step waits for the phase or count that the step before
 * must lead to, since the transfer goes on while the test runs.
 */
#include "base/Files.h"
#include "tests/desktop/review/ReviewDriver.h"

#include <QFileInfo>
#include <QJsonArray>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

// Gives an empty object while the file has no download, so the conditions built on it are merely
// unmet.
QJsonObject Download(const QJsonObject& state)
{
    return state["download"].toObject();
}

/// Holds when the download is in this phase.
auto Is(const char* phase)
{
    return [=](const QJsonObject& state) { return Download(state)["phase"] == phase; };
}

TEST(DownloadReview, TellsEveryKeyInItsOrder)
{
    ReviewDriver driver({"--ui-test", "--ui-test-download", "--ui-test-download-coupon-required"});
    driver.Press(Qt::Key_F7);
    driver.Await(Is("Downloading"));
    EXPECT_EQ(driver.Keys("/download").join(' '),
              "phase:text name:text statusVisible:boolean statusHeight:number summary:text footer:text amount:text "
              "speed:text detail:text bytes:number total:number percent:number updateBlocked:boolean "
              "retryRetained:boolean cloud:boolean active:boolean destination:text completedPath:null "
              "partialBytes:number panelX:number panelY:number panelWidth:number panelHeight:number panelRootX:number "
              "panelRootY:number ringX:number ringY:number ringWidth:number ringHeight:number footerEntryX:number "
              "footerEntryY:number nameX:number nameY:number buttons:array scenario:text tickets:number "
              "transfers:number range:number credentialViolations:number blocked:number "
              "reauthorizationPrompts:number openRequests:number couponRequiredTickets:number "
              "couponApprovedTickets:number couponBalanceRequests:number couponDialogHandle:number");
    EXPECT_EQ(driver.Keys("/download/buttons/0").join(' '),
              "name:text visible:boolean enabled:boolean x:number y:number left:number top:number right:number "
              "bottom:number");
}

TEST(DownloadReview, GoesOnWhereItWasPaused)
{
    ReviewDriver driver({"--ui-test", "--ui-test-download"});
    driver.Press(Qt::Key_F6);
    // Pausing makes sense only in the middle: some bytes must be there to resume from, and the
    // transfer must not be complete yet.
    driver.Await([](const QJsonObject& state) { return Download(state)["bytes"].toInt() > 20'000; });
    driver.Click(Download(driver.Read())["buttons"].toArray(), "tasks");
    // The state is read anew for each click, because the click before may have moved or revealed
    // buttons.
    driver.Click(Download(driver.Read())["buttons"].toArray(), "pause");
    driver.Await(Is("Paused"));
    const int partial = Download(driver.Read())["partialBytes"].toInt();
    EXPECT_GT(partial, 20'000);
    driver.Click(Download(driver.Read())["buttons"].toArray(), "retry");
    driver.Await(Is("Completed"));
    const QJsonObject end = Download(driver.Read());
    // The transfer has to resume at the very byte where it stopped: with 30'000 bytes kept, the
    // range starts at 30'000.
    EXPECT_EQ(end["range"].toInt(), partial);
    EXPECT_EQ(end["credentialViolations"].toInt(), 0);
    // The full size, 1024 × 1024 bytes, shows that the resumed part was joined to the kept one
    // with no gap or overlap in length.
    EXPECT_EQ(QFileInfo(end["completedPath"].toString()).size(), 1'048'576);
    driver.Click(end["buttons"].toArray(), "open");
    driver.Await([](const QJsonObject& state) { return Download(state)["openRequests"] == 1; });
}

}
}
