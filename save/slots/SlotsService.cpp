#include "save/slots/SlotsService.h"

namespace Code {

void SlotsService::Construct(SlotsProgress& progress, const ActiveSlots& active, ShownSlots& shown,
    SlotPurchaseService& purchases, SlotsWardrobe& wardrobe, SlotChapters& chapters, StoryModelCache& cache,
    ISaverService& saver)
{
    _progress = &progress;
    _active = &active;
    _shown = &shown;
    _purchases = &purchases;
    _wardrobe = &wardrobe;
    _chapters = &chapters;
    _cache = &cache;
    _saver = &saver;
}

void SlotsService::Initialize()
{
    _countChanges = _shown->CountOutdated.Subscribe([this] { OnSlotModelsCacheCleared(); });
    _selections = _shown->Selected.Subscribe([this](StorySlot slot) { SlotSelected(slot); });
    _learning = _shown->Learned.Subscribe([this](int storyId) { StoryLearned(storyId); });
}

Task<Optional<StorySave>> SlotsService::LoadUserStoryGameDataAsync(StorySlot slot)
{
    co_await _chapters->UntilRegistered();
    if (!_progress->Stories().Find(slot))
        co_return Optional<StorySave>();
    co_await _cache->Load(slot);
    const auto save = _cache->Find(slot); // also one that the server has refused
    co_return save ? Optional(save) : Optional<StorySave>();
}

// Both are saved at once: the device keeps what is on its way, so neither has to wait for the other.
Task<> SlotsService::SaveStoryAndGameData(StorySlot slot)
{
    const auto saving = _cache->Save(slot);
    if (saving.IsFailed())
        co_await saving;
    co_await WhenAll(std::vector{saving, _saver->SaveGameData()});
}

QString SlotsService::GetHeroName(StorySlot slot)
{
    const auto save = _cache->Find(slot);
    return save && save->GameData ? save->GameData->heroName.trimmed() : QString();
}

Task<> SlotsService::SaveHeroNameAsync(StorySlot slot, QString name)
{
    _cache->Get(slot); // throws while it is being loaded: the change would be lost
    _cache->Change(slot, [&](auto& data) { data.heroName = name; });
    co_await _cache->Save(slot);
}

Task<> SlotsService::SaveStatsDataForStoryAsync(StorySlot slot, StatsCostumesDataChapters statsCostumeData)
{
    _cache->Get(slot);
    _cache->Change(slot, [&](auto& data) { data.statsCostumes = statsCostumeData; });
    co_await _cache->Save(slot);
}

Task<> SlotsService::SaveWardrobeCharactersOrder(StorySlot slot, std::vector<int> saveData)
{
    _cache->Get(slot);
    _cache->Change(slot, [&](auto& data) { data.wardrobeCharactersOrder = saveData; });
    co_await SaveStoryAndGameData(slot);
}

Task<> SlotsService::SaveChaptersEquippedItemsData(StorySlot slot, ChaptersEquippedItemsData chaptersEquippedItems)
{
    SetChaptersEquippedItemsData(slot, std::move(chaptersEquippedItems));
    co_await SaveStoryAndGameData(slot);
}

} // namespace Code
