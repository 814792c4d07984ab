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
    // One of the four.
    virtual bool IsConspiratorFlagSet(const ConspiratorData& conspirator) const = 0;
    virtual Points GetAllConspiratorsPoints() const = 0;
    // What goes beyond the threshold, or below 0, is no difference.
    virtual bool CheckConspiratorsPointsAreDifferent(const Points& previous, const Points& actual) const = 0;
    virtual ConspiracyState GetConspiracyState() const = 0;
    virtual bool HasAnyNonZeroPoints() const = 0;
    // One of the four has too few cards again.
    virtual bool CheckConspiracyFailed() const = 0;
    // Four have enough.
    virtual bool CheckConspiracyHappened() const = 0;

    // These count at once; the tasks end when the chapter is saved too.
    virtual Task<> SetConspiracyFirstPointsReceivedState(int slideId) = 0;
    virtual Task<> SetConspiracyHappenedState(int slideId) = 0;
};

} // namespace Code
