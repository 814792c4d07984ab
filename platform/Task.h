#pragma once

#include "platform/LivingMemory.h"

#include <atomic>
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <source_location>
#include <stop_token>
#include <tuple>
#include <utility>
#include <vector>

namespace Code {

// The outcome of work that was called off. Not an error: nothing logs it.
struct Cancelled : std::exception
{
    const char* what() const noexcept override { return "cancelled"; }
};

template <class T>
class TaskSource;

namespace Details {

struct Nothing
{
};

template <class T>
using Stored = std::conditional_t<std::is_void_v<T>, Nothing, T>;

// Who waits for the end of a task, in the order in which they came.
class TaskWaiters
{
public:
    void WhenDone(std::function<void()> waiter);

protected:
    // Calls all waiters. One of them may let go of the last source and task, and so destroy this object.
    void Tell();

private:
    std::function<void()> _first; // mostly the only one
    std::vector<std::function<void()>> _others;
};

// What a task, its waiters and whoever finishes it share. The first outcome counts.
template <class T>
class TaskState : public TaskWaiters
{
public:
    bool IsDone() const { return _value || _error; }
    bool Finish(std::optional<Stored<T>> value, std::exception_ptr error)
    {
        if (IsDone())
            return false;
        _value = std::move(value);
        _error = std::move(error);
        Tell();
        return true;
    }
    const std::exception_ptr& Error() const { return _error; }
    const Stored<T>& Value() const
    {
        if (_error)
            std::rethrow_exception(_error);
        return *_value;
    }
    void AddSource() { ++_sources; }
    // Without a source nobody could finish the task any more, so it is cancelled.
    void DropSource()
    {
        if (--_sources == 0 && !IsDone())
            Finish(std::nullopt, std::make_exception_ptr(Cancelled()));
    }

private:
    std::atomic<int> _sources = 0;
    std::optional<Stored<T>> _value;
    std::exception_ptr _error;
};

template <class T>
struct TaskPromise;

} // namespace Details

// Work that goes on over several frames. Calling a coroutine starts it on the caller's stack, up to its first real
// wait; awaiting something finished doesn't wait a turn. A Task is only a view of that work: it can be copied, awaited
// by many and at any later time, or dropped, and the work goes on. To call work off, stop the token that it was given.
// A member coroutine of an object that has a Life(), or was made by a Container, needs none for that: its waits end
// with its object.
template <class T = void>
class [[nodiscard]] Task
{
public:
    using promise_type = Details::TaskPromise<T>;

    explicit Task(std::shared_ptr<Details::TaskState<T>> state) : _state(std::move(state)) {}

    bool IsDone() const { return _state->IsDone(); }
    bool IsFailed() const { return _state->Error() != nullptr; }
    // Only once it is done; throws what the work threw.
    const Details::Stored<T>& Result() const { return _state->Value(); }
    std::exception_ptr Error() const { return _state->Error(); }
    // Runs the handler when the work has ended, at once if it already has.
    void WhenDone(std::function<void()> handler) const
    {
        if (IsDone())
            handler();
        else
            _state->WhenDone(std::move(handler));
    }

private:
    std::shared_ptr<Details::TaskState<T>> _state;
};

// The other end of a task that isn't a coroutine: hand out GetTask(), finish it once, by whoever comes first.
// A source that goes without having finished its task cancels it, so that nobody waits for ever.
template <class T = void>
class TaskSource
{
public:
    TaskSource() : _state(std::make_shared<Details::TaskState<T>>()) { _state->AddSource(); }
    TaskSource(const TaskSource& other) : _state(other._state) { _state->AddSource(); }
    TaskSource(TaskSource&& other) noexcept = default;
    TaskSource& operator=(TaskSource other) noexcept
    {
        std::swap(_state, other._state);
        return *this;
    }
    ~TaskSource()
    {
        if (_state)
            _state->DropSource();
    }

    Task<T> GetTask() const { return Task<T>(_state); }
    bool IsDone() const { return _state->IsDone(); }

    template <class U = Details::Stored<T>>
    bool Finish(U&& value = {}) const
    {
        return _state->Finish(Details::Stored<T>(std::forward<U>(value)), nullptr);
    }
    bool Fail(std::exception_ptr error) const { return _state->Finish(std::nullopt, std::move(error)); }
    template <class E>
    bool Fail(const E& error) const
    {
        return Fail(std::make_exception_ptr(error));
    }
    bool Cancel() const { return Fail(Cancelled()); }

private:
    std::shared_ptr<Details::TaskState<T>> _state;
};

namespace Details {

template <class T>
concept Living = requires(const T& owner) {
    {
        owner.Life()
    } -> std::same_as<std::stop_token>;
};

// The life of the object whose member a coroutine is. Its end breaks off the present wait, and all later ones.
class OwnersLife
{
public:
    explicit OwnersLife(std::stop_token life);
    ~OwnersLife();

    bool IsOver() const { return _life.stop_requested(); }
    // Returns what to call when the wait is over: it goes on with the coroutine, unless the end of the object has done
    // so already.
    std::function<void()> BeginWait(std::coroutine_handle<> waiter);

private:
    using Waiter = std::shared_ptr<std::coroutine_handle<>>;
    // A stop token calls the newest of these first. So a coroutine that was called by another one of the object ends
    // before its caller, whose locals it may know.
    struct End
    {
        OwnersLife& life;
        void operator()() const;
    };
    static void GoOn(const Waiter& waiter);

    std::stop_token _life;
    Waiter _waiter;
    std::stop_callback<End> _end;
};

template <class T>
class Wait
{
public:
    Wait(Task<T> task, OwnersLife* life) : _task(std::move(task)), _life(life) {}

    bool await_ready() const { return _task.IsDone(); }
    bool await_suspend(std::coroutine_handle<> waiter)
    {
        _hasWaited = true;
        if (_life && _life->IsOver())
            return false;
        _task.WhenDone(_life ? _life->BeginWait(waiter) : [waiter] { waiter.resume(); });
        return true;
    }
    T await_resume() const
    {
        if (_hasWaited && _life && _life->IsOver())
            throw Cancelled();
        if constexpr (std::is_void_v<T>)
            _task.Result();
        else
            return _task.Result();
    }

private:
    Task<T> _task;
    OwnersLife* _life;
    bool _hasWaited = false;
};

template <class T>
struct PromiseBase
{
    PromiseBase() = default;
    // A coroutine's arguments come here, too. The first one of a member function is its object.
    template <class Owner, class... Arguments>
    explicit PromiseBase(const Owner& owner, const Arguments&...)
    {
        if constexpr (Living<Owner>)
            life.emplace(owner.Life());
        else if (auto known = LivingMemory::LifeAt(std::addressof(owner)))
            life.emplace(*std::move(known));
    }

    template <class U>
    Wait<U> await_transform(Task<U> task)
    {
        return {std::move(task), life ? &*life : nullptr};
    }
    // A tween is awaited until it has ended.
    auto await_transform(const auto& tween)
        requires requires { tween.Ended(); }
    {
        return await_transform(tween.Ended());
    }

    std::shared_ptr<TaskState<T>> state = std::make_shared<TaskState<T>>();
    std::optional<OwnersLife> life;

    Task<T> get_return_object() { return Task<T>(state); }
    std::suspend_never initial_suspend() noexcept { return {}; }
    // The frame and all its locals are gone before any waiter hears of the end: guards held there have let go.
    auto final_suspend() noexcept
    {
        struct End
        {
            bool await_ready() noexcept { return false; }
            void await_suspend(std::coroutine_handle<TaskPromise<T>> work) noexcept
            {
                auto& promise = work.promise();
                const auto state = std::move(promise.state);
                auto value = std::move(promise.value);
                auto error = std::move(promise.error);
                work.destroy();
                state->Finish(std::move(value), std::move(error));
            }
            void await_resume() noexcept {}
        };
        return End();
    }
    void unhandled_exception() { error = std::current_exception(); }

    std::optional<Stored<T>> value;
    std::exception_ptr error;
};

template <class T>
struct TaskPromise : PromiseBase<T>
{
    using PromiseBase<T>::PromiseBase;
    template <class U>
    void return_value(U&& result)
    {
        this->value.emplace(std::forward<U>(result));
    }
    void return_value(T result) { this->value.emplace(std::move(result)); }
};

template <>
struct TaskPromise<void> : PromiseBase<void>
{
    using PromiseBase<void>::PromiseBase;
    void return_void() { value.emplace(); }
};

} // namespace Details

inline void ThrowIfStopped(const std::stop_token& stop)
{
    if (stop.stop_requested())
        throw Cancelled();
}

template <class T>
Task<T> Finished(T value)
{
    TaskSource<T> source;
    source.Finish(std::move(value));
    return source.GetTask();
}
inline Task<> Finished()
{
    TaskSource<> source;
    source.Finish();
    return source.GetTask();
}

// Waits for all. The first error fails the group at once, while the others run on.
template <class T>
Task<std::conditional_t<std::is_void_v<T>, void, std::vector<Details::Stored<T>>>> WhenAll(std::vector<Task<T>> tasks)
{
    using Result = std::conditional_t<std::is_void_v<T>, void, std::vector<Details::Stored<T>>>;
    auto source = std::make_shared<TaskSource<Result>>();
    auto left = std::make_shared<size_t>(tasks.size() + 1);
    auto all = std::make_shared<std::vector<Task<T>>>(std::move(tasks));
    auto finishOne = [source, left, all] {
        if (--*left > 0 || source->IsDone())
            return;
        if constexpr (std::is_void_v<T>) {
            source->Finish();
        } else {
            std::vector<T> results;
            for (const auto& task : *all)
                results.push_back(task.Result());
            source->Finish(std::move(results));
        }
    };
    for (size_t i = 0; i < all->size(); ++i)
        (*all)[i].WhenDone([source, all, i, finishOne] {
            if (auto error = (*all)[i].Error())
                source->Fail(error);
            else
                finishOne();
        });
    finishOne();
    return source->GetTask();
}

// Task<std::tuple<...>> WhenAll(a, b, c); a task without a result gives a Details::Nothing, which `auto _` can take.
template <class... T>
Task<std::tuple<Details::Stored<T>...>> WhenAll(Task<T>... tasks)
{
    auto asVoid = [](auto task) {
        TaskSource<> done;
        task.WhenDone([done, task] { task.Error() ? done.Fail(task.Error()) : done.Finish(); });
        return done.GetTask();
    };
    co_await WhenAll(std::vector<Task<>>{asVoid(tasks)...});
    co_return std::tuple<Details::Stored<T>...>{tasks.Result()...};
}

// Stops waiting when the token stops; the work itself runs on.
template <class T>
Task<T> Within(Task<T> task, std::stop_token stop)
{
    TaskSource<T> source;
    std::stop_callback giveUp(stop, [&source] { source.Cancel(); });
    task.WhenDone([source, task] {
        if (task.Error())
            source.Fail(task.Error());
        else
            source.Finish(task.Result());
    });
    if constexpr (std::is_void_v<T>)
        co_await source.GetTask();
    else
        co_return co_await source.GetTask();
}

// Waits until the work has ended, well or not.
template <class T>
Task<> Settled(const Task<T>& task)
{
    TaskSource<> ended;
    task.WhenDone([ended] { ended.Finish(); });
    return ended.GetTask();
}

// For waits whose cancelling doesn't end the flow: true when the wait was called off. Other errors pass through.
inline Task<bool> IsCancelled(Task<> wait)
{
    try {
        co_await wait;
    } catch (const Cancelled&) {
        co_return true;
    }
    co_return false;
}

// Ends well whatever becomes of the work; what went wrong is logged under the caller's name. Cancelling passes through.
Task<> OrLogged(Task<> work, std::source_location where = std::source_location::current());

// The only way not to await a task: logs what went wrong under the caller's name.
void Forget(const Task<>& task, std::source_location where = std::source_location::current());
template <class T>
void Forget(const Task<T>& task, std::source_location where = std::source_location::current())
{
    TaskSource<> done;
    task.WhenDone([done, task] { task.Error() ? done.Fail(task.Error()) : done.Finish(); });
    Forget(done.GetTask(), where);
}

} // namespace Code
