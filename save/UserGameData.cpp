#include "save/UserGameData.h"

namespace Code {

namespace {

template <class T>
void OverlayMap(OrderedMap<int, T>& to, const OrderedMap<int, T>& changes)
{
    for (const auto& [key, value] : changes)
        if constexpr (requires { OverlayMap(to[key], value); })
            OverlayMap(to[key], value);
        else
            to[key] = value;
}

} // namespace

void UserGameData::Overlay(const UserGameData& changes)
{
    using namespace boost::describe;
    boost::mp11::mp_for_each<describe_members<UserGameData, mod_public>>([&](auto member) {
        if constexpr (requires { OverlayMap(this->*member.pointer, changes.*member.pointer); })
            OverlayMap(this->*member.pointer, changes.*member.pointer);
    });
}

} // namespace Code
