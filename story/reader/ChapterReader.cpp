/*
 * Leads the player through one chapter, slide by slide. Begin indexes the slides and shows the
 * saved or the first one; after that GoOn and Choose let ChapterSteps do its part and then call
 * Show, which sets the current slide and works out the next. The clothes methods read and write
 * the save slots for whoever the current slide is about, so they need a slide to be shown. Once a
 * save reports that the story was read on elsewhere, moving on throws until Begin is called again.
 */
#include "story/reader/ChapterReader.h"

#include "save/ISlotsService.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/NavigationSlidesService.h"

#include <algorithm>

namespace Code {

namespace {

// The saved data of the different kinds don't all name their current item alike, so the member is
// picked at compile time. It is returned by reference, because Wear assigns through it.
template <class Data>
auto& CurrentId(Data& data)
{
    if constexpr (requires { data.CurrentCostumeId; })
        return data.CurrentCostumeId;
    else
        return data.CurrentId;
}

// How the slots keep one kind of clothes: the hero's and somebody else's.
template <class Use>
void WithKind(ShowInWardrobeEnum kind, const Use& use)
{
    using Slots = ISlotsService;
    // Each case hands over four slot methods in a fixed order: read and write for the hero, then
    // read and write for another character. Callers name their lambda's parameters by that order.
    switch (kind) {
    case ShowInWardrobeEnum::HairStyle:
        return use(&Slots::GetSaveHairStyles, &Slots::SetHairStylesData, &Slots::GetCharacterSaveHairStyles,
            &Slots::SetCharacterHairStylesData);
    case ShowInWardrobeEnum::Appearances:
        return use(&Slots::GetSaveAppearances, &Slots::SetAppearancesData, &Slots::GetCharacterSaveAppearances,
            &Slots::SetCharacterAppearancesData);
    case ShowInWardrobeEnum::Accessories:
        return use(&Slots::GetSaveAccessories, &Slots::SetAccessoriesData, &Slots::GetCharacterSaveAccessories,
            &Slots::SetCharacterAccessoriesData);
    case ShowInWardrobeEnum::Makeup:
        return use(&Slots::GetSaveMakeup, &Slots::SetMakeupData, &Slots::GetCharacterSaveMakeup,
            &Slots::SetCharacterMakeupData);
    // Costumes come here, and so does any kind without a case of its own.
    default:
        return use(&Slots::GetSaveCostumes, &Slots::SetCostumesData, &Slots::GetCharacterSaveCostumes,
            &Slots::SetCharacterCostumesData);
    }
}

} // namespace

// The hero, or with an id someone else.
struct ChapterReader::WornBy
{
    ISlotsService& slotsService;
    int storyId;
    // 0 stands for the hero.
    int characterId;

    auto Read(auto get, auto getOther) const
    {
        return characterId == 0 ? (slotsService.*get)(storyId, false)
                                : (slotsService.*getOther)(storyId, characterId, false);
    }
    int Worn(auto get, auto getOther) const
    {
        const auto data = Read(get, getOther);
        // 0 means that nothing of this kind is worn, also when the slot has no data yet.
        return data ? CurrentId(*data) : 0;
    }
    void Wear(int itemId, auto get, auto set, auto getOther, auto setOther) const
    {
        auto data = Read(get, getOther);
        // The first item of its kind starts from fresh data. Otherwise the data that was read is
        // written back with only the current id changed.
        if (!data)
            data.emplace();
        CurrentId(*data) = itemId;
        characterId == 0 ? (slotsService.*set)(storyId, *data) : (slotsService.*setOther)(storyId, characterId, *data);
    }
};

void ChapterReader::Construct(IGameplayService& gameplay, ISlotsService& slotsService,
    NavigationSlidesService& navigation, ChoicesService& choices, ChapterProgressTracker& progress, ChapterSteps& steps)
{
    _gameplay = &gameplay;
    _slotsService = &slotsService;
    _navigation = &navigation;
    _choices = &choices;
    _progress = &progress;
    _steps = &steps;
    // Once set, the flag stays: a later save that goes well doesn't clear it.
    _saves = steps.Saved.Subscribe(
        [this](ChapterSaveResult result) { _isReadElsewhere |= result == ChapterSaveResult::ReadOnElsewhere; });
}

void ChapterReader::Begin()
{
    _slides.clear();
    // Null slides are left out, and of two slides with the same id the first one counts.
    for (const auto& slide : *_gameplay->slides())
        if (slide)
            _slides.try_emplace(slide->id, slide);
    if (_slides.empty())
        throw std::runtime_error("the chapter has no slides");
    _progress->Initialize(_slides);
    _steps->Begin();
    _isReadElsewhere = false;
    // Zero or less means that there is no saved place, and the chapter opens at the first entry of
    // _slides. A saved 57 that is no longer among the slides goes to Show as it is, which throws.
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
    // WardrobeChoice reads _slide, so the slide has to be set before this line. GoOn relies on the
    // flag later.
    _slide->IsWardrobeChoice = WardrobeChoice().wardrobe_on;
    _gameplay->CurrentSlideId = slideId;
    ChooseNextSlide();
    _steps->Show(_slide);
}

void ChapterReader::ChooseNextSlide()
{
    const auto* next = _navigation->CalcNextSlide(*_slide);
    // Empty when no slide follows. That isn't an error yet, as a last slide or one with choices
    // may have none; GoOn decides.
    _nextSlideId = next ? std::optional(next->id) : std::nullopt;
}

std::vector<ChoiceModel> ChapterReader::GetChoices() const
{
    return _choices->GetValidChoices(*_slide).value_or(std::vector<ChoiceModel>());
}

Task<bool> ChapterReader::GoOn()
{
    RequireStory();
    // The end of the chapter has no next slide, so this check comes before the one for a missing
    // id. False tells the caller that the chapter is over.
    if (_slide->IsLastSlide()) {
        co_await _steps->End();
        // Asked again because the result of a save may have come in during the await.
        RequireStory();
        co_return false;
    }
    // The player may have put something on since Show chose the next slide, so the choice is made
    // anew.
    if (_slide->IsWardrobeChoice)
        ChooseNextSlide();
    if (!_nextSlideId)
        throw std::runtime_error("slide " + std::to_string(_slide->id) + " leads nowhere");
    // The current slide stays in place until the step is done; if it throws, the reader hasn't
    // moved. Show takes the id by value, as it overwrites _nextSlideId itself.
    co_await _steps->Leave(*_nextSlideId);
    Show(*_nextSlideId);
    co_return true;
}

Task<Payment> ChapterReader::Choose(ChoiceModel choice)
{
    RequireStory();
    const auto payment = co_await _steps->Choose(choice);
    // Only a choice that is now owned leads on. With any other result the slide stays, and the
    // caller learns why from the payment.
    if (payment.Result == PaymentResult::Owned)
        Show(choice.slide);
    co_return payment;
}

Task<Payment> ChapterReader::Choose(ItemChoiceModel choice)
{
    RequireStory();
    const auto payment = co_await _steps->Choose(choice);
    if (payment.Result == PaymentResult::Owned)
        Show(choice.Slide);
    co_return payment;
}

void ChapterReader::RequireStory() const
{
    if (_isReadElsewhere)
        throw std::runtime_error("the story was read on elsewhere: open it anew");
}

const WardrobeChoiceModel& ChapterReader::WardrobeChoice() const
{
    // A slide is itself a wardrobe choice, the hero's. If it has a choice for another character,
    // that one takes its place. The reference points into the current slide, so it mustn't be kept
    // beyond the next Show.
    return _slide->characterWardrobe ? static_cast<const WardrobeChoiceModel&>(*_slide->characterWardrobe) : *_slide;
}

std::vector<ChapterReader::Clothes> ChapterReader::GetOfferedClothes() const
{
    using enum ShowInWardrobeEnum;
    const auto& choice = WardrobeChoice();
    // When all kinds are shown, they are offered in this order.
    const std::pair<ShowInWardrobeEnum, const std::vector<int>&> lists[] = {{Appearances, choice.appearances},
        {HairStyle, choice.hairstyles}, {Costumes, choice.costumes}, {Accessories, choice.accessories},
        {Makeup, choice.makeup}};
    std::vector<Clothes> offered;
    for (const auto& [kind, ids] : lists) {
        if (choice.showInWardrobe != kind && choice.showInWardrobe != All)
            continue;
        // What is worn comes first and isn't repeated. With 4, 7 and 9 on offer and 7 worn, the
        // result is 7, 4, 9; with 5 worn it is 5, 4, 7, 9. If the worn item is excluded, the list
        // comes in its own order. An empty list offers nothing, not even what is worn.
        const int worn = choice.exclude_current_wardrobe_item || ids.empty() ? 0 : Worn(kind);
        if (worn != 0)
            offered.push_back({kind, worn});
        for (const int id : ids)
            if (id != worn)
                offered.push_back({kind, id});
    }
    return offered;
}

int ChapterReader::Worn(ShowInWardrobeEnum kind) const
{
    int worn = 0;
    WithKind(kind, [&](auto get, auto, auto getOther, auto) { worn = Wearer().Worn(get, getOther); });
    return worn;
}

void ChapterReader::PutOn(Clothes clothes)
{
    // Writes to the slot only; the next slide isn't worked out again until GoOn.
    WithKind(clothes.kind, [&](auto get, auto set, auto getOther, auto setOther) {
        Wearer().Wear(clothes.id, get, set, getOther, setOther);
    });
}

ChapterReader::WornBy ChapterReader::Wearer() const
{
    // A slide with a wardrobe for character 12 gives 12, so the other characters' slot methods are
    // used; without one the id is 0, the hero's.
    return {*_slotsService, _gameplay->currentStoryId(), _slide->characterWardrobe ? _slide->characterWardrobe->id : 0};
}

} // namespace Code
