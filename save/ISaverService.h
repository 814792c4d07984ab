#pragma once

#include "save/StoriesProgress.h"
#include "save/StorySaveRecords.h"
#include "save/UserGameData.h"

namespace Code {

// A save or a load that the server didn't confirm. It never means that nothing is saved there.
struct SaveError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// The player's saves on the game server. Everything asynchronous throws SaveError when no good answer came, unless it
// says otherwise, and runs to its end even when nobody waits for it any more.
class ISaverService
{
public:
    virtual ~ISaverService() = default;

    // Progress of all slots and global game data. What was set here and not yet saved stays.
    virtual Task<> UpdateSaveData() = 0;
    // Reports at each start of the main menu; failures are only logged.
    virtual Task<> CheckAppVersion() = 0;
    virtual Task<> CheckAppMetricaDeviceId() = 0;
    virtual Task<> DeleteProfile() = 0;
    // None: the server has answered that it has no save of that slot.
    virtual Task<Optional<SaverSystem::StoryModel>> LoadStoryModelAsync(int storyId, int slotIndex) = 0;
    // Sent as it is when its turn comes.
    virtual Task<> SaveStoryModelAsync(StorySave storyModel) = 0;
    virtual Task<> SaveGameData() = 0;
    virtual Task<> CopyGameData(int storyId, int oldSlot, int newSlot) = 0;
    // Moves saves out of the slot 0 of old subscribers; a failure is only logged.
    virtual Task<> MigrateSaveData() = 0;
    // Another player: forgets what the last one has.
    virtual void Clear() = 0;

    // The global game data. Nothing is sent before the next SaveGameData.
    virtual void SetCostumesData(int storyId, CostumesSaveData saveData) = 0;
    virtual void SetHairStylesData(int storyId, HairStylesSaveData saveData) = 0;
    virtual void SetAccessoriesData(int storyId, AccessoriesSaveData saveData) = 0;
    virtual void SetAppearancesData(int storyId, AppearancesSaveData saveData) = 0;
    virtual void SetMakeupData(int storyId, MakeupSaveData saveData) = 0;
    virtual void SetCharacterCostumesData(int storyId, int characterId, CostumesSaveData saveData) = 0;
    virtual void SetCharacterHairStylesData(int storyId, int characterId, HairStylesSaveData saveData) = 0;
    virtual void SetCharacterAccessoriesData(int storyId, int characterId, AccessoriesSaveData saveData) = 0;
    virtual void SetCharacterAppearancesData(int storyId, int characterId, AppearancesSaveData saveData) = 0;
    virtual void SetCharacterMakeupData(int storyId, int characterId, MakeupSaveData saveData) = 0;

    virtual bool HasWardrobeSaveData(int storyId) const = 0;
    virtual std::optional<CostumesSaveData> GetSaveCostumes(int storyId) const = 0;
    virtual std::optional<HairStylesSaveData> GetSaveHairStyles(int storyId) const = 0;
    virtual std::optional<AccessoriesSaveData> GetSaveAccessories(int storyId) const = 0;
    virtual std::optional<AppearancesSaveData> GetSaveAppearances(int storyId) const = 0;
    virtual std::optional<MakeupSaveData> GetSaveMakeup(int storyId) const = 0;
    virtual std::optional<CostumesSaveData> GetCharacterSaveCostumes(int storyId, int characterId) const = 0;
    virtual std::optional<HairStylesSaveData> GetCharacterSaveHairStyles(int storyId, int characterId) const = 0;
    virtual std::optional<AccessoriesSaveData> GetCharacterSaveAccessories(int storyId, int characterId) const = 0;
    virtual std::optional<AppearancesSaveData> GetCharacterSaveAppearances(int storyId, int characterId) const = 0;
    virtual std::optional<MakeupSaveData> GetCharacterSaveMakeup(int storyId, int characterId) const = 0;

    virtual StoryFlagsData GetStoryFlagsData(int storyId) const = 0;
    virtual Task<> SaveStoryFlagsData(int storyId, StoryFlagsData data) = 0;

    // Empty before the first refresh.
    virtual UserStoriesProgressCache& GetUserStoriesProgressData() = 0;
};

} // namespace Code
