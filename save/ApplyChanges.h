#pragma once

#include "platform/Json.h"

namespace Code {

// Makes the changes by which `before` became `now` in `to` as well, which may have been changed in other ways
// meanwhile. Members of records and entries of maps are taken one by one, a list only as a whole. An entry that was
// erased stays if the other side has changed it.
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

// Both sides have changed a record since it was `before`: gives theirs, with our changes made to it.
template <class T>
T Merged(T theirs, const T& before, const T& ours)
{
    ApplyChanges(theirs, before, ours);
    return theirs;
}

} // namespace Code
