#pragma once

#include "platform/LivingMemory.h"

namespace Code {

// Stops when something ends that a Container has made. Tweens, lambdas and others' tasks that work for it are given
// this token; its own member coroutines end by themselves.
template <class T>
std::stop_token LifeOf(const T& made)
{
    return LivingMemory::LifeAt(std::addressof(made)).value_or(std::stop_token());
}

} // namespace Code
