#pragma once

#include "content/StoryCardConfig.h"
#include "platform/Event.h"
#include "platform/Task.h"
#include "story/model/Models.h"

#include <QImage>

namespace Code {

// The main menu's catalogue, when content comes in bundles.
class IMenuAssetBundlesService
{
public:
    virtual ~IMenuAssetBundlesService() = default;
    // Nothing without a catalogue; an entry that could not be loaded is empty.
    virtual Task<std::optional<std::vector<Shared<StoryCardConfig>>>> GetStoriesConfigs() = 0;
    virtual std::vector<std::shared_ptr<const SeasonData>> GetSeasonDataArray(int storyId) const = 0;
    virtual QString GetStoryNameText(int storyId, const QString& locale) const = 0; // null when there is none
    virtual Task<QImage> LoadAssetAsync(QString key) = 0;

    // Something that was asked for in vain can be had now.
    Event<> MissingCame;
};

} // namespace Code
