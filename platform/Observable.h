#pragma once

#include "platform/Event.h"

namespace Code {

// A value that others watch: each watcher hears the present value at once, afterwards real changes only.
template <class T>
class Observable
{
public:
    explicit Observable(T value = {}) : _value(std::move(value)) {}
    Observable(const Observable&) = delete;
    Observable& operator=(const Observable&) = delete;

    const T& Value() const { return _value; }
    operator const T&() const { return _value; }

    void Set(T value)
    {
        if (value == _value)
            return;
        _value = std::move(value);
        _changed(++_changes);
    }
    Observable& operator=(T value)
    {
        Set(std::move(value));
        return *this;
    }

    Subscription Watch(std::function<void(const T&)> handler) const
    {
        Subscription subscription;
        Watch(subscription, std::move(handler));
        return subscription;
    }
    // For a handler that may end its subscription in the very first call, which comes before this returns.
    void Watch(Subscription& subscription, std::function<void(const T&)> handler) const
    {
        // When a watcher sets another value, the watchers after it hear of that one first. The change that reaches them
        // afterwards is old, and left out.
        subscription = _changed.Subscribe([this, handler](int change) {
            if (change == _changes)
                handler(T(_value));
        });
        handler(T(_value));
    }

private:
    T _value;
    int _changes = 0;
    Event<int> _changed;
};

} // namespace Code
