/*
 * Sets up a whole window over a sample service so that tests can import share links as a user
 * would. The constructor fills the shared State, puts settings, account entry and notices into the
 * frame, shows it and only then starts the imports. The destructor cuts off the client, waits for
 * the background tasks and then takes the controls apart, while the controllers still exist. Two
 * free functions beside it build share links and put text on the clipboard.
 */
#pragma once

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/Sidebar.h"
#include "desktop/mainwindow/Workspaces.h"
#include "desktop/mainwindow/account/AccountController.h"
#include "desktop/mainwindow/account/AccountEntry.h"
#include "desktop/mainwindow/imports/ImportController.h"
#include "desktop/mainwindow/settings/SettingsPage.h"
#include "desktop/shell/NotificationBar.h"
#include "sampleservice/SampleService.h"
#include "tests/base/QuickClock.h"
#include "tests/ui/Hands.h"
#include "ui/Kit.h"

#include <QApplication>
#include <QClipboard>

#include <gtest/gtest.h>

namespace Quillmere {

/// One run of the program: a window with the settings, the account and the imports of share links.
struct ImportProgram
{
    ImportProgram(const std::shared_ptr<SampleService>& service, const QString& folder)
        : State{.Frame = Frame,
                .DataFolder = folder,
                .AccountClient = std::make_shared<LibraryClient>(service->ConnectAll(), Deployment::OfBuild()),
                .Patience = Patience(Time),
                .Settings = AppSettings::Load(AppSettings::Filename(folder)).Settings}
    {
        State.SettingsWanted += [this](SettingsTab tab) { Settings.Open(tab); };
        Frame.SetContent(
            new Rows("*,auto,auto", {Settings.Place(), Account.Entry(), new NotificationBar(State.Notices)}));
        Frame.Show();
        Settle();
        Imports.Start();
    }
    /// Requests under way are cut off and the workers end, as at the program's end.
    ~ImportProgram()
    {
        State.AccountClient->Dispose();
        EXPECT_TRUE(FinishTasks(std::chrono::minutes(1)));
        Frame.Close();
        Frame.SetContent(nullptr);
        delete Places.Places();
        Settle();
    }

    /// Waits until the main window shows the text, also behind others.
    void Await(const QString& text) const
    {
        const auto shown = [this] { return Describe(ListShown(&Frame)); };
        EXPECT_TRUE(WaitFor([&] { return shown().contains(text); })) << qPrintable(text + "\n" + shown());
        Settle();
    }
    /// What the settings offer for one of the drives.
    Element* FindFor(const ImportDrive& drive, const QString& text) const
    {
        // The search starts at the drive's heading, so an equal text that belongs to a drive
        // listed earlier is passed over. Without that heading the range is empty, the expectation
        // fails and the result is null.
        const std::vector<ShownElement> shown = ListShown(&Frame);
        const auto section = std::ranges::find(shown, drive.Name + QString("网盘"), &ShownElement::Text);
        const auto found =
            std::find_if(section, shown.end(), [&](const auto& element) { return element.Text == text; });
        EXPECT_NE(found, shown.end()) << qPrintable(text);
        return found == shown.end() ? nullptr : found->Source;
    }

    // The order of these members matters: State is built from Frame and Time, and the controllers
    // below from State, so each comes after what it uses and is destroyed before it.
    Window Frame{{.Size = {1100, 900}}};
    QuickClock Time;
    MainWindowState State;
    Sidebar Navigation{{}};
    Workspaces Places{State, Navigation};
    AccountController Account{State};
    SettingsPage Settings{State, Places};
    ImportController Imports{State, {.Time = &Time}};
};

inline void Copy(const QString& text)
{
    QGuiApplication::clipboard()->setText(text);
}

inline QString LinkTo(const ImportDrive& drive, const QString& share)
{
    // The drive is recognised by its address, so pass the ImportDrive object itself and no copy.
    // The share "abc" gives /s/1abc for Baidu and /s/abc otherwise.
    const Deployment hosts = Deployment::OfBuild();
    return &drive == &ImportDrive::Baidu ? "https://" + hosts.BaiduShareHost + "/s/1" + share
                                         : "https://" + hosts.QuarkShareHost + "/s/" + share;
}

}
