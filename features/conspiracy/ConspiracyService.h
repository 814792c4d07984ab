/*
 * Declares the rules of the card game as a service over relation points, with private helpers that
 * read points, pick conspirators and write. Construct stores plain addresses and nothing here
 * deletes them, so the objects behind them must outlive the service.
 */
#pragma once

#include "features/conspiracy/IConspiracyService.h"

namespace Code {

class ChapterSteps;
struct OpenStory;
class IRelationController;
class ISlotChapters;

class ConspiracyService : public IConspiracyService
{
public:
    // Both written to the flag relation and compared with it, so a changed value would no longer
    // match the marks in chapters saved before.
    static constexpr int CHARACTER_IS_CONSPIRATOR = 1;

    void Construct(const ConspiracyConfig& conspiracyConfig, const OpenStory& open,
        IRelationController& relationController, ISlotChapters& slotsService, ChapterSteps& steps);

    bool IsSupportedForCurrentStory() const override;
    int GetConspiratorPoints(const ConspiratorData& conspirator) const override;
    bool IsConspiratorFlagSet(const ConspiratorData& conspirator) const override;
    Points GetAllConspiratorsPoints() const override;
    bool CheckConspiratorsPointsAreDifferent(const Points& previous, const Points& actual) const override;
    ConspiracyState GetConspiracyState() const override;
    bool HasAnyNonZeroPoints() const override;
    bool CheckConspiracyFailed() const override;
    bool CheckConspiracyHappened() const override;
    Task<> SetConspiracyFirstPointsReceivedState(int slideId) override;
    Task<> SetConspiracyHappenedState(int slideId) override;

private:
    using Conspirators = std::vector<ConspiratorData>;

    int GetCharacterRelationPoints(const RelationData& character) const;
    bool HasEnoughPoints(const ConspiratorData& conspirator) const;
    // At most four: the first ones in the order of the config.
    Conspirators GetConspiratorsWithEnoughPoints() const;
    // All whose flag is set, in the order of the config, even if they aren't four.
    Conspirators GetConspiratorsWithFlags() const;
    Task<> SetCharacterRelation(int slideId, RelationData character, int points);
    // Ends after the chapter steps have been given the result of the save.
    Task<> SaveChapter(int slideId);

    const ConspiracyConfig* _conspiracyConfig = nullptr;
    const OpenStory* _open = nullptr;
    IRelationController* _relationController = nullptr;
    ISlotChapters* _slotsService = nullptr;
    ChapterSteps* _steps = nullptr;
};

} // namespace Code
