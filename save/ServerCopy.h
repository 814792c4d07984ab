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

    // The server has answered a question that was asked at that time. Gives what counts now: the answer, with all that
    // was changed here since the last one. What left here before may be in the answer or still be missing there. But
    // where another device has changed the same since, that is newer: each save leaves a moment after the server was
    // asked what it has.
    T TakeAnswer(T answer, const T& now, Seconds askedAt)
    {
        // If the answer equals something that was sent, the server has that, and only later changes count as changes.
        // Else a player who has gone back to an earlier choice would seem to have changed nothing.
        const auto told = std::ranges::find(_sent, answer, &Sent::record);
        const bool isLastTryTold = _lastTry == answer;
        auto left = isLastTryTold ? std::ssize(_sent) : told == _sent.end() ? 0 : told - _sent.begin() + 1;
        while (!_sent.empty() && (left-- > 0 || _sent.front().at + SaveLanes::TimeUntilTold <= askedAt)) {
            _known = std::move(_sent.front().record);
            _sent.pop_front();
        }
        if (isLastTryTold) {
            _known = answer;
            _lastTry.reset();
        }
        const auto changedElsewhere = [&](const T& record) {
            return record == _known ? answer : Merged(answer, answer, Merged(record, _known, answer));
        };
        const auto& last = _lastTry ? *_lastTry : Latest();
        auto merged = Merged(changedElsewhere(last), last, now);
        for (auto& sent : _sent)
            sent.record = changedElsewhere(sent.record);
        if (_lastTry)
            _lastTry = changedElsewhere(*_lastTry);
        _known = std::move(answer);
        return merged;
    }
    // The player has just chosen what differs between `now` and `other`. That is a change also where the server has the
    // same: another device may have replaced it since.
    void NoteChoice(const T& now, const T& other)
    {
        const auto forget = [&](T& record) { record = Merged(other, now, record); };
        forget(_known);
        for (auto& sent : _sent)
            forget(sent.record);
        if (_lastTry)
            forget(*_lastTry);
    }
    // The record is about to leave. The server may get it even if no answer comes.
    void NoteSending(T record) { _lastTry = std::move(record); }
    // The server has taken it.
    void NoteSent(T record)
    {
        _sent.push_back({FrameLoop::Current().RealTime(), std::move(record)});
        _lastTry.reset();
    }

    // What has left without the server having confirmed it.
    const std::optional<T>& LastTry() const { return _lastTry; }
    const T& LastAnswer() const { return _known; }
    // What the server has by now, though its answers may not tell so yet.
    const T& Latest() const { return _sent.empty() ? _known : _sent.back().record; }
    bool MayTellMore() const { return !_sent.empty(); }
    // Whether something was sent so late that the answer to a question of that time may lack it.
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
    std::deque<Sent> _sent;
};

} // namespace Code
