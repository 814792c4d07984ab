#pragma once

#include "features/conspiracy/ConspiracyService.h"

namespace Code {

// What the card game does on each slide, for readers without a screen. False when the chapter can't go on.
inline bool PlayCards(IConspiracyService& game, int slideId)
{
    if (!game.IsSupportedForCurrentStory())
        return true;
    const bool hasHappened = game.GetConspiracyState() == ConspiracyState::ConspiracyHappened;
    if (!hasHappened && game.CheckConspiracyHappened())
        Forget(game.SetConspiracyHappenedState(slideId));
    else if (game.GetConspiracyState() == ConspiracyState::Initial && game.HasAnyNonZeroPoints())
        Forget(game.SetConspiracyFirstPointsReceivedState(slideId));
    return !game.CheckConspiracyFailed();
}

} // namespace Code
