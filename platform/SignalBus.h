#pragma once

#include "platform/Event.h"
#include "platform/TypeKey.h"

#include <unordered_map>

namespace Code {

// Typed signals between parts that don't know each other: Fire(PauseSignal{true}). Nobody listening is fine.
class SignalBus
{
public:
    template <class Signal>
    Subscription Subscribe(std::function<void(const Signal&)> handler)
    {
        return _events[&TypeKey<Signal>].Subscribe(
            [handler = std::move(handler)](const void* signal) { handler(*static_cast<const Signal*>(signal)); });
    }
    template <class Signal>
    void Fire(const Signal& signal)
    {
        if (const auto found = _events.find(&TypeKey<Signal>); found != _events.end())
            found->second(&signal);
    }

private:
    std::unordered_map<const void*, Event<const void*>> _events;
};

} // namespace Code
