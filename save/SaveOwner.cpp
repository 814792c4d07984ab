#include "save/SaveOwner.h"

#include "platform/Preferences.h"
#include "save/IChapterDataManager.h"
#include "save/ILocalStoryProgressService.h"
#include "save/ISaverService.h"
#include "save/ISlotsService.h"
#include "save/SaveLanes.h"
#include "save/slots/StoryModelCache.h"
#include "server/IAccountService.h"

namespace Code {

namespace {

constexpr auto OWNER_KEY = "save_owner";

}

void SaveOwner::Construct(IAccountService& account, Preferences& preferences, SaveLanes& lanes, ISaverService& saver,
    ISlotsService& slotsService, StoryModelCache& cache, IChapterDataManager& chapters,
    ILocalStoryProgressService& localProgress)
{
    _account = &account;
    _preferences = &preferences;
    _lanes = &lanes;
    _saver = &saver;
    _slots = &slotsService;
    _cache = &cache;
    _chapters = &chapters;
    _localProgress = &localProgress;
}

void SaveOwner::Initialize()
{
    _userIds = _account->userIdProperty().Watch([this](const QString& userId) { OnUserId(userId); });
}

void SaveOwner::OnUserId(const QString& userId)
{
    if (userId.isEmpty()) {
        ForgetWhatTheServerHas();
        return;
    }
    const auto owner = _preferences->GetString(OWNER_KEY);
    if (userId == owner)
        return;
    if (!owner.isEmpty())
        ForgetEverything();
    _preferences->SetString(OWNER_KEY, userId);
    _preferences->Save();
}

// Logged out. What hasn't reached the server waits on the device for the same player.
void SaveOwner::ForgetWhatTheServerHas()
{
    _lanes->PlayerLeaves();
    _saver->Clear();
    _slots->DeleteStoryDataLocalSaved();
}

void SaveOwner::ForgetEverything()
{
    ForgetWhatTheServerHas();
    _saver->ClearAll();
    _cache->ClearAll();
    _chapters->Clear();
    _localProgress->ClearProgress();
}

} // namespace Code
