#pragma once

#include <cstddef>
#include <optional>
#include <stop_token>

namespace Code {

// Notes until when the object in this piece of memory lives. By that the member coroutines of a class without a Life()
// know when to end: they only have the object's address.
class LivingMemory
{
public:
    LivingMemory(const void* begin, size_t size, std::stop_token life);
    ~LivingMemory();
    LivingMemory(const LivingMemory&) = delete;
    LivingMemory& operator=(const LivingMemory&) = delete;

    static std::optional<std::stop_token> LifeAt(const void* place);

private:
    const void* _begin;
};

} // namespace Code
