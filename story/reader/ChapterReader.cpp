#include "story/reader/ChapterReader.h"

#include "save/ISlotsService.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/NavigationSlidesService.h"
#include "story/widgets/StatInfo.h"

#include <algorithm>

namespace Code {

namespace {

// The hero, or with an id someone else.
struct WornBy
{
    ISlotsService& slotsService;
    int storyId;
    int characterId;

    template <class Data>
    void Wear(int itemId, std::optional<Data> (ISlotsService::*getOwn)(int, bool),
        void (ISlotsService::*setOwn)(int, Data), std::optional<Data> (ISlotsService::*getOther)(int, int, bool),
        void (ISlotsService::*setOther)(int, int, Data)) const
    {
        auto data = (characterId == 0 ? (slotsService.*getOwn)(storyId, false)
                                      : (slotsService.*getOther)(storyId, characterId, false))
                        .value_or(Data());
        if constexpr (requires { data.CurrentCostumeId; })
            data.CurrentCostumeId = itemId;
        else
            data.CurrentId = itemId;
        characterId == 0 ? (slotsService.*setOwn)(storyId, data) : (slotsService.*setOther)(storyId, characterId, data);
    }
};

} // namespace

void ChapterReader::Construct(IGameplayService& gameplay, ISlotsService& slotsService, IRelationController& relations,
    NavigationSlidesService& navigation, ChoicesService& choices, ChapterProgressTracker& progress, StatsService& stats)
{
    _gameplay = &gameplay;
    _slotsService = &slotsService;
    _relations = &relations;
    _navigation = &navigation;
    _choices = &choices;
    _progress = &progress;
    _stats = &stats;
}

void ChapterReader::Begin()
{
    _slides.clear();
    for (const auto& slide : *_gameplay->slides())
        if (slide)
            _slides.try_emplace(slide->id, slide);
    if (_slides.empty())
        throw std::runtime_error("the chapter has no slides");
    _progress->Initialize(_slides);
    const int saved = _slotsService->GetLastSavedSlide(_gameplay->currentStoryId(), _gameplay->currentChapterId());
    // A place that the chapter no longer has isn't the first slide: that would overwrite it.
    Show(saved > 0 ? saved : _slides.begin()->first);
}

void ChapterReader::Show(int slideId)
{
    const auto found = _slides.find(slideId);
    if (found == _slides.end())
        throw std::runtime_error("there is no slide " + std::to_string(slideId));
    _slide = found->second;
    _slide->IsWardrobeChoice = WardrobeChoice().wardrobe_on;
    _gameplay->CurrentSlideId = slideId;
    ChooseNextSlide();
    if (!_slide->IsWardrobeChoice)
        _slotsService->SaveSlide(
            _gameplay->currentStoryId(), _gameplay->currentChapterId(), slideId, std::nullopt, true);
}

void ChapterReader::ChooseNextSlide()
{
    const auto* next = _navigation->CalcNextSlide(*_slide);
    _nextSlideId = next ? std::optional(next->id) : std::nullopt;
}

std::vector<ChoiceModel> ChapterReader::GetChoices() const
{
    return _choices->GetValidChoices(*_slide).value_or(std::vector<ChoiceModel>());
}

Task<bool> ChapterReader::GoOn()
{
    if (_slide->IsWardrobeChoice)
        ChooseNextSlide();
    std::vector<RelationChangeDto> changes;
    std::ranges::transform(_slide->relationChanges, std::back_inserter(changes), &LinearRelationModel::relation);
    co_await ApplyRelationChanges(std::move(changes), _slide->id);
    if (_slide->IsLastSlide())
        co_return false;
    if (!_nextSlideId)
        throw std::runtime_error("slide " + std::to_string(_slide->id) + " leads nowhere");
    Show(*_nextSlideId);
    co_return true;
}

Task<bool> ChapterReader::Choose(ChoiceModel choice)
{
    if (!_choices->IsChoicePurchased(choice) &&
        !co_await Pay(choice.currencyType, choice.price, choice.characterId, PurchaseObjectType::Choice, choice.id))
        co_return false;
    co_await ApplyRelationChanges(choice.relationChanges, choice.slide);
    Show(choice.slide);
    co_return true;
}

Task<bool> ChapterReader::Choose(ItemChoiceModel choice)
{
    if (!co_await Pay(choice.CurrencyType, choice.Price, choice.StatId, PurchaseObjectType::ItemChoice, choice.Id))
        co_return false;
    co_await ApplyRelationChanges(choice.RelationChanges, choice.Slide);
    Show(choice.Slide);
    co_return true;
}

Task<bool> ChapterReader::Pay(StoryCurrencyPanel::CurrencyType currency, std::optional<int> price,
    std::optional<int> characterId, PurchaseObjectType what, int id)
{
    if (price.value_or(0) == 0)
        co_return true;
    if (currency != StoryCurrencyPanel::CurrencyType::Stat)
        co_return Buy&& co_await Buy(what, id);
    const StatInfo stat(characterId, price, *_gameplay, *_stats, *_relations);
    if (stat.IsCanWrite)
        co_await _slotsService->ApplyRelationOperationToCharacterAsync(stat.StoryId, _gameplay->currentChapter(),
            _slide->id, stat.CharacterId, {}, -stat.PointsDeducted, RelationOperation::Sub, false, nullptr);
    co_return stat.IsCanWrite || stat.IsCanPass;
}

Task<> ChapterReader::ApplyRelationChanges(std::vector<RelationChangeDto> changes, int slideId)
{
    const int storyId = _gameplay->currentStoryId();
    const auto chapter = _gameplay->currentChapter();
    for (const auto& change : changes)
        co_await _slotsService->ApplyRelationOperationToCharacterAsync(storyId, chapter, slideId, change.charId,
            change.charName, change.points, RelationOperationUtils::ParseToEnum(change.operation), false, nullptr);
    if (!changes.empty())
        co_await _slotsService->SaveCurrentChapterAsync(storyId, chapter, slideId);
}

const WardrobeChoiceModel& ChapterReader::WardrobeChoice() const
{
    return _slide->characterWardrobe ? static_cast<const WardrobeChoiceModel&>(*_slide->characterWardrobe) : *_slide;
}

const std::vector<int>& ChapterReader::GetOfferedItems() const
{
    return OfferedOf(WardrobeChoice());
}

const std::vector<int>& ChapterReader::OfferedOf(const WardrobeChoiceModel& choice) const
{
    switch (choice.showInWardrobe) {
    case ShowInWardrobeEnum::HairStyle:
        return choice.hairstyles;
    case ShowInWardrobeEnum::Appearances:
        return choice.appearances;
    case ShowInWardrobeEnum::Accessories:
        return choice.accessories;
    case ShowInWardrobeEnum::Makeup:
        return choice.makeup;
    default:
        return choice.costumes;
    }
}

void ChapterReader::PutOn(int itemId)
{
    using Slots = ISlotsService;
    const WornBy who{
        *_slotsService, _gameplay->currentStoryId(), _slide->characterWardrobe ? _slide->characterWardrobe->id : 0};
    switch (WardrobeChoice().showInWardrobe) {
    case ShowInWardrobeEnum::HairStyle:
        return who.Wear(itemId, &Slots::GetSaveHairStyles, &Slots::SetHairStylesData,
            &Slots::GetCharacterSaveHairStyles, &Slots::SetCharacterHairStylesData);
    case ShowInWardrobeEnum::Appearances:
        return who.Wear(itemId, &Slots::GetSaveAppearances, &Slots::SetAppearancesData,
            &Slots::GetCharacterSaveAppearances, &Slots::SetCharacterAppearancesData);
    case ShowInWardrobeEnum::Accessories:
        return who.Wear(itemId, &Slots::GetSaveAccessories, &Slots::SetAccessoriesData,
            &Slots::GetCharacterSaveAccessories, &Slots::SetCharacterAccessoriesData);
    case ShowInWardrobeEnum::Makeup:
        return who.Wear(itemId, &Slots::GetSaveMakeup, &Slots::SetMakeupData, &Slots::GetCharacterSaveMakeup,
            &Slots::SetCharacterMakeupData);
    default:
        return who.Wear(itemId, &Slots::GetSaveCostumes, &Slots::SetCostumesData, &Slots::GetCharacterSaveCostumes,
            &Slots::SetCharacterCostumesData);
    }
}

} // namespace Code
