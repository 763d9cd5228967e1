#pragma once

#include "base/LinkedStop.h"
#include "ui/Event.h"

#include <QCoroTask>
#include <QObject>

#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <stop_token>
#include <typeinfo>
#include <vector>

/// How the desktop program runs work. A task is a coroutine on the UI thread; what blocks runs on a worker meanwhile:
///
///     void SearchController::Search(QString text) { Spawn(this, Find(text)); }
///
///     Task<> SearchController::Find(QString text)
///     {
///         const StillMine mine(this, {m_account.Stop(), m_searches.Begin().Stop});
///         co_await Delay(this, 300ms);
///         if (!mine)
///             co_return;
///         const Page page = co_await OnWorker(this, &LibraryClient::Search, &m_client, text, mine.Stop());
///         if (mine)
///             Show(page);
///     }
///
/// Each wait names its owner: a window or controller. When the owner has ended, the wait throws `OwnerEnded` and the
/// task unwinds. So its handlers for all errors (`catch (...)`) and the destructors of its locals must not touch the
/// owner. Parameters of tasks are values, never references. `co_return` moves what it names away, also a member: return
/// a copy of it.
namespace Quillmere {

template <class T = void>
using Task = QCoro::Task<T>;

/// What a wait throws when its owner has ended. It is no `std::exception`, so that handlers which show an error in the
/// owner let it pass.
struct OwnerEnded
{};

/// Starts a task that nobody awaits. A cancellation ends it silently; any other error that leaves it is reported under
/// the name of the owner's class.
void Spawn(QObject* owner, Task<> task);

/// The same for a lambda that is a task. Only here may it have captures: they live as long as the task.
template <class Function>
    requires std::is_invocable_r_v<Task<>, Function>
void Spawn(QObject* owner, Function function)
{
    Spawn(owner, [](Function task) -> Task<> { co_await task(); }(std::move(function)));
}

/// A stop that fires when the owner is destroyed, when its tasks are ended, or when the program ends.
std::stop_token StopOf(QObject* owner);

/// Ends the owner's tasks. For owners whose work ends before their life, such as a window that closes.
void EndTasks(QObject* owner);

/// Stops the tasks of all owners, and returns when the workers are done and the tasks unwound. False when that takes
/// longer than `patience`: a worker may hang on a dead network drive for good. For the end of a program: after the
/// event loop, while the services still stand.
bool FinishTasks(std::chrono::milliseconds patience = std::chrono::seconds(2));

/// Whether a task may still show what it found out: its owner lives and none of the conditions (the same account, the
/// newest request) was stopped. To be asked after each await.
class StillMine
{
public:
    explicit StillMine(QObject* owner, const std::vector<std::stop_token>& conditions = {});

    explicit operator bool() const { return !Stop().stop_requested(); }
    /// Fires as soon as the answer is no.
    std::stop_token Stop() const { return m_stop->Token(); }

private:
    std::shared_ptr<LinkedStop> m_stop;
};

/// Runs a blocking call on a worker; its result or exception comes back. No call waits for another's thread, only for
/// one when the system has none left. If the call takes a stop token that isn't given, it gets the owner's.
template <class Function, class... Arguments>
auto OnWorker(QObject* owner, Function function, Arguments... arguments);

/// The same for a write: once sent it belongs to the program, not to a window, and runs to its end. What records its
/// result goes into the same task, which uses nothing of the window. The window awaits that task through `For`:
///
///     Task<Receipt> Buy(Account& account, LibraryClient& client, QString id)
///     {
///         const Receipt receipt = co_await ToItsEnd(&LibraryClient::Buy, &client, id);
///         account.Record(receipt);
///         co_return receipt;
///     }
///
///     Show(co_await For(this, Buy(m_account, m_client, id)));
template <class Function, class... Arguments>
auto ToItsEnd(Function function, Arguments... arguments);

/// Awaits a task that belongs to somebody else. When the owner ends, that task runs on; if it fails then, that is
/// reported.
template <class T>
Task<T> For(QObject* owner, Task<T> task);

/// Awaits a task only until the stop, for calls that may hang in the system. Without an answer it runs on, and nobody
/// learns how it ends.
template <class T>
Task<std::optional<T>> UntilStop(QObject* owner, std::stop_token stop, Task<T> task);

/// Awaits a task that ends by itself when it is stopped, unless it hangs in the system: that long after the stop it is
/// left behind, and this throws a cancellation. `stop` fires on the UI thread.
Task<> WithGrace(QObject* owner, std::stop_token stop, std::chrono::milliseconds grace, Task<> task);

/// A stop that fires after `duration`.
std::stop_token StopAfter(QObject* owner, std::chrono::milliseconds duration);

/// Waits for `duration`. `stop` ends it early with a cancellation.
Task<> Delay(QObject* owner, std::chrono::milliseconds duration, std::stop_token stop = {});

/// Waits until the events that are due have been handled, above all the layout and what it sets off.
Task<> AfterLayout(QObject* owner);
void PostAfterLayout(QObject* owner, std::function<void()> action);

/// Wakes a waiting task from the event loop of the UI thread. Callable on any thread; only the first call counts.
using Wakeup = std::function<void()>;

/// Waits for an event of `sender`; false if the sender is dead. `subscribe` hands the wakeup to the event; the
/// subscription should end with `scope`.
Task<bool> Happened(QObject* owner, QObject* sender, std::function<void(QObject* scope, Wakeup wake)> subscribe);

/// The same for a signal: co_await Happened(this, dialog, &Dialog::Finished)
template <class Sender, class Signal>
    requires std::is_member_function_pointer_v<Signal>
Task<bool> Happened(QObject* owner, Sender* sender, Signal signal)
{
    return Happened(owner, sender, [=](QObject* scope, Wakeup wake) { QObject::connect(sender, signal, scope, wake); });
}

/// The same for an event: co_await Happened(this, window, window->Closed)
template <class... Arguments>
Task<bool> Happened(QObject* owner, QObject* sender, Event<Arguments...>& event)
{
    return Happened(owner, sender,
                    [&](QObject* scope, Wakeup wake) { event.Add(scope, [wake](Arguments...) { wake(); }); });
}

void PostToUiThread(std::function<void()> action);

/// A callback for other threads, such as a progress receiver: calls `function` on the UI thread while the owner lives.
template <class Function>
auto ToUiThread(QObject* owner, Function function)
{
    return [owner, ended = StopOf(owner), function = std::move(function)](auto... arguments) {
        PostToUiThread([=] {
            if (!ended.stop_requested())
                Spawn(owner, [=]() -> Task<> {
                    function(arguments...);
                    co_return;
                });
        });
    };
}

namespace Detail {

void ThrowIfEnded(const std::stop_token& ended);
/// `owner` is the type of the object that the error is reported for.
void ReportUnlessCancelled(std::exception_ptr error, const std::type_info& owner, bool isUnhandled);
/// `job` may refer to the frame that awaits it. It isn't begun any more once `ended` has fired.
Task<> RunJob(std::function<void()> job, std::stop_token ended);
Task<> FirstOf(QObject* owner, std::vector<std::stop_token> stops);

template <class T>
struct Outcome
{
    std::optional<T> Result;
    std::exception_ptr Failure;
    std::stop_source End;
};

template <class T>
Task<> Record(std::shared_ptr<Outcome<T>> outcome, Task<T> task)
{
    try {
        outcome->Result = co_await task;
    } catch (const std::exception&) {
        outcome->Failure = std::current_exception();
    }
    outcome->End.request_stop();
}

template <class Result>
Task<Result> RunCall(std::packaged_task<Result()> call, std::stop_token ended)
{
    ThrowIfEnded(ended);
    co_await RunJob([&] { call(); }, ended);
    ThrowIfEnded(ended);
    co_return call.get_future().get();
}

template <class Function, class... Arguments>
auto Call(Function function, Arguments... arguments)
{
    using Result = std::decay_t<std::invoke_result_t<Function, Arguments...>>;
    return std::packaged_task<Result()>(
        [function = std::move(function), ... arguments = std::move(arguments)]() mutable -> Result {
            return std::invoke(std::move(function), std::move(arguments)...);
        });
}

}

template <class Function, class... Arguments>
auto OnWorker(QObject* owner, Function function, Arguments... arguments)
{
    const std::stop_token ended = StopOf(owner);
    if constexpr (std::is_invocable_v<Function, Arguments...>)
        return Detail::RunCall(Detail::Call(std::move(function), std::move(arguments)...), ended);
    else
        return Detail::RunCall(Detail::Call(std::move(function), std::move(arguments)..., ended), ended);
}

template <class Function, class... Arguments>
auto ToItsEnd(Function function, Arguments... arguments)
{
    if constexpr (std::is_invocable_v<Function, Arguments...>)
        return Detail::RunCall(Detail::Call(std::move(function), std::move(arguments)...), {});
    else
        return Detail::RunCall(Detail::Call(std::move(function), std::move(arguments)..., std::stop_token()), {});
}

template <class T>
Task<T> For(QObject* owner, Task<T> task)
{
    const std::stop_token ended = StopOf(owner);
    const std::type_info& type = typeid(*owner);
    try {
        if constexpr (std::is_void_v<T>) {
            co_await task;
            if (!ended.stop_requested())
                co_return;
        } else {
            T result = co_await task;
            if (!ended.stop_requested())
                co_return result;
        }
    } catch (...) {
        if (!ended.stop_requested())
            throw;
        Detail::ReportUnlessCancelled(std::current_exception(), type, false); // the user has left: nobody waits for it
    }
    throw OwnerEnded();
}

template <class T>
Task<std::optional<T>> UntilStop(QObject* owner, std::stop_token stop, Task<T> task)
{
    const auto outcome = std::make_shared<Detail::Outcome<T>>();
    Spawn(owner, Detail::Record(outcome, std::move(task)));
    co_await Detail::FirstOf(owner, {outcome->End.get_token(), stop});
    if (outcome->Failure)
        std::rethrow_exception(outcome->Failure);
    co_return std::move(outcome->Result);
}

}
