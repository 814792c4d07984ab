#pragma once

#include "platform/FrameLoop.h"

#include <QWindow>

namespace Code {

// What the system does with the program: it sends it to the background, brings it back, ends it.
class AppLife : public QObject
{
    Q_OBJECT
public:
    // Told once at the start too (with false), and before the end (with true) if the game isn't paused already.
    Event<bool> PauseChanged;
    Event<bool> FocusChanged;
    Event<> Quitting;

    // The game is paused while its window is hidden or minimised, or the system has suspended it. When the machine has
    // slept, a pause is told afterwards, once all countdowns know of it, and its end at once.
    void Follow(QWindow& window);
    bool IsPaused() const { return _isAway; }

private:
    void Tell(bool& last, bool now, const Event<bool>& event);
    bool _isAway = false;
    const Subscription _pauses = PauseChanged.Subscribe([this](bool isPaused) { _isAway = isPaused; });
    bool _paused = true;
    bool _focused = false;
    Seconds _timeAsleep{};
    Subscription _waking;
};

} // namespace Code
