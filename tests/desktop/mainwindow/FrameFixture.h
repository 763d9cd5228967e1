/*
 * Gives tests of single areas a shown window with its MainWindowState, already connected to the
 * sample service. The members build on one another in the order of their declaration: State takes
 * the window, the folder and a client from Service.
 */
#pragma once

#include "desktop/mainwindow/MainWindowState.h"
#include "sampleservice/SampleService.h"
#include "tests/ui/Hands.h"
#include "ui/Window.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

/// A main window without areas, on the sample service.
class FrameFixture : public testing::Test
{
protected:
    explicit FrameFixture(const SampleOptions& options = {})
        : Service(std::make_shared<SampleService>(Deployment::OfBuild(), options))
    {
        State.Client = State.AccountClient;
        Frame.Show();
        Settle();
    }
    // Runs before the members go, so whatever a test put into the window is deleted while State
    // still exists.
    ~FrameFixture() override { delete Frame.Content(); }

    void Await(const std::function<bool()>& condition)
    {
        ASSERT_TRUE(WaitFor(condition)) << qPrintable(Describe(ListShown(&Frame)));
        Settle();
    }

    const QTemporaryDir Folder;
    const std::shared_ptr<SampleService> Service;
    Window Frame{{.Size = {700, 300}}};
    MainWindowState State{.Frame = Frame,
                          .DataFolder = Folder.path(),
                          .AccountClient =
                              std::make_shared<LibraryClient>(Service->ConnectAll(), Deployment::OfBuild())};
};

}
