/*
 * Declares the service for story cards, which loads them by a catalogue and keeps the last one it
 * got of each story, so that the const getters can answer at once.
 */
#pragma once

#include "content/IMenuAssetBundlesService.h"
#include "content/bundles/BaseAssetBundlesService.h"

namespace Code {

// The cards of the stories.
class MenuAssetBundlesService : public BaseAssetBundlesService, public IMenuAssetBundlesService
{
public:
    MenuAssetBundlesService() : BaseAssetBundlesService("MenuAssetBundlesService", "MainMenu", "menu_assets_catalog") {}
    Task<std::optional<std::vector<Shared<StoryCardConfig>>>> GetStoriesConfigs() override;
    Task<std::optional<StoryCardConfigs>> GetKnownConfigs() override;
    Task<Shared<StoryCardConfig>> GetStoryConfig(int storyId) override;
    std::vector<std::shared_ptr<const SeasonData>> GetSeasonDataArray(int storyId) const override;
    QString GetStoryNameText(int storyId, const QString& locale) const override;
    Task<QImage> LoadAssetAsync(QString key) override { return LoadPicture(std::move(key), AssetsGroups::MainMenu); }

protected:
    Task<> InitializeAsync() override;

private:
    // A card and the catalogue hash it was loaded under. Both stay empty until a first load
    // succeeds.
    struct Known
    {
        QString Version{};
        Shared<StoryCardConfig> Config{};
    };
    // Null when no card was loaded yet; it starts no load itself.
    Shared<StoryCardConfig> FindConfig(int storyId) const;

    Shared<Catalog> _catalogue;
    std::map<int, Known> _known;
};

} // namespace Code
