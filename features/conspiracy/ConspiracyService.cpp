/*
 * Answers the questions of the card game from relation points and writes its results back as such
 * points. The checks build on one another: a conspirator's points are held against the threshold,
 * those who pass form a list, and the size of that list tells whether the conspiracy happened. The
 * two setters write through the slot service, save the chapter and hand the result to the chapter
 * steps. Construct has to run first, as the other methods use the pointers it stores.
 */
#include "features/conspiracy/ConspiracyService.h"

#include "platform/Log.h"
#include "save/ISlotChapters.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

void ConspiracyService::Construct(const ConspiracyConfig& conspiracyConfig, const OpenStory& open,
    IRelationController& relationController, ISlotChapters& slotsService, ChapterSteps& steps)
{
    _conspiracyConfig = &conspiracyConfig;
    _open = &open;
    _relationController = &relationController;
    _slotsService = &slotsService;
    _steps = &steps;
}

bool ConspiracyService::IsSupportedForCurrentStory() const
{
    return _open->currentStoryId() == _conspiracyConfig->StoryId;
}

int ConspiracyService::GetCharacterRelationPoints(const RelationData& character) const
{
    // The chapter is read from _open at each call, so the answers follow the story when another
    // chapter becomes the current one.
    return _relationController->GetRelationsWithCharacter(_open->currentChapterId, character.CharacterId);
}

int ConspiracyService::GetConspiratorPoints(const ConspiratorData& conspirator) const
{
    return GetCharacterRelationPoints(conspirator.PointsCharacterRelation);
}

bool ConspiracyService::IsConspiratorFlagSet(const ConspiratorData& conspirator) const
{
    // Only the exact value 1 counts as the mark; 0, 2 or a negative number means that they haven't
    // joined.
    return GetCharacterRelationPoints(conspirator.ConspiratorFlagCharacterRelation) == CHARACTER_IS_CONSPIRATOR;
}

IConspiracyService::Points ConspiracyService::GetAllConspiratorsPoints() const
{
    Points points;
    for (const auto& conspirator : _conspiracyConfig->Conspirators)
        points[conspirator.PointsCharacterRelation.CharacterId] = GetConspiratorPoints(conspirator);
    return points;
}

bool ConspiracyService::CheckConspiratorsPointsAreDifferent(const Points& previous, const Points& actual) const
{
    // With a threshold of 5, a step from 5 to 7 compares 5 with 5 and is no change, while 4 to 7
    // compares 4 with 5 and is one.
    const auto cards = [this](int points) { return std::clamp(points, 0, _conspiracyConfig->ThresholdPointsValue); };
    return std::ranges::any_of(actual, [&](const auto& entry) {
        const auto before = previous.find(entry.first);
        return cards(entry.second) != (before == previous.end() ? 0 : cards(before->second));
    });
}

ConspiracyState ConspiracyService::GetConspiracyState() const
{
    const auto& holder = _conspiracyConfig->StateCharacterRelation;
    const int value = GetCharacterRelationPoints(holder);
    // The range is tested before the cast, so callers get one of the three named states. Anything
    // else is logged and read as Initial.
    if (value >= int(ConspiracyState::Initial) && value <= int(ConspiracyState::ConspiracyHappened))
        return ConspiracyState(value);
    Log::Error(QString("Unknown points value %1 for %2! ").arg(value).arg(holder.CharacterId));
    return ConspiracyState::Initial;
}

bool ConspiracyService::HasAnyNonZeroPoints() const
{
    return std::ranges::any_of(GetAllConspiratorsPoints(), [](const auto& entry) { return entry.second > 0; });
}

bool ConspiracyService::HasEnoughPoints(const ConspiratorData& conspirator) const
{
    return GetConspiratorPoints(conspirator) >= _conspiracyConfig->ThresholdPointsValue;
}

ConspiracyService::Conspirators ConspiracyService::GetConspiratorsWithFlags() const
{
    Conspirators joined;
    std::ranges::copy_if(_conspiracyConfig->Conspirators, std::back_inserter(joined),
        [this](const auto& one) { return IsConspiratorFlagSet(one); });
    // A wrong number is logged, but the list is returned as it is.
    if (joined.size() != ConspiratorsNeeded)
        Log::Error("The number of conspirators must be 4!");
    return joined;
}

bool ConspiracyService::CheckConspiracyFailed() const
{
    // The state is tested first, so the flags are read, and their number is checked, only once the
    // conspiracy has happened.
    return GetConspiracyState() == ConspiracyState::ConspiracyHappened &&
           !std::ranges::all_of(GetConspiratorsWithFlags(), [this](const auto& one) { return HasEnoughPoints(one); });
}

ConspiracyService::Conspirators ConspiracyService::GetConspiratorsWithEnoughPoints() const
{
    Conspirators ready;
    for (const auto& conspirator : _conspiracyConfig->Conspirators)
        if (ready.size() < ConspiratorsNeeded && HasEnoughPoints(conspirator))
            ready.push_back(conspirator);
    return ready;
}

bool ConspiracyService::CheckConspiracyHappened() const
{
    // The list stops growing at four, so equality means "four or more": with six ready it still
    // holds four.
    return GetConspiratorsWithEnoughPoints().size() == ConspiratorsNeeded;
}

Task<> ConspiracyService::SetConspiracyFirstPointsReceivedState(int slideId)
{
    co_await SetCharacterRelation(
        slideId, _conspiracyConfig->StateCharacterRelation, int(ConspiracyState::FirstPointsReceived));
    co_await SaveChapter(slideId);
}

Task<> ConspiracyService::SetConspiracyHappenedState(int slideId)
{
    // The list holds copies and is made before the first co_await, so the same four are marked
    // even if points change meanwhile.
    const auto ready = GetConspiratorsWithEnoughPoints();
    if (ready.size() < ConspiratorsNeeded) {
        Log::Error("Should be 4 conspirators!");
        co_return;
    }
    for (const auto& conspirator : ready)
        co_await SetCharacterRelation(slideId, conspirator.ConspiratorFlagCharacterRelation, CHARACTER_IS_CONSPIRATOR);
    // Written after the four flags, because CheckConspiracyFailed relies on them as soon as this
    // state is set.
    co_await SetCharacterRelation(
        slideId, _conspiracyConfig->StateCharacterRelation, int(ConspiracyState::ConspiracyHappened));
    co_await SaveChapter(slideId);
}

Task<> ConspiracyService::SetCharacterRelation(int slideId, RelationData character, int points)
{
    return _slotsService->ApplyRelationOperationToCharacterAsync(_open->Slot(), _open->currentChapter, slideId,
        character.CharacterId, character.CharacterName, points, RelationOperation::Set, false, nullptr);
}

Task<> ConspiracyService::SaveChapter(int slideId)
{
    // The save is awaited first, since its result is what the chapter steps are given.
    _steps->Saved(co_await _slotsService->SaveCurrentChapterAsync(_open->Slot(), _open->currentChapter, slideId));
}

} // namespace Code
