/*
 * Drops ended subscriptions and handlers whenever a new one is added, so the lists don't grow
 * forever.
 */
#include "platform/Event.h"

namespace Code {

Subscriptions& Subscriptions::operator+=(Subscription&& one)
{
    std::erase_if(_all, [](auto& old) { return !old.IsLive(); });
    _all.push_back(std::move(one));
    return *this;
}

Subscription Details::Add(std::shared_ptr<HandlerEntry> entry, std::shared_ptr<HandlerEntries>& to)
{
    // A running ForEach shares the list; growing it in place would break that loop.
    if (to.use_count() > 1)
        to = std::make_shared<HandlerEntries>(*to);
    std::erase_if(*to, [](const auto& old) { return !*old->live; });
    return Subscription(to->emplace_back(std::move(entry))->live);
}

} // namespace Code
