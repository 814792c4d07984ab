/*
 * Keeps, for each thread, a map of memory ranges with the stop token of each, and finds the range
 * around an address. Entries must be made, looked up and removed on the same thread.
 */
#include "platform/LivingMemory.h"

#include <map>

namespace Code {

namespace {

struct OwnedMemory
{
    const void* end;
    std::stop_token life;
};
thread_local std::map<const void*, OwnedMemory, std::less<>> ownedMemory; // by its beginning

} // namespace

LivingMemory::LivingMemory(const void* begin, size_t size, std::stop_token life) : _begin(begin)
{
    ownedMemory[begin] = {static_cast<const char*>(begin) + size, std::move(life)};
}

LivingMemory::~LivingMemory()
{
    ownedMemory.erase(_begin);
}

std::optional<std::stop_token> LivingMemory::LifeAt(const void* place)
{
    // The last range that begins at or before the place is the one before this; its end is
    // exclusive.
    const auto next = ownedMemory.upper_bound(place);
    if (next == ownedMemory.begin())
        return {};
    const auto& nearest = std::prev(next)->second;
    return std::less<>()(place, nearest.end) ? std::optional(nearest.life) : std::nullopt;
}

} // namespace Code
