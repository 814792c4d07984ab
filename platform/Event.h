#pragma once

#include "platform/Guarded.h"

#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace Code {

// Ends the subscription when it is destroyed. Keep it as long as the handler may run.
class [[nodiscard]] Subscription
{
public:
    Subscription() = default;
    explicit Subscription(std::shared_ptr<bool> live) : _live(std::move(live)) {}
    Subscription(Subscription&&) noexcept = default;
    Subscription& operator=(Subscription&& other) noexcept
    {
        if (this != &other) {
            End();
            _live = std::move(other._live);
        }
        return *this;
    }
    ~Subscription() { End(); }

    void End()
    {
        if (_live)
            *std::exchange(_live, nullptr) = false;
    }
    bool IsLive() const { return _live && *_live; }

private:
    std::shared_ptr<bool> _live;
};

// What one owner listens to: `_subscriptions += service.Changed.Subscribe(...)`.
class Subscriptions
{
public:
    Subscriptions& operator+=(Subscription&& one);
    void EndAll() { _all.clear(); }

private:
    std::vector<Subscription> _all;
};

namespace Details {

struct HandlerEntry
{
    std::shared_ptr<bool> live = std::make_shared<bool>(true);
};
using HandlerEntries = std::vector<std::shared_ptr<HandlerEntry>>;
// Adds a handler, and removes those whose subscription has ended. Whoever is calling the handlers just then keeps the
// list as it was.
Subscription Add(std::shared_ptr<HandlerEntry> entry, std::shared_ptr<HandlerEntries>& to);

} // namespace Details

// The handlers of one event, in the order of their subscription. While they run, handlers may come (they are first
// called the next time) and go (they are not called any more); the event itself may vanish too.
template <class Result, class... Args>
class HandlerList
{
public:
    using Handler = std::function<Result(Args...)>;

    HandlerList() = default;
    HandlerList(const HandlerList&) = delete;

    Subscription Subscribe(Handler handler) const
    {
        return Details::Add(std::make_shared<Entry>(Entry{{}, std::move(handler)}), _entries);
    }

protected:
    template <class Call>
    void ForEach(const Call& call) const
    {
        for (const auto entries = _entries; const auto& entry : *entries)
            if (*entry->live)
                call(static_cast<const Entry&>(*entry).handler);
    }

private:
    struct Entry : Details::HandlerEntry
    {
        Handler handler;
    };
    mutable std::shared_ptr<Details::HandlerEntries> _entries = std::make_shared<Details::HandlerEntries>();
};

// Event<int, QString> tells its handlers at once.
template <class... Args>
class Event : public HandlerList<void, Args...>
{
public:
    void operator()(Args... args) const
    {
        this->ForEach([&](const auto& handler) { handler(args...); });
    }
    // An error in one handler is logged under the given name, and the others hear of the event all the same.
    void TellAll(const char* who, Args... args) const
    {
        this->ForEach([&](const auto& handler) { Guarded(who, [&] { handler(args...); }); });
    }
};

// Event<bool(int)> also collects their answers.
template <class Result, class... Args>
class Event<Result(Args...)> : public HandlerList<Result, Args...>
{
public:
    std::vector<Result> operator()(Args... args) const
    {
        std::vector<Result> answers;
        this->ForEach([&](const auto& handler) { answers.push_back(handler(args...)); });
        return answers;
    }
};

} // namespace Code
