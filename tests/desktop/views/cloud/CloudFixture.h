/*
 * Sets up the cloud drives' view in a window of its own, over a sample service that runs within
 * the test. The constructor binds a drive, signs the user in, shows the view and waits for its
 * first list, so a test begins with a loaded view. Tests then act through Open, Search and Choose,
 * and look at Shown or at Writes, the number of changes sent. The members build on one another, so
 * their order of declaration matters.
 */
#pragma once

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/views/cloud/CloudLibraryView.h"
#include "sampleservice/SampleService.h"
#include "tests/core/QuarkBinding.h"
#include "tests/ui/Hands.h"
#include "ui/Prompts.h"
#include "ui/Window.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <atomic>

namespace Quillmere {

/// A user before their cloud drives, without the rest of the main window. The Quark drive is bound.
class CloudFixture : public testing::Test
{
protected:
    explicit CloudFixture(const Sample::DriveOptions& files = {})
        : Service(
              std::make_shared<SampleService>(Deployment::OfBuild(), SampleOptions{.Drives = files, .Session = Token}))
    {
        // The drive is bound before the view is activated, so the first list already includes it.
        BindQuark(Client->Requests(), Token);
        User.SignIn(Token, Client->Me(Token, {}));
        Frame.SetContent(Drives.Root());
        Frame.Show();
        // There is no main window to pass the keys on, so the frame does it.
        Frame.PreviewKeyDown += [this](KeyPress& key) { Drives.HandleKey(key); };
        Drives.Activate();
        Await("标准汇编");
    }
    // Runs before the members are destroyed, so the elements go while the view, the account and
    // the client still exist.
    ~CloudFixture() override { delete Frame.Content(); }

    /// Counts what is sent to the service to change something.
    class CountingClient : public HttpClient
    {
    public:
        CountingClient(std::shared_ptr<HttpClient> service, std::atomic<int>& writes)
            : m_service(std::move(service)), m_writes(writes)
        {
        }

        std::unique_ptr<HttpReply> Send(const HttpRequest& request, std::stop_token stop) override
        {
            // Only POST requests count as changes. The others pass through uncounted.
            if (request.Method == "POST")
                m_writes++;
            return m_service->Send(request, stop);
        }
        void Dispose() override { m_service->Dispose(); }

    private:
        const std::shared_ptr<HttpClient> m_service;
        std::atomic<int>& m_writes;
    };

    // Only the client for the service itself is wrapped; the remaining clients are used as they
    // come, so what they send isn't counted.
    HttpClients Connect()
    {
        HttpClients clients = Service->ConnectAll();
        clients.Service = std::make_shared<CountingClient>(clients.Service, Writes);
        return clients;
    }

    QString Shown() const { return Describe(ListShown(&Frame)); }
    void Await(const QString& text)
    {
        // On failure the message holds what was on screen instead.
        EXPECT_TRUE(WaitFor([&] { return Shown().contains(text); })) << qPrintable(text + "\n" + Shown());
        Settle();
    }
    void Open(const QString& folder)
    {
        // The folder may still be loading, and a double click needs it in the list.
        Await(folder);
        DoubleClick(Frame, folder);
    }
    void Search(const QString& text)
    {
        // The view takes its search text from the shared state, so that has to be set first.
        State.SearchText = text;
        Drives.Search();
    }

    /// Chooses a command from the file's menu.
    void Choose(const QString& file, CloudCommand command)
    {
        Await(file);
        Click(Frame, file);
        // Shift+F10 opens the menu, which takes its answer from here, so the answer must be ready
        // before the key is pressed. The number is that of the command.
        PresetAnswers answers;
        answers.Menus = {int(command)};
        Press(Qt::Key_F10, Qt::ShiftModifier);
    }

    // The sample service, the binding and the sign-in all have to use the same token.
    inline static const QString Token = "token";

    const std::shared_ptr<SampleService> Service;
    std::atomic<int> Writes = 0;
    // Connect uses Service and Writes, so both must be declared before this.
    const std::shared_ptr<LibraryClient> Client = std::make_shared<LibraryClient>(Connect(), Deployment::OfBuild());

    const QTemporaryDir Folder;
    Window Frame{{.Size = {1100, 700}}};
    MainWindowState State{.Frame = Frame, .DataFolder = Folder.path(), .AccountClient = Client};
    // Refers to the account within State, so a sign-in through it holds for everything that uses
    // State.
    Account& User = State.User;
    CloudLibraryView Drives{{.View = State.ForViews(),
                             .Client = Client,
                             .User = User,
                             .Writes = State.Writes,
                             .AsTiles = State.Preferences.CloudTiles}};
};

}
