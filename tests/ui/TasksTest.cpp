/*
 * Tests coroutines that are spawned for an owner object and wait for workers, delays, signals or
 * layout. A worker's result comes back through the event loop of the thread that runs the test, so
 * the tests have to handle events, mostly through Until, before they can see it. The fixture holds
 * the owner, which a test may destroy while its tasks still wait, and gathers what reaches the
 * error sink. Much of what is checked is how tasks end: with their owner, by a stop token, by a
 * time limit or with the program. Workers that hang on purpose have to be released before a test
 * ends.
 */
#include "ui/Tasks.h"

#include "base/ErrorSink.h"
#include "base/Errors.h"
#include "base/RequestGate.h"
#include "tests/base/ThreadShortage.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QEvent>
#include <QThread>
#include <QTimer>

#include <latch>
#include <thread>

using namespace Quillmere;
using namespace std::chrono_literals;

namespace {

// Reports are expected to carry this class's name as their module, so renaming it breaks the
// tests. It has no Q_OBJECT, so its meta-object would only say "QObject".
class SearchController : public QObject
{};

class TasksTest : public testing::Test
{
protected:
    TasksTest()
    {
        // The sink is global and holds on to this fixture, so the destructor has to replace it.
        SetErrorSink([this](std::exception_ptr, const char* module, bool isUnhandled) {
            Reports.push_back(module + std::string(isUnhandled ? "" : " handled"));
        });
    }
    ~TasksTest() override
    {
        // Tasks are finished while the sink and Reports are still there, as they may report errors
        // on their way out. A worker that a test has left hanging makes this fail after a minute.
        EXPECT_TRUE(FinishTasks(1min));
        SetErrorSink([](std::exception_ptr, const char*, bool) {});
    }

    // Handles events until the condition holds or ten seconds are over, and returns the
    // condition's last value. processEvents returns as soon as nothing is pending, so this polls
    // rather than sleeps.
    static bool Until(const std::function<bool()>& condition)
    {
        const QDeadlineTimer deadline(10s);
        while (!condition() && !deadline.hasExpired())
            QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
        return condition();
    }
    static void HandleEvents()
    {
        // Several rounds, because handling one event may post the next. Tests use this before they
        // claim that something has not happened.
        for (int i = 0; i < 5; ++i)
            QCoreApplication::processEvents();
    }

    /// Says when its frame unwinds.
    struct Local
    {
        bool& IsUnwound;
        ~Local() { IsUnwound = true; }
    };

    std::vector<std::string> Reports;
    // A pointer, so that a test can end the owner in the midst of a task or put a new one in its
    // place.
    std::unique_ptr<QObject> Owner = std::make_unique<SearchController>();
};

// Stands for a worker that heeds its stop token: it blocks its thread until the stop and then
// returns 1.
int WaitForStop(std::stop_token stop)
{
    while (!stop.stop_requested())
        std::this_thread::sleep_for(1ms);
    return 1;
}

void Fail(ErrorKind kind)
{
    throw Exception(kind, "failed");
}

}

TEST_F(TasksTest, GivesUpACallThatHangs)
{
    // Shared and captured by value, because the hanging worker still uses it when the task that
    // called it has long gone on.
    const auto answer = std::make_shared<std::latch>(1);
    std::optional<int> late, inTime;
    Spawn(Owner.get(), [&]() -> Task<> {
        // A value to be overwritten: the nullopt expected at the end can then only come from the
        // time limit.
        late = 7;
        late = co_await UntilStop(Owner.get(), StopAfter(Owner.get(), 20ms), OnWorker(Owner.get(), [=] {
                                      answer->wait();
                                      return 1;
                                  }));
        inTime = co_await UntilStop(Owner.get(), StopAfter(Owner.get(), 1min), OnWorker(Owner.get(), [] { return 2; }));
    });
    EXPECT_TRUE(Until([&] { return inTime == 2; }));
    EXPECT_EQ(late, std::nullopt);
    // Lets the worker end; otherwise the fixture's destructor would wait for it in vain.
    answer->count_down();
}

TEST_F(TasksTest, LeavesBehindWhatHangsAfterItsStop)
{
    const auto answer = std::make_shared<std::latch>(1);
    std::stop_source stop;
    std::vector<ErrorKind> ends;
    // A named lambda, as the coroutines it starts reach their captures through it and it has to
    // outlive them. The work is taken by value and so lives in the coroutine's own frame.
    const auto run = [&](std::function<void()> work) -> Task<> {
        try {
            co_await WithGrace(Owner.get(), stop.get_token(), 50ms, OnWorker(Owner.get(), work));
            ends.push_back({});
        } catch (const Exception& error) {
            ends.push_back(error.Kind());
        }
    };
    Spawn(Owner.get(), run([answer] { answer->wait(); }));
    // The copy shares its state with the original, so the stop requested below reaches this
    // worker, too.
    Spawn(Owner.get(), run([stop] {
              WaitForStop(stop.get_token());
              Fail(ErrorKind::Network);
          }));
    // The grace time of 50 ms must not begin before the stop, so neither call may have ended yet.
    HandleEvents();
    EXPECT_TRUE(ends.empty());
    stop.request_stop();
    EXPECT_TRUE(Until([&] { return ends.size() == 2; }));
    // The second call fails within its grace time and keeps its own error. The first ignores the
    // stop and is given up as cancelled once the time is over, which is why it comes last.
    EXPECT_EQ(ends, std::vector({ErrorKind::Network, ErrorKind::Cancelled})) << "what ends in time tells how";
    answer->count_down();
}

TEST_F(TasksTest, WorkerBringsResultOrExceptionBack)
{
    bool isDone = false;
    Spawn(Owner.get(), [&]() -> Task<> {
        QThread* const ui = QThread::currentThread();
        // A unique_ptr can't be copied, so this also shows that arguments and results are moved
        // all the way to the worker and back.
        const auto text = co_await OnWorker(
            Owner.get(),
            [](std::unique_ptr<QString> given, QThread* caller) {
                EXPECT_NE(QThread::currentThread(), caller);
                return given;
            },
            std::make_unique<QString>("a text"), ui);
        EXPECT_EQ(*text, "a text");
        EXPECT_EQ(QThread::currentThread(), ui);
        try {
            co_await OnWorker(Owner.get(), Fail, ErrorKind::Network);
            ADD_FAILURE();
        } catch (const Exception& error) {
            EXPECT_EQ(error.Kind(), ErrorKind::Network);
        }
        isDone = true;
    });
    EXPECT_TRUE(Until([&] { return isDone; }));
}

TEST_F(TasksTest, NoCallWaitsForAnothersThread)
{
    constexpr int count = 100;
    // Each call blocks until all 100 have arrived. With fewer threads than calls, the first ones
    // would wait forever for those still in the queue.
    std::latch all(count);
    int done = 0;
    for (int i = 0; i < count; ++i)
        Spawn(Owner.get(), [&]() -> Task<> {
            co_await OnWorker(Owner.get(), [&all] { all.arrive_and_wait(); });
            ++done;
        });
    EXPECT_TRUE(Until([&] { return done == count; }));
}

TEST_F(TasksTest, CallsWaitForAThreadWhenTheSystemHasNone)
{
    int done = 0;
    const auto call = [&]() -> Task<> { done += co_await OnWorker(Owner.get(), [] { return 1; }); };
    {
        const ThreadShortage shortage;
        Spawn(Owner.get(), call);
        // The first call has found no thread, and the end gives it up instead of waiting for one.
        EXPECT_TRUE(FinishTasks(10s)) << "the program can end meanwhile";
        Owner = std::make_unique<SearchController>();
        Spawn(Owner.get(), call);
        std::this_thread::sleep_for(200ms);
        HandleEvents();
        EXPECT_EQ(done, 0);
    }
    // Once threads can be had again the second call runs. The count is 1 and not 2, as the first
    // one doesn't come back.
    EXPECT_TRUE(Until([&] { return done == 1; }));
}

TEST_F(TasksTest, OwnersEndUnwindsItsTasks)
{
    struct
    {
        const char* Name;
        std::function<Task<>(QObject*)> Wait;
    } const cases[] = {
        {"worker", [](QObject* owner) -> Task<> { co_await OnWorker(owner, WaitForStop); }},
        {"failing worker",
         [](QObject* owner) -> Task<> {
             // It fails only after the stop, when nobody is left to hear of it. The error must
             // reach neither the task nor the sink.
             co_await OnWorker(owner, [](std::stop_token stop) {
                 WaitForStop(stop);
                 Fail(ErrorKind::Network);
             });
         }},
        {"delay", [](QObject* owner) -> Task<> { co_await Delay(owner, 1h); }},
        {"event", [](QObject* owner) -> Task<> { co_await Happened(owner, qApp, &QCoreApplication::aboutToQuit); }},
        {"layout", [](QObject* owner) -> Task<> { co_await AfterLayout(owner); }},
        {"another's task",
         [](QObject* owner) -> Task<> { co_await For(owner, ToItsEnd([] { std::this_thread::sleep_for(5ms); })); }},
    };
    for (const auto& [name, wait] : cases) {
        SCOPED_TRACE(name);
        Owner = std::make_unique<SearchController>();
        bool isUnwound = false;
        Spawn(Owner.get(), [&]() -> Task<> {
            const Local local{isUnwound};
            try {
                co_await wait(Owner.get());
            } catch (const std::exception&) {
                ADD_FAILURE() << "would show an error in a window that is gone";
            }
            ADD_FAILURE() << "went on without its owner";
        });
        // Only asks for the end. The frames are taken down later from the event loop, so that
        // their locals aren't destroyed while the owner is half gone.
        Owner.reset();
        EXPECT_FALSE(isUnwound) << "unwound inside the owner's destructor";
        EXPECT_TRUE(Until([&] { return isUnwound; }));
    }
    EXPECT_TRUE(Reports.empty());
}

TEST_F(TasksTest, EscapedErrorsAreReportedAndCancellationsAreNot)
{
    // Of the five errors here this one is a cancellation and stays silent; the other four are
    // reported. They come from a worker, from the task itself with a type that is no
    // std::exception, from a callback after layout and from a call that another thread has sent
    // over.
    Spawn(Owner.get(), OnWorker(Owner.get(), Fail, ErrorKind::Cancelled));
    Spawn(Owner.get(), OnWorker(Owner.get(), Fail, ErrorKind::TimeOut));
    Spawn(Owner.get(), []() -> Task<> { throw 5; });
    PostAfterLayout(Owner.get(), [] { throw std::runtime_error("failed"); });
    const auto fromWorker = ToUiThread(Owner.get(), [](ErrorKind kind) { Fail(kind); });
    // After the join the call has been sent but not yet run: that takes the event loop of this
    // thread.
    std::thread([&] { fromWorker(ErrorKind::Io); }).join();
    EXPECT_TRUE(Until([&] { return Reports.size() == 4; }));
    // Gives a surplus fifth report the chance to show up before the comparison.
    HandleEvents();
    EXPECT_EQ(Reports, std::vector<std::string>(4, "SearchController"));
}

TEST_F(TasksTest, WriteOutlivesItsWindow)
{
    std::latch isSent(1);
    std::latch answer(1);
    int recorded = 0;
    const auto buy = [&]() -> Task<int> {
        // The worker returns -1 if it has been told to stop, so the 7 expected below proves that
        // the owner's end didn't reach it. The line after the wait must run as well, since it
        // records the result.
        recorded = co_await ToItsEnd([&](std::stop_token stop) {
            isSent.count_down();
            answer.wait();
            return stop.stop_requested() ? -1 : 7;
        });
        co_return recorded;
    };
    const auto fail = [&]() -> Task<> { co_await ToItsEnd([&] { answer.wait(), Fail(ErrorKind::Network); }); };
    Spawn(Owner.get(), [&]() -> Task<> {
        co_await For(Owner.get(), buy());
        ADD_FAILURE() << "went on without its owner";
    });
    Spawn(Owner.get(), For(Owner.get(), fail()));
    // The owner may go only when the write has begun, and the write may end only after the owner
    // has gone. The two latches keep this order.
    isSent.wait();
    Owner.reset();
    answer.count_down();
    EXPECT_TRUE(Until([&] { return recorded == 7 && !Reports.empty(); }));
    EXPECT_EQ(Reports, std::vector<std::string>{"SearchController handled"}) << "the user needn't be told";
}

TEST_F(TasksTest, DelayEndsInTimeOrByCancellation)
{
    std::stop_source cancellation;
    bool isCancelled = false;
    bool isOver = false;
    Spawn(Owner.get(), [&]() -> Task<> {
        co_await Delay(Owner.get(), 1ms);
        isOver = true;
        try {
            // A stop through the caller's own token arrives as an exception that the task can
            // catch, unlike the owner's end, which passes its handlers by.
            co_await Delay(Owner.get(), 1h, cancellation.get_token());
        } catch (const Exception& error) {
            isCancelled = error.Kind() == ErrorKind::Cancelled;
        }
    });
    EXPECT_TRUE(Until([&] { return isOver; }));
    cancellation.request_stop();
    EXPECT_TRUE(Until([&] { return isCancelled; }));
}

TEST_F(TasksTest, PostsAfterLayoutAndWhatItSetsOff)
{
    struct Window : QObject
    {
        int Passes = 0;
        bool event(QEvent* event) override
        {
            // Only the first layout request sets off another one, so there are two passes in all.
            // A callback that ran between them would record 1.
            if (event->type() == QEvent::LayoutRequest && ++Passes == 1)
                QCoreApplication::postEvent(this, new QEvent(QEvent::LayoutRequest));
            return QObject::event(event);
        }
    } window;
    QCoreApplication::postEvent(&window, new QEvent(QEvent::LayoutRequest));
    int passes = 0;
    PostAfterLayout(&window, [&] { passes = window.Passes; });
    EXPECT_TRUE(Until([&] { return passes > 0; }));
    EXPECT_EQ(passes, 2);
}

TEST_F(TasksTest, StillMineEndsWithOwnerAccountOrNewerRequest)
{
    std::stop_source account;
    RequestGate searches;
    const std::function<void()> ends[] = {
        [&] { EndTasks(Owner.get()); },
        [&] { Owner.reset(); },
        [&] { account.request_stop(); },
        [&] { searches.Begin(); },
    };
    for (const auto& end : ends) {
        Owner = std::make_unique<SearchController>();
        // A requested stop can't be taken back, so each round needs a new source.
        account = {};
        const RequestGate::Request request = searches.Begin();
        const StillMine mine(Owner.get(), {account.get_token(), request.Stop});
        // Both have to agree at first; then any one of the four ends must be enough to turn mine
        // false and to stop its token.
        EXPECT_TRUE(mine && searches.IsCurrent(request.Generation));
        end();
        EXPECT_FALSE(mine);
        EXPECT_TRUE(mine.Stop().stop_requested());
    }
}

TEST_F(TasksTest, EventAnswersAlsoWhenItsSenderDies)
{
    std::vector<bool> answers;
    auto timer = std::make_unique<QTimer>();
    // A repeating timer could fire again before it is deleted, and the second answer would then be
    // true.
    timer->setSingleShot(true);
    Spawn(Owner.get(), [&]() -> Task<> {
        for (int i = 0; i < 2; ++i)
            answers.push_back(co_await Happened(Owner.get(), timer.get(), &QTimer::timeout));
    });
    timer->start(1ms);
    EXPECT_TRUE(Until([&] { return answers.size() == 1; }));
    timer.reset();
    EXPECT_TRUE(Until([&] { return answers.size() == 2; }));
    EXPECT_EQ(answers, (std::vector{true, false}));
}

TEST_F(TasksTest, ProgramsEndUnwindsAllAndCompletesWrites)
{
    std::vector<bool> isUnwound(3);
    int written = 0;
    const auto spawn = [&](int index, std::function<Task<>()> wait) {
        Spawn(Owner.get(), [&isUnwound, index, wait]() -> Task<> {
            // The deleter runs when the frame unwinds, even though the pointer is null. Local
            // can't serve here, as a vector<bool> has no bool to refer to.
            const std::shared_ptr<void> local(nullptr, [&, index](void*) { isUnwound[index] = true; });
            co_await wait();
            ADD_FAILURE() << "went on after the program's end";
        });
    };
    spawn(0, [&]() -> Task<> { co_await OnWorker(Owner.get(), WaitForStop); });
    spawn(1, [&]() -> Task<> { co_await Delay(Owner.get(), 1h); });
    spawn(2, [&]() -> Task<> {
        // The second and third writes begin only when the program's end is already under way. They
        // are still carried out, whereas the read after them must not even start.
        for (int i = 0; i < 3; ++i)
            written += co_await ToItsEnd([] { return 1; });
        co_await OnWorker(Owner.get(), [] { ADD_FAILURE() << "began a read after the program's end"; });
    });
    EXPECT_TRUE(FinishTasks(1min));
    EXPECT_EQ(isUnwound, std::vector<bool>(3, true));
    EXPECT_EQ(written, 3);
}

TEST_F(TasksTest, ProgramsEndDoesntWaitForAHangingWorker)
{
    std::atomic_flag isAlive;
    const auto hang = [&] { isAlive.wait(false); };
    bool isRecorded = false;
    Spawn(Owner.get(), [&]() -> Task<> { co_await OnWorker(Owner.get(), hang); });
    Spawn(Owner.get(), [&]() -> Task<> {
        co_await ToItsEnd([] {});
        isRecorded = true;
    });
    EXPECT_FALSE(FinishTasks(50ms));
    EXPECT_TRUE(isRecorded) << "others end as ever";
    // The flag is set before the notification, since a woken waiter checks it again and would go
    // back to sleep.
    isAlive.test_and_set();
    isAlive.notify_all();
    // The worker uses the flag on this stack, so the test may not return before it has ended.
    EXPECT_TRUE(FinishTasks(1min));
}
