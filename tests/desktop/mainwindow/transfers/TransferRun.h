#pragma once

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/transfers/TransferController.h"
#include "tests/core/pipelines/TransferSample.h"
#include "tests/ui/Hands.h"
#include "ui/Button.h"

namespace Quillmere {

/// One run of the program: a window with nothing but uploads and transfers of the sample's user. They end at the first
/// failure, unless the run is patient.
struct TransferRun
{
    explicit TransferRun(const TransferSample& sample, const Clock& clock = SystemClock,
                         const Patience& patience = Patience(SystemClock, {}))
        : State{.Frame = Frame,
                .DataFolder = sample.Disk.path(),
                .AccountClient =
                    std::make_shared<LibraryClient>(sample.Service->ConnectAll(), Deployment::OfBuild(), clock),
                .Patience = patience}
    {
        State.Settings.DownloadDirectory = sample.Disk.filePath("下载");
        State.User.SignIn("s", State.AccountClient->Me("s", {}));
        Frame.Show();
        Settle();
    }
    ~TransferRun()
    {
        Frame.Close();
        Settle();
    }

    Window Frame{{.Size = {1100, 700}}, new Button("主窗口")};
    MainWindowState State;
    TransferController Transfers{State};
};

}
