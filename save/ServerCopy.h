#pragma once

#include "platform/FrameLoop.h"
#include "save/ApplyChanges.h"
#include "save/SaveLanes.h"

#include <deque>

namespace Code {

// What the server has of a record that other devices write too.
template <class T>
class ServerCopy
{
public:
    explicit ServerCopy(T known = {}) : _known(std::move(known)) {}

    // What counts now: the answer, with what was changed here since the last reading. What was sent only just before
    // the server was asked is such a change too, as it may not tell of it yet.
    T IsRead(T answer, const T& now, Seconds askedAt)
    {
        // An answer may tell of it already. Then only what was changed since counts as a change: somebody may have gone
        // back to what they had before.
        const auto told = std::ranges::find(_sent, answer, &Sent::record);
        const bool isLastTryTold = _lastTry == answer;
        auto left = isLastTryTold ? std::ssize(_sent) : told == _sent.end() ? 0 : told - _sent.begin() + 1;
        while (!_sent.empty() && (left-- > 0 || _sent.front().at + SaveLanes::TimeUntilTold <= askedAt)) {
            _known = std::move(_sent.front().record);
            _sent.pop_front();
        }
        if (isLastTryTold)
            _known = answer;
        // From now on it is another device that has gone back to the same.
        if (isLastTryTold || (_isLastTryTaken && _sent.empty()))
            _lastTry.reset();
        auto merged = Merged(answer, _known, now);
        for (auto& sent : _sent)
            sent.record = Merged(answer, _known, sent.record);
        _known = std::move(answer);
        return merged;
    }
    // What differs between these was chosen just now: it is a change, also where the server has it already.
    void NoteChoice(const T& now, const T& other)
    {
        const auto forget = [&](T& record) { record = Merged(other, now, record); };
        forget(_known);
        for (auto& sent : _sent)
            forget(sent.record);
    }
    // It may arrive though nobody hears of that.
    void NoteSending(T record)
    {
        _lastTry = std::move(record);
        _isLastTryTaken = false;
    }
    void NoteSent(T record)
    {
        _sent.push_back({FrameLoop::Current().RealTime(), std::move(record)});
        _isLastTryTaken = true;
    }

    const std::optional<T>& LastTry() const { return _lastTry; }
    const T& LastAnswer() const { return _known; }
    // What it has, also when it doesn't tell so yet.
    const T& Latest() const { return _sent.empty() ? _known : _sent.back().record; }
    bool MayTellMore() const { return !_sent.empty(); }
    // Whether what it had was sent too late for an answer to a question of then.
    bool MayLack(Seconds askedAt) const
    {
        return !_sent.empty() && _sent.back().at + SaveLanes::TimeUntilTold > askedAt;
    }

private:
    struct Sent
    {
        Seconds at;
        T record;
    };
    T _known;
    std::optional<T> _lastTry;
    bool _isLastTryTaken = false;
    std::deque<Sent> _sent;
};

} // namespace Code
