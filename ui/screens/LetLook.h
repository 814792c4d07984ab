#pragma once

#include "platform/CanvasGroup.h"
#include "platform/FrameLoop.h"

namespace Code {

constexpr Seconds UntilPopupIsSeen = 0.4s, UntilOutOfTheDark = 0.6s;

// However long the frames are: it is drawn with the first, and what was tapped during the last comes with its end.
inline Task<> SeenFor(Seconds time, std::stop_token life)
{
    co_await NextFrame(life);
    co_await Delay(time, life);
    co_await NextFrame(life);
}

// What has only just come takes no taps yet: those that were meant for what was there before neither answer nor pay.
inline Task<> LetLook(CanvasGroup& group, Seconds time, std::stop_token life)
{
    group.SetInteractable(false);
    co_await SeenFor(time, life);
    group.SetInteractable(true);
}

// Part of a group, which takes them in its place.
inline Task<> LetLook(QQuickItem& item, Seconds time, std::stop_token life)
{
    item.setEnabled(false);
    co_await SeenFor(time, life);
    item.setEnabled(true);
}

} // namespace Code
