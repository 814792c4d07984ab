#include "platform/Task.h"

namespace Code::Details {

void TaskWaiters::WhenDone(std::function<void()> waiter)
{
    if (_first)
        _others.push_back(std::move(waiter));
    else
        _first = std::move(waiter);
}

void TaskWaiters::Tell()
{
    const auto first = std::exchange(_first, nullptr);
    const auto others = std::exchange(_others, {});
    if (first)
        first();
    for (const auto& waiter : others)
        waiter();
}

OwnersLife::OwnersLife(std::stop_token life) : _life(std::move(life)), _end(_life, End{*this}) {}

OwnersLife::~OwnersLife() = default;

std::function<void()> OwnersLife::BeginWait(std::coroutine_handle<> waiter)
{
    _waiter = std::make_shared<std::coroutine_handle<>>(waiter);
    return [waiter = _waiter] { GoOn(waiter); };
}

void OwnersLife::End::operator()() const
{
    if (const auto waiter = std::move(life._waiter))
        GoOn(waiter);
}

void OwnersLife::GoOn(const Waiter& waiter)
{
    if (const auto handle = std::exchange(*waiter, nullptr))
        handle.resume();
}

} // namespace Code::Details
