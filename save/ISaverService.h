#pragma once

#include "core/Optional.h"
#include "platform/Event.h"
#include "save/SaveError.h"
#include "save/StoriesProgress.h"
#include "save/StorySaveRecords.h"
#include "save/UserGameData.h"

namespace Code {

// The player's saves on the game server. Everything asynchronous throws SaveError when no good answer came, unless it
// says otherwise, and runs to its end even when nobody waits for it any more.
class ISaverService
{
public:
    virtual ~ISaverService() = default;

    // The list of all slots is as the server has it now, with the global game data.
    Event<> ListRead;
    // Reads the progress of all slots and the global game data. What was changed here and isn't saved yet stays.
    virtual Task<> UpdateSaveData() = 0;
    // The same, unless that was done a moment ago and nothing was saved since.
    virtual Task<> RenewSaveData() = 0;
    // Reads only how many slots are open and what the next ones cost, at once, whatever else is under way: somebody is
    // buying one. Throws also when the server doesn't tell of that story.
    virtual Task<> CountSlots(int storyId) = 0;
    // The subscription has changed: until the server is asked again, nobody knows how many are open.
    virtual void OutdateCount() = 0;
    virtual bool IsCountOutdated() const = 0;
    // On the server, and then with all that the device keeps of the player.
    virtual Task<> DeleteProfile() = 0;
    // None: the server has answered that it has no save of that slot.
    virtual Task<SavedAnswer<Optional<SaverSystem::StoryModel>>> LoadStoryModelAsync(
        StorySlot slot, Question question) = 0;
    // See SendChange.
    virtual Task<bool> SaveStoryModelAsync(StorySave storyModel, SaveAttempt attempt) = 0;
    // Merged with what other devices have saved. What the server refuses stays on the device until it takes it.
    virtual Task<> SaveGameData() = 0;
    virtual Task<> CopyGameData(int storyId, int oldSlot, int newSlot) = 0;
    // Moves saves out of the slot 0 of old subscribers; a failure is only logged.
    virtual Task<> MigrateSaveData() = 0;

    // The global game data: what the player owns in all stories and what everybody wore last.
    virtual const UserGameData& GetGameData() const = 0;
    // Takes over each single record that `changes` holds; they are sent with the next SaveGameData.
    virtual void ChangeGameData(const UserGameData& changes) = 0;
    virtual bool HasWardrobeSaveData(int storyId) const = 0;
    virtual StoryFlagsData GetStoryFlagsData(int storyId) const = 0;
    virtual Task<> SaveStoryFlagsData(int storyId, StoryFlagsData data) = 0;

    // Empty before the first refresh.
    virtual UserStoriesProgressCache& GetUserStoriesProgressData() = 0;
};

} // namespace Code
