#pragma once

#include "economy/CurrencyRecords.h"
#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Task.h"

namespace Code {

class ChapterBonuses;
class ChaptersModelsStorage;
class IPopupBuilderService;
class IPromotionTriggerService;
class IScenes;
class Interruptions;
class SignalBus;
class StoriesModelsStorage;

// Congratulates on a story's first chapter and on a season's last one, as soon as their bonus has come: at the
// chapter's end, or in the menu when the player has left by then.
class ChapterMilestones : public IInitializable
{
public:
    void Construct(ChapterBonuses& bonuses, ChaptersModelsStorage& chapters, StoriesModelsStorage& stories,
        SignalBus& signalBus, IScenes* scenes, IPopupBuilderService* popups, Interruptions* interruptions,
        IPromotionTriggerService* promotionTriggers);
    void Initialize() override;

private:
    struct Milestone
    {
        int StoryId = 0;
        int ChapterId = 0;
        AccrualEndOfChapterBonusModel Bonus{};
    };

    bool IsPlayerThere() const;
    void TellAll();
    Task<> Tell(Milestone milestone);
    bool EndsSeason(int storyId, int chapterId) const;
    Task<> CreateFirstChapterCompletedPopup(int storyId, int donutsBonus);
    Task<> CreateSeasonCompletedPopup(int donutsBonus);

    ChapterBonuses* _bonuses = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    StoriesModelsStorage* _stories = nullptr;
    SignalBus* _signalBus = nullptr;
    IScenes* _scenes = nullptr;
    IPopupBuilderService* _popups = nullptr;
    Interruptions* _interruptions = nullptr;
    IPromotionTriggerService* _promotionTriggers = nullptr;

    std::vector<Milestone> _untold;
    bool _isMenuOpen = false;
    Subscriptions _subscriptions;
};

} // namespace Code
