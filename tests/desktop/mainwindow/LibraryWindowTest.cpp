#include "desktop/mainwindow/LibraryWindow.h"
#include "platform/desktop/SessionEnd.h"
#include "sampleservice/SampleService.h"
#include "tests/ui/Hands.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {
namespace {

TEST(LibraryWindow, Opens)
{
    const QTemporaryDir folder;
    const Deployment deployment = Deployment::OfBuild();
    const auto service = std::make_shared<SampleService>(deployment);
    const SessionEnd session;
    LibraryWindow window(
        {.CreateClient =
             [&] { return std::make_shared<LibraryClient>(service->Connect(), service->Connect(), deployment); },
         .DataFolder = folder.path(),
         .Session = session});
    window.Show();
    Settle();
    EXPECT_TRUE(Find(window, "导航"));
}

}
}
