#pragma once

#include "save/StorySaveRecords.h"

namespace Code {

// A slot's save as the device keeps it.
struct StoryModelCopy : SaverSystem::StoryModel
{
    std::optional<bool> IsUnsent; // holds a change that the server hasn't confirmed

    // Names in camel case, without the members that are null.
    QByteArray ToText() const;
    // Nothing for a blank text and for a copy without a slot of its own.
    static std::optional<StoryModelCopy> FromText(QByteArrayView text);
};
BOOST_DESCRIBE_STRUCT(StoryModelCopy, (SaverSystem::StoryModel), (IsUnsent))

class IStoryModelCacheStorage
{
public:
    virtual ~IStoryModelCacheStorage() = default;
    virtual std::optional<StoryModelCopy> LoadStoryModel(int storyId, int slotIndex) = 0;
    // What can't be written is logged, and the last good copy stays.
    virtual void SaveStoryModel(const StoryModelCopy& save) = 0;
    virtual void Clear() = 0;
};

} // namespace Code
