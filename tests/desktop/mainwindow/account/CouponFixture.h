#pragma once

#include "desktop/mainwindow/MainWindowState.h"
#include "desktop/mainwindow/account/CouponController.h"
#include "sampleservice/SampleService.h"
#include "tests/desktop/ForwardClock.h"
#include "tests/ui/Hands.h"

#include <QApplication>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace Quillmere {

/// One run of the program: a window with nothing but the coupon center. Its user has signed in.
struct CouponProgram
{
    CouponProgram(const std::shared_ptr<SampleService>& service, const QString& folder, const Clock& clock)
        : Client(std::make_shared<LibraryClient>(service->ConnectAll(), Deployment::OfBuild())),
          State{.Frame = Frame, .DataFolder = folder, .AccountClient = Client},
          Coupons(State, {clock, std::chrono::milliseconds(4)})
    {
        SignIn();
        Frame.SetContent(Coupons.Entry());
        Frame.Show();
        Settle();
    }
    /// Requests under way are cut off, as at the program's end.
    ~CouponProgram()
    {
        Client->Dispose();
        Frame.Close();
        EndTasks(&Coupons);
    }

    void SignIn() { State.User.SignIn("s", {.Id = "a"}); }

    /// The window of the program that is in front.
    QWidget* Front() const
    {
        QWidget* const modal = QApplication::activeModalWidget();
        return modal ? modal : Center();
    }
    /// Null when it isn't open.
    CouponCenterWindow* Center() const
    {
        CouponCenterWindow* center = nullptr;
        for (QObject* child : Frame.children()) {
            auto* window = dynamic_cast<CouponCenterWindow*>(child);
            if (!window || window->IsClosed())
                continue;
            EXPECT_FALSE(center) << "one is enough";
            center = window;
        }
        return center;
    }
    QString Shown() const { return Front() ? Describe(ListShown(Front())) : "nothing"; }
    bool Shows(const QString& text) const { return Shown().contains("\"" + text); }

    /// Waits until the window in front shows a text that begins so.
    void Await(const QString& text) const
    {
        ASSERT_TRUE(WaitFor([&] { return Shows(text); })) << qPrintable(text + " in\n" + Shown());
        Settle();
    }
    /// Waits until the coupon center has time for the user.
    void AwaitIdle() const
    {
        EXPECT_TRUE(WaitFor([&] { return !Center() || Find(*Center(), "刷新账户")->isEnabled(); }));
    }
    void ClickOn(const QString& text) const
    {
        Await(text);
        if (testing::Test::HasFatalFailure())
            return;
        if (Front() == Center())
            AwaitIdle();
        Click(*Front(), text);
    }
    void Refresh() const
    {
        AwaitIdle();
        Click(*Center(), "刷新账户");
        Await("已刷新。");
    }
    /// Opens the page in a coupon center of its own.
    void OpenPage(CouponTab tab, const QString& text)
    {
        if (Center())
            Center()->Close();
        Settle();
        Coupons.Open(tab);
        Await(text);
    }

    Window Frame{{.Size = {900, 600}}};
    const std::shared_ptr<LibraryClient> Client;
    MainWindowState State;
    CouponController Coupons;
};

}
