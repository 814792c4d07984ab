#pragma once

#include "platform/Json.h"

namespace Code {

// Repeats on one record what was changed in another since both were the same. Single entries of maps and members of
// records count; a list counts as a whole. What was erased is erased only where it is still the same.
template <class T>
void ApplyChanges(T& to, const T& before, const T& now)
{
    using namespace Json::Details;
    if (now == before)
        return;
    if constexpr (Nullable<T>) {
        if (to && now)
            ApplyChanges(*to, before ? *before : std::remove_cvref_t<decltype(*before)>(), *now);
        else if (now || to == before)
            to = now;
    } else if constexpr (Record<T>) {
        using namespace boost::describe;
        boost::mp11::mp_for_each<describe_members<T, mod_public | mod_inherited>>(
            [&](auto member) { ApplyChanges(to.*member.pointer, before.*member.pointer, now.*member.pointer); });
    } else if constexpr (Map<T>) {
        for (const auto& [key, value] : before)
            if (!now.contains(key) && to.contains(key) && to.at(key) == value)
                to.erase(key);
        for (const auto& [key, value] : now)
            if (to.contains(key))
                ApplyChanges(to[key], before.contains(key) ? before.at(key) : typename T::mapped_type(), value);
            else if (!before.contains(key) || before.at(key) != value)
                to[key] = value;
    } else {
        to = now;
    }
}

// What counts when two sides have changed a record since it was `before`.
template <class T>
T Merged(T theirs, const T& before, const T& ours)
{
    ApplyChanges(theirs, before, ours);
    return theirs;
}

} // namespace Code
