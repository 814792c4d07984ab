#pragma once

#include "platform/LivingMemory.h"

namespace Code {

// For what works on behalf of something that a Container has made: tweens, lambdas, others' tasks. Its own member
// coroutines need none.
template <class T>
std::stop_token LifeOf(const T& made)
{
    return LivingMemory::LifeAt(std::addressof(made)).value_or(std::stop_token());
}

} // namespace Code
