#pragma once

#include "desktop/mainwindow/LibraryWindow.h"
#include "platform/desktop/SessionEnd.h"
#include "sampleservice/SampleService.h"
#include "tests/ui/Hands.h"

#include <QApplication>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

/// A user before the program, which can be started again and again.
class ProgramTest : public testing::Test
{
protected:
    explicit ProgramTest(const SampleOptions& options = {})
        : Service(std::make_shared<SampleService>(Deployment::OfBuild(), options))
    {
        AppSettings settings;
        settings.DownloadDirectory = Folder.filePath("下载");
        settings.Save(AppSettings::Filename(Folder.path()));
        Start();
    }

    void Start()
    {
        Open();
        Await("共 "); // so many documents
    }
    void Open()
    {
        Program.reset();
        Program = std::make_unique<LibraryWindow>(Options);
        KeyPress early{Qt::Key_F5, {}};
        Program->Loaded += [&] { Program->PreviewKeyDown(early); };
        Program->Show();
        Program->resize(1320, 800); // the screen of the tests is smaller
    }

    /// Waits until the text stands in the window that the user has before them.
    void Await(const QString& text)
    {
        const auto shown = [] {
            const QWidget* window = QApplication::activeWindow();
            return window ? Describe(ListShown(window)) : QString();
        };
        ASSERT_TRUE(WaitFor([&] { return shown().contains(text); })) << qPrintable(text + "\n" + shown());
        Settle();
    }
    void ClickOn(const QString& text) { Click(*QApplication::activeWindow(), text); }

    const QTemporaryDir Folder;
    const SessionEnd Session;
    const std::shared_ptr<SampleService> Service;
    LibraryWindow::Setup Options{
        .CreateClient =
            [this] { return std::make_shared<LibraryClient>(Service->ConnectAll(), Deployment::OfBuild()); },
        .DataFolder = Folder.path(),
        .Session = Session};
    std::unique_ptr<LibraryWindow> Program;
};

}
