#pragma once

#include "platform/Json.h"

namespace Code {

// Repeats on one record what was changed in another since both were the same. Single entries of maps and members of
// records count; a list counts as a whole.
template <class T>
void ApplyChanges(T& to, const T& before, const T& now)
{
    using namespace Json::Details;
    if (now == before)
        return;
    if constexpr (Nullable<T>) {
        if (to && before && now)
            return ApplyChanges(*to, *before, *now);
        to = now;
    } else if constexpr (Record<T>) {
        using namespace boost::describe;
        boost::mp11::mp_for_each<describe_members<T, mod_public | mod_inherited>>([&](auto member) {
            ApplyChanges(to.*member.pointer, before.*member.pointer, now.*member.pointer);
        });
    } else if constexpr (Map<T>) {
        for (const auto& [key, _] : before)
            if (!now.contains(key))
                to.erase(key);
        for (const auto& [key, value] : now)
            if (to.contains(key) && before.contains(key))
                ApplyChanges(to[key], before.at(key), value);
            else if (!before.contains(key) || before.at(key) != value)
                to[key] = value;
    } else {
        to = now;
    }
}

} // namespace Code
