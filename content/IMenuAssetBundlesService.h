#pragma once

#include "content/StoryCardConfig.h"
#include "platform/Task.h"
#include "story/model/Models.h"

#include <QImage>

#include <map>

namespace Code {

// By story. Null for one that isn't on the device yet.
using StoryCardConfigs = std::map<int, Shared<StoryCardConfig>>;

// The main menu's catalogue, when content comes in bundles.
class IMenuAssetBundlesService
{
public:
    virtual ~IMenuAssetBundlesService() = default;
    // Nothing without a catalogue; an entry that could not be loaded is empty.
    virtual Task<std::optional<std::vector<Shared<StoryCardConfig>>>> GetStoriesConfigs() = 0;
    // Of each published story what is known without the network. Nothing without a catalogue.
    virtual Task<std::optional<StoryCardConfigs>> GetKnownConfigs() = 0;
    // Fetches it when it is needed first. Null when it can't be had now.
    virtual Task<Shared<StoryCardConfig>> GetStoryConfig(int storyId) = 0;
    virtual std::vector<std::shared_ptr<const SeasonData>> GetSeasonDataArray(int storyId) const = 0;
    virtual QString GetStoryNameText(int storyId, const QString& locale) const = 0; // null when there is none
    virtual Task<QImage> LoadAssetAsync(QString key) = 0;
};

} // namespace Code
