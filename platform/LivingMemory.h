#pragma once

#include <cstddef>
#include <optional>
#include <stop_token>

namespace Code {

// Tells the coroutines of whatever lies in this memory how long that lives, when it has no Life() itself.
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
