/*
 * Keeps the catalogue of story cards and loads a card when it is asked for. The coroutines wait
 * for CatalogueRead, then look in the catalogue; what they load is kept in _known under the
 * story's id. The plain getters look only there, so they have nothing for a story whose card
 * hasn't been loaded yet.
 */
#include "content/bundles/MenuAssetBundlesService.h"

namespace Code {

Task<> MenuAssetBundlesService::InitializeAsync()
{
    const auto catalogue = co_await LoadCatalogue<Catalog>();
    if (!catalogue)
        co_return;
    // Reached only after a successful read, so a failed one leaves the former catalogue in use.
    _catalogue = catalogue;
    SetAssets(catalogue);
}

Task<std::optional<std::vector<Shared<StoryCardConfig>>>> MenuAssetBundlesService::GetStoriesConfigs()
{
    co_await CatalogueRead();
    if (!_catalogue)
        co_return std::nullopt;
    std::vector<Task<Shared<StoryCardConfig>>> loading;
    for (const auto& [storyId, entry] : _catalogue->Configs)
        loading.push_back(GetStoryConfig(storyId));
    co_return co_await WhenAll(std::move(loading));
}

Task<std::optional<StoryCardConfigs>> MenuAssetBundlesService::GetKnownConfigs()
{
    co_await CatalogueRead();
    if (!_catalogue)
        co_return std::nullopt;
    std::map<int, Task<Shared<StoryCardConfig>>> loading;
    // Only cards on the device are loaded. Any other story gets the card already kept, or null,
    // but still has its place in the result.
    for (const auto& [storyId, entry] : _catalogue->Configs)
        loading.emplace(storyId, IsOnDevice(entry) ? GetStoryConfig(storyId) : Finished(FindConfig(storyId)));
    StoryCardConfigs known;
    for (const auto& [storyId, config] : loading)
        known[storyId] = co_await config;
    co_return known;
}

Task<Shared<StoryCardConfig>> MenuAssetBundlesService::GetStoryConfig(int storyId)
{
    co_await CatalogueRead();
    const auto entry = _catalogue ? _catalogue->Configs.Find(storyId) : std::nullopt;
    if (!entry)
        co_return nullptr;
    // Say version a is kept and the catalogue names b: if the load fails, a stays with its
    // version, so the next call tries b again.
    if (_known[storyId].Version != entry->Hash)
        if (const auto config = co_await LoadConfig<StoryCardConfig>(*entry))
            _known[storyId] = {entry->Hash, config};
    co_return FindConfig(storyId); // maybe the one before
}

Shared<StoryCardConfig> MenuAssetBundlesService::FindConfig(int storyId) const
{
    const auto found = _known.find(storyId);
    return found == _known.end() ? nullptr : found->second.Config;
}

std::vector<std::shared_ptr<const SeasonData>> MenuAssetBundlesService::GetSeasonDataArray(int storyId) const
{
    std::vector<std::shared_ptr<const SeasonData>> seasons;
    // Each pointer shares ownership of the whole config, so a season stays valid after a newer
    // card has replaced it in _known.
    if (const auto config = FindConfig(storyId))
        for (const auto& season : config->SeasonsData)
            seasons.emplace_back(config, &season);
    return seasons;
}

QString MenuAssetBundlesService::GetStoryNameText(int storyId, const QString& locale) const
{
    const auto config = FindConfig(storyId);
    return config ? config->GetStoryName(locale) : QString();
}

} // namespace Code
