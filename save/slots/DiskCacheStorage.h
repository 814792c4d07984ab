#pragma once

#include "save/slots/IStoryModelCacheStorage.h"

namespace Code {

// A file for each slot, in the application's data folder.
class DiskCacheStorage : public IStoryModelCacheStorage
{
public:
    DiskCacheStorage();
    explicit DiskCacheStorage(QString folder) : _folder(std::move(folder)) {}

    std::optional<StoryModelCopy> LoadStoryModel(int storyId, int slotIndex) override;
    void SaveStoryModel(const StoryModelCopy& save) override;
    void Clear() override;

private:
    QString GetSlotPath(int storyId, int slotIndex) const;

    QString _folder;
};

} // namespace Code
