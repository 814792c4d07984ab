#pragma once

#include "economy/CurrencyType.h"
#include "platform/Task.h"
#include "story/gameplay/ChapterProgressTracker.h"

namespace Code {

class ChoicesService;
class IGameplayService;
class IRelationController;
class ISlotsService;
class NavigationSlidesService;
class StatsService;

// Plays the open chapter by the rules of the story screen, without one: for developers and tests.
class ChapterReader
{
public:
    void Construct(IGameplayService& gameplay, ISlotsService& slotsService, IRelationController& relations,
        NavigationSlidesService& navigation, ChoicesService& choices, ChapterProgressTracker& progress,
        StatsService& stats);

    // Buys a choice with the account's currency; false when that fails. Without it nothing can be bought.
    std::function<Task<bool>(PurchaseObjectType what, int id)> Buy;

    // At the slide where the chapter was left, else at the first.
    void Begin();
    const SlideModel& Slide() const { return *_slide; }
    // Empty where a tap leads on.
    std::vector<ChoiceModel> GetChoices() const;
    int GetPassRate() { return _progress->GetPassRate(*_slide); }

    // What a tap does: the slide's relation changes, then the slide that was chosen when this one was shown. On a
    // wardrobe choice it closes the wardrobe, and the next slide depends on what was put on. False at the chapter's
    // end.
    Task<bool> GoOn();
    // False when the price can't be paid.
    Task<bool> Choose(ChoiceModel choice);
    Task<bool> Choose(ItemChoiceModel choice);
    // The ids that the slide's wardrobe choice offers, if it names any.
    const std::vector<int>& GetOfferedItems() const;
    void PutOn(int itemId);

private:
    const WardrobeChoiceModel& WardrobeChoice() const;
    const std::vector<int>& OfferedOf(const WardrobeChoiceModel& choice) const;
    void Show(int slideId);
    void ChooseNextSlide();
    Task<> ApplyRelationChanges(std::vector<RelationChangeDto> changes, int slideId);
    Task<bool> Pay(StoryCurrencyPanel::CurrencyType currency, std::optional<int> price, std::optional<int> characterId,
        PurchaseObjectType what, int id);

    IGameplayService* _gameplay = nullptr;
    ISlotsService* _slotsService = nullptr;
    IRelationController* _relations = nullptr;
    NavigationSlidesService* _navigation = nullptr;
    ChoicesService* _choices = nullptr;
    ChapterProgressTracker* _progress = nullptr;
    StatsService* _stats = nullptr;

    ChapterProgressTracker::SlidesById _slides;
    std::shared_ptr<SlideModel> _slide;
    std::optional<int> _nextSlideId;
};

} // namespace Code
