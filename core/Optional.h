#pragma once

#include "platform/Task.h"

#include <stdexcept>

namespace Code {

// What a server read may not bring back, such as a story's save: an ordinary outcome, not an error. Whoever reads it
// unasked is told, and another source can take its place. What is looked up on the device is a std::optional.
template <class T>
class Optional
{
public:
    Optional() = default;
    explicit Optional(T value) : _exists(true), _value(std::move(value)) {}
    static Optional None() { return {}; }
    static Optional Some(T value) { return Optional(std::move(value)); }

    bool Exists() const { return _exists; }
    const T& Value() const
    {
        if (!_exists)
            throw std::logic_error("No value");
        return _value;
    }
    // JSON reads and writes it by these, null as nothing.
    using value_type = T;
    explicit operator bool() const { return _exists; }
    const T& operator*() const { return Value(); }
    void reset() { *this = {}; }
    T& emplace()
    {
        *this = Optional(T());
        return _value;
    }

    Optional OrElse(Optional fallback) const { return _exists ? *this : fallback; }
    Optional OrElse(const std::function<Optional()>& fallbackFactory) const
    {
        if (_exists)
            return *this;
        if (!fallbackFactory)
            throw std::invalid_argument("fallbackFactory");
        return fallbackFactory();
    }
    template <class Binder>
    auto Bind(const Binder& binder) const -> std::invoke_result_t<Binder, const T&>
    {
        if (_exists)
            return binder(_value);
        return {};
    }
    friend bool operator==(const Optional&, const Optional&) = default;

private:
    bool _exists = false;
    T _value{};
};

template <class T>
Task<Optional<T>> BindAsync(Optional<T> value, std::function<Task<Optional<T>>(const T&)> binder)
{
    if (value.Exists())
        co_return co_await binder(value.Value());
    co_return Optional<T>();
}

template <class T>
Task<Optional<T>> OrElseAsync(Optional<T> value, std::function<Task<Optional<T>>()> fallback)
{
    if (value.Exists())
        co_return value;
    co_return co_await fallback();
}

template <class T>
Task<Optional<T>> OrElseAsync(Task<Optional<T>> source, std::function<Task<Optional<T>>()> fallback)
{
    co_return co_await OrElseAsync(co_await source, std::move(fallback));
}

// The callback for the fallback's value has finished before the caller sees that value.
template <class T>
Task<Optional<T>> OrElseDoAsync(Task<Optional<T>> source, std::function<Task<Optional<T>>()> fallback,
    std::function<Task<>(const T&)> onFallbackSuccess, std::function<void()> onFallbackFailed)
{
    if (auto found = co_await source; found.Exists())
        co_return found;
    auto found = co_await fallback();
    if (found.Exists())
        co_await onFallbackSuccess(found.Value());
    else if (onFallbackFailed)
        onFallbackFailed();
    co_return found;
}

} // namespace Code
