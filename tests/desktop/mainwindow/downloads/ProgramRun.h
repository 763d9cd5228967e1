/*
 * Builds a signed-in program in a window around the download controller, for tests that act
 * through what the window shows. Clients connect to a service that the caller owns, so several
 * runs can follow each other on the same service and data folder. Making a run shows the window;
 * destroying it closes it.
 */
#pragma once

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/downloads/DownloadController.h"
#include "desktop/panels/NavigationPane.h"
#include "desktop/shell/NotificationBar.h"
#include "sampleservice/SampleService.h"
#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <gtest/gtest.h>

namespace Quillmere {

/// One run of the program: a window with nothing but its download.
struct ProgramRun
{
    // The controller is a member and so exists before this body runs; it is there when the user
    // signs in, and the download folder is set by then.
    ProgramRun(const std::shared_ptr<SampleService>& service, const QString& folder,
               const AccountUser& user = {.Id = "a"})
        : State{.Frame = Frame, .DataFolder = folder, .AccountClient = Connect(service)}
    {
        State.Client = Connect(service);
        State.DownloadEnabled = true;
        State.Settings.DownloadDirectory = folder + "/下载";
        State.User.SignIn("s", user);
        Downloads.Saved += [this](const DownloadRecord& file) { Saved = file; };
        DownloadEntries& entries = Downloads.Entries();
        Frame.SetContent(new VStack(8, {entries.Navigation(), entries.Status(), new NotificationBar(State.Notices)}));
        Frame.Show();
        Settle();
    }
    ~ProgramRun()
    {
        Frame.Close();
        // The content shows parts of Downloads and State, which are destroyed before Frame, so it
        // is taken out while they still exist.
        Frame.SetContent(nullptr);
        Settle();
    }

    static std::shared_ptr<LibraryClient> Connect(const std::shared_ptr<SampleService>& service)
    {
        return std::make_shared<LibraryClient>(service->ConnectAll(), Deployment::OfBuild());
    }

    QString Shown() const { return Describe(ListShown(&Frame)); }
    /// Waits until the window shows the text.
    void Await(const QString& text)
    {
        EXPECT_TRUE(WaitFor([&] { return Shown().contains(text); })) << qPrintable(text + "\n" + Shown());
        Settle();
    }
    void ClickInPanel(const QString& text)
    {
        if (!Downloads.Entries().IsPanelOpen())
            Click(Frame, "下载任务");
        Click(Frame, text);
    }

    // The order matters: State refers to Frame, and Downloads to State.
    Window Frame{{.Size = {900, 600}}};
    MainWindowState State;
    DownloadController Downloads{State};
    DownloadRecord Saved; // the last one
};

}
