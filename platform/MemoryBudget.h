#pragma once

#include <QtGlobal>

#include <atomic>
#include <memory>

namespace Code {

// How many bytes all of one kind may keep in memory together. From any thread; it must outlive what was taken.
class MemoryBudget
{
public:
    explicit MemoryBudget(qint64 bytes) : _left(bytes) {}

    // Given back with the last copy of the result; null when so much isn't left.
    std::shared_ptr<const void> Take(qint64 bytes)
    {
        const auto giveBack = [this, bytes](const void*) { _left += bytes; };
        std::shared_ptr<const void> taken(this, giveBack);
        return (_left -= bytes) < 0 ? nullptr : taken;
    }

private:
    std::atomic<qint64> _left;
};

} // namespace Code
