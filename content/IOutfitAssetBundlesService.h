#pragma once

#include "content/OutfitConfigs.h"
#include "platform/Event.h"
#include "platform/Task.h"
#include "story/model/Models.h"

#include <QImage>

#include <map>

namespace Code {

// The outfits' catalogue, when content comes in bundles.
class IOutfitAssetBundlesService
{
public:
    virtual ~IOutfitAssetBundlesService() = default;
    // Nothing without a catalogue; an entry that could not be loaded is empty.
    virtual Task<std::optional<std::vector<Shared<OutfitSetConfig>>>> GetOutfitSetConfigs() = 0;
    virtual Task<std::optional<std::vector<Shared<OutfitPackConfig>>>> GetOutfitPackConfigs() = 0;
    // Of each published outfit the address of its record, which comes when somebody needs it. Nothing without a
    // catalogue.
    virtual Task<std::optional<std::map<int, QString>>> GetPublishedSets() = 0;
    virtual Task<Shared<OutfitSetConfig>> GetSetConfig(QString address) = 0; // null when it can't be had now
    // No larger than it takes to fill that room. Nobody keeps it: a gallery has hundreds.
    virtual Task<QImage> LoadAssetAsync(QString key, QSize shown = {}) = 0;

    // Something that was asked for in vain can be had now.
    Event<> MissingCame;
};

} // namespace Code
