#pragma once

#include <algorithm>
#include <stdexcept>
#include <utility>
#include <vector>

namespace Code {

// Highest priority first, among equals first in, first out. For a handful of entries.
template <class T>
class PriorityQueue
{
public:
    int Count() const { return int(_priorityQueue.size()); }
    void Enqueue(T element, int priority) { _priorityQueue.push_back({std::move(element), priority}); }
    const T& Peek() const { return _priorityQueue[GetIndex()].Value; }
    T Dequeue()
    {
        const auto next = _priorityQueue.begin() + GetIndex();
        T value = std::move(next->Value);
        _priorityQueue.erase(next);
        return value;
    }

private:
    struct Item
    {
        T Value;
        int Priority;
    };
    size_t GetIndex() const
    {
        if (_priorityQueue.empty())
            throw std::logic_error("Priority queue is empty");
        return size_t(std::ranges::max_element(_priorityQueue, {}, &Item::Priority) - _priorityQueue.begin());
    }

    std::vector<Item> _priorityQueue;
};

} // namespace Code
