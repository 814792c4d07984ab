#include "outfits/OutfitContainerService.h"

#include "content/IOutfitAssetBundlesService.h"
#include "core/ILocalizationManager.h"
#include "economy/IInGamePurchasesService.h"
#include "outfits/OutfitDtoService.h"
#include "outfits/OutfitModelService.h"
#include "platform/StopAfter.h"

#include <algorithm>
#include <ranges>

namespace Code {

namespace {

constexpr Seconds Patience = 5s; // of those who can go on without the lists
constexpr Seconds ShortestPause = 2s, LongestPause = 1min;

} // namespace

void OutfitContainerService::Construct(OutfitDtoService& dtoService, OutfitModelService& models,
    IInGamePurchasesService& purchases, ILocalizationManager& localization, IOutfitAssetBundlesService& bundles)
{
    _bundles = &bundles;
    _dtoService = &dtoService;
    _models = &models;
    _purchases = &purchases;
    _localization = &localization;
}

void OutfitContainerService::Initialize()
{
    _subscriptions += _models->Changed.Subscribe([this] { OutfitsUpdated(); });
    const auto readAgain = [this] {
        if (IsLoaded() || !_due.empty())
            LoadAnew();
    };
    _subscriptions += _localization->OnLocaleChanged.Subscribe([=](const QString&) { readAgain(); });
    _subscriptions += _bundles->MissingCame.Subscribe(readAgain);
}

void OutfitContainerService::BeginPlayer()
{
    std::exchange(_player, std::stop_source()).request_stop();
    _loading.Stop();
    _due.clear();
    _isOwnedKnown = false;
    OutfitsUpdated();
}

Task<> OutfitContainerService::LoadForMenu()
{
    LoadAnew();
    co_await Load();
}

void OutfitContainerService::LoadAnew()
{
    _due = {[this] { return _models->LoadOutfits(); }, [this] { return _models->LoadPacks(); },
        [this] { return FetchShopData(); }, [this] { return RefreshData(); }, [this] { return LoadWheelBoxAsync(); }};
    Forget(LoadDue(_loading.Restart()));
}

// Asks for every list until it has come. While the server answers nothing, only one of them is asked for at a time.
Task<> OutfitContainerService::LoadDue(std::stop_token stop)
{
    bool isAnswered = true;
    for (Seconds pause = ShortestPause; true;) {
        const auto due = _due.size();
        std::vector<Task<bool>> readings;
        for (size_t i = 0; i < (isAnswered ? due : 1); ++i)
            readings.push_back(_due[i]());
        auto answers = co_await Within(WhenAll(readings), stop);
        answers.resize(due);
        auto answer = answers.begin();
        std::erase_if(_due, [&answer](const auto&) { return *answer++; });
        if (_due.empty())
            co_return;
        const bool wasAnswered = std::exchange(isAnswered, _due.size() < due);
        if (isAnswered && !wasAnswered)
            continue;
        std::ranges::rotate(_due, _due.begin() + 1);
        co_await IsCancelled(DelayRealtime(pause, _pause.Restart()));
        ThrowIfStopped(stop);
        pause = std::min(2 * pause, LongestPause);
    }
}

Task<bool> OutfitContainerService::Load()
{
    _pause.Stop();
    co_await IsCancelled(WaitUntil([this] { return IsLoaded(); }, StopAfter(Patience, Life())));
    co_return IsLoaded();
}

Task<bool> OutfitContainerService::RefreshData()
{
    const auto player = _player.get_token();
    const auto ids = co_await _dtoService->GetOwnedOutfits();
    if (player.stop_requested())
        co_return false;
    if (!ids) { // the list of what was bought in the stories names outfits, too
        if (_purchases->IsTold() && !std::exchange(_isOwnedKnown, true))
            OutfitsUpdated();
        co_return false;
    }
    _isOwnedKnown = true;
    ReceiveOutfits(*ids); // maybe bought on another device
    co_return true;
}

Task<bool> OutfitContainerService::FetchShopData()
{
    return _models->LoadShopData();
}

Task<std::optional<std::vector<int>>> OutfitContainerService::FindUnwearable(std::vector<int> outfitIds)
{
    return _models->FindUnwearable(std::move(outfitIds));
}

Task<bool> OutfitContainerService::LoadWheelBoxAsync()
{
    auto boxes = co_await _dtoService->GetWheelBoxDto();
    if (boxes && !boxes->empty()) { // without one the last stays
        _boxIcon = boxes->front().img;
        const auto ids = boxes->front().items | std::views::transform(&WheelBoxDto::Item::id);
        _inBox = {ids.begin(), ids.end()};
    }
    co_return boxes.has_value();
}

void OutfitContainerService::ReceiveOutfits(std::vector<int> outfitIds)
{
    std::erase_if(outfitIds, [this](int id) { return !_purchases->AddOutfit(id); });
    OutfitsUpdated();
    std::set<int> stories;
    for (const int id : outfitIds)
        if (const auto outfit = GetOutfitModelById(id))
            stories.insert(outfit->StoryId);
    for (const int storyId : stories)
        OnReceivedNewOutfits(storyId);
}

bool OutfitContainerService::IsPurchased(int outfitId) const
{
    return _purchases->IsOutfitPurchased(outfitId);
}

bool OutfitContainerService::IsLoaded() const
{
    return _isOwnedKnown && _models->IsLoaded();
}

IOutfitContainerService::OutfitsByStory OutfitContainerService::GetAllOutfits() const
{
    return IsLoaded() ? _models->GetAllOutfitModels() : OutfitsByStory();
}

IOutfitContainerService::OutfitsByStory OutfitContainerService::Select(
    const std::function<bool(const CharacterOutfitModel&)>& isWanted) const
{
    OutfitsByStory selected;
    for (const auto& [id, story] : GetAllOutfits())
        for (const auto& outfit : story.Outfits)
            if (isWanted(*outfit)) {
                selected[id].StoryId = id;
                selected[id].Outfits.push_back(outfit);
            }
    return selected;
}

IOutfitContainerService::OutfitsByStory OutfitContainerService::GetAllPurchasedOutfits() const
{
    return Select([this](const auto& outfit) { return IsPurchased(outfit.Id); });
}

IOutfitContainerService::OutfitsByStory OutfitContainerService::GetAllShopOutfits() const
{
    return Select(
        [this](const auto& outfit) { return !IsPurchased(outfit.Id) && (outfit.IsShopEntity || outfit.IsPackEntity); });
}

IOutfitContainerService::OutfitsByStory OutfitContainerService::GetAllBoxOutfits() const
{
    return Select([this](const auto& outfit) {
        return !IsPurchased(outfit.Id) && !outfit.IsShopEntity && !outfit.IsPackEntity && _inBox.contains(outfit.Id);
    });
}

std::vector<Shared<CharacterOutfitModel>> OutfitContainerService::GetAllRemainingOutfitsFromBox() const
{
    std::vector<Shared<CharacterOutfitModel>> remaining;
    const auto isLeft = [this](const auto& outfit) { return !IsPurchased(outfit.Id) && _inBox.contains(outfit.Id); };
    for (const auto& [id, story] : Select(isLeft))
        std::ranges::copy(story.Outfits, std::back_inserter(remaining));
    return remaining;
}

bool OutfitContainerService::IsBoxWon() const
{
    return !_inBox.empty() && std::ranges::all_of(_inBox, [this](int id) { return IsPurchased(id); });
}

OrderedMap<int, Shared<PackWardrobeEntityModel>> OutfitContainerService::GetAllPackModels() const
{
    return _models->GetAllPackModels();
}

Shared<CharacterOutfitModel> OutfitContainerService::GetOutfitModelById(int id) const
{
    return _models->Find(id);
}

bool OutfitContainerService::HasPurchasedOutfitsForStory(int storyId) const
{
    return GetAllPurchasedOutfits().contains(storyId);
}

bool OutfitContainerService::HasPurchasedOutfitsForCharacter(int storyId, int characterId) const
{
    const auto purchased = GetAllPurchasedOutfits();
    const auto story = purchased.find(storyId);
    return story != purchased.end() && std::ranges::any_of(story->second.Outfits,
                                           [&](const auto& outfit) { return outfit->CharacterId == characterId; });
}

} // namespace Code
