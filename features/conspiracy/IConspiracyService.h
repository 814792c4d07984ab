#pragma once

#include "features/conspiracy/ConspiracyConfig.h"
#include "platform/Task.h"

#include <map>

namespace Code {

enum class ConspiracyState
{
    Initial = 0,
    FirstPointsReceived = 1,
    ConspiracyHappened = 2
};

// The rules of the card game. It remembers nothing: its state, the cards and the marks of those who joined are relation
// points of the open chapter, saved, reset and asked for like all others.
class IConspiracyService
{
public:
    using Points = std::map<int, int>; // by the character that holds them
    static constexpr size_t ConspiratorsNeeded = 4;

    virtual ~IConspiracyService() = default;

    virtual bool IsSupportedForCurrentStory() const = 0;
    virtual int GetConspiratorPoints(const ConspiratorData& conspirator) const = 0;
    // Whether they are one of the four who joined.
    virtual bool IsConspiratorFlagSet(const ConspiratorData& conspirator) const = 0;
    virtual Points GetAllConspiratorsPoints() const = 0;
    // Points above the threshold, or below 0, make no difference.
    virtual bool CheckConspiratorsPointsAreDifferent(const Points& previous, const Points& actual) const = 0;
    virtual ConspiracyState GetConspiracyState() const = 0;
    virtual bool HasAnyNonZeroPoints() const = 0;
    // Whether one of the four who joined has too few cards again.
    virtual bool CheckConspiracyFailed() const = 0;
    // Whether four have enough cards.
    virtual bool CheckConspiracyHappened() const = 0;

    // Both states count at once; the tasks end when the chapter is saved, too.
    virtual Task<> SetConspiracyFirstPointsReceivedState(int slideId) = 0;
    virtual Task<> SetConspiracyHappenedState(int slideId) = 0;
};

} // namespace Code
