#include "content/bundles/MenuAssetBundlesService.h"

namespace Code {

Task<> MenuAssetBundlesService::InitializeAsync()
{
    const auto catalogue = co_await LoadCatalogue<Catalog>();
    if (!catalogue)
        co_return;
    _configs = catalogue->Configs;
    SetAssets(catalogue->Assets, {&catalogue->Configs});
}

Task<std::optional<std::vector<Shared<StoryCardConfig>>>> MenuAssetBundlesService::GetStoriesConfigs()
{
    co_await CatalogueRead();
    if (!_configs) {
        Log::Error("There is no catalogue");
        co_return std::nullopt;
    }
    _storyCardConfigs = co_await LoadConfigs<StoryCardConfig>(*_configs);
    co_return _storyCardConfigs;
}

Shared<StoryCardConfig> MenuAssetBundlesService::FindConfig(int storyId) const
{
    const auto found =
        std::ranges::find_if(_storyCardConfigs, [&](const auto& config) { return config && config->Id == storyId; });
    return found == _storyCardConfigs.end() ? nullptr : *found;
}

std::vector<std::shared_ptr<const SeasonData>> MenuAssetBundlesService::GetSeasonDataArray(int storyId) const
{
    std::vector<std::shared_ptr<const SeasonData>> seasons;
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
