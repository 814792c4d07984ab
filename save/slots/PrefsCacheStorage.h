#pragma once

#include "save/slots/IStoryModelCacheStorage.h"

#include <set>

namespace Code {

class Preferences;

// Among the device's preferences. Simple, but each change writes all of them.
class PrefsCacheStorage : public IStoryModelCacheStorage
{
public:
    void Construct(Preferences& preferences) { _preferences = &preferences; }

    std::optional<StoryModelCopy> LoadStoryModel(int storyId, int slotIndex) override;
    void SaveStoryModel(const StoryModelCopy& save) override;
    void Clear() override;

private:
    std::set<QString> LoadIndex() const;

    Preferences* _preferences = nullptr;
};

} // namespace Code
