#pragma once

#include <QtGlobal>

#include <algorithm>
#include <atomic>
#include <memory>

namespace Code {

// How many bytes all of one kind may keep in memory together. From any thread; it must outlive what was taken.
class MemoryBudget
{
public:
    // Its bytes count in `whole`, too.
    constexpr explicit MemoryBudget(qint64 bytes, MemoryBudget* whole = nullptr) : _left(bytes), _whole(whole) {}

    // Given back with the last copy of the result; null when so much isn't left.
    std::shared_ptr<const void> Take(qint64 bytes)
    {
        const auto giveBack = [this, bytes](const void*) { Add(bytes); };
        std::shared_ptr<const void> taken(this, giveBack);
        Add(-bytes);
        return Left() < 0 ? nullptr : taken;
    }
    qint64 Left() const { return _whole ? std::min<qint64>(_left, _whole->Left()) : qint64(_left); }

private:
    void Add(qint64 bytes)
    {
        _left += bytes;
        if (_whole)
            _whole->Add(bytes);
    }

    std::atomic<qint64> _left;
    MemoryBudget* _whole;
};

} // namespace Code
