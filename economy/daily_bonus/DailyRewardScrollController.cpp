/*
 * Turns drags into a day position between yesterday and the last day. Init sets these bounds; a
 * drag moves the position directly, and its end starts a tween to a whole day. Both go through
 * Place, which clamps and notifies.
 */
#include "economy/daily_bonus/DailyRewardScrollController.h"

#include <cmath>

namespace Code {

namespace {

constexpr Seconds SnapDuration = 350ms;
constexpr double InertiaMultiplier = 0.5;
constexpr double ScrollShift = 150; // how far a flick leads at least

} // namespace

void DailyRewardScrollController::Awake()
{
    // A touch stops the tween, which would otherwise go on moving the position under the finger.
    _drags += _dragArea->Began.Subscribe([this](const Drag&) { _snapTween.Kill(); });
    _drags += _dragArea->Moved.Subscribe([this](const Drag& drag) { OnDrag(drag); });
    _drags += _dragArea->Ended.Subscribe([this](const Drag& drag) { OnEndDrag(drag); });
}

void DailyRewardScrollController::Init(int todayIndex, int totalItems)
{
    _first = std::max(0, todayIndex - 1);
    _last = totalItems - 1;
    _snapTween.Kill();
    Place(todayIndex);
}

void DailyRewardScrollController::Place(double position)
{
    _position = std::clamp(position, _first, _last);
    emit positionChanged();
}

void DailyRewardScrollController::OnDrag(const Drag& drag)
{
    Place(_position - drag.by.x() / Step);
}

void DailyRewardScrollController::OnEndDrag(const Drag& drag)
{
    const double flick = drag.speed.x() * FrameLoop::Frame.count() * InertiaMultiplier;
    // Moving left leads to later days. Let go at 4.1 with a flick of -400: the push gives 4.1 +
    // 150 / 303, about 4.6, which rounds to 5, and -400 / 303 rounds to -1, so it rests at 6 if
    // the calendar is that long.
    const double pushed = _position - std::clamp(flick, -1., 1.) * ScrollShift / Step;
    const double target =
        std::clamp(std::clamp(std::nearbyint(pushed), _first, _last) - std::nearbyint(flick / Step), _first, _last);
    _snapTween = Tween(_position, target, SnapDuration, [this](double position) { Place(position); }).Start(Life());
}

} // namespace Code
