#pragma once

#include "platform/Container.h"
#include "platform/Event.h"

#include <QString>

namespace Code {

class IAccountService;
class IChapterDataManager;
class ILocalStoryProgressService;
class ISaverService;
class ISlotsService;
class Preferences;
class SaveLanes;
class StoryModelCache;

// Knows whose saves are in memory and on the device: nobody plays on with another's.
class SaveOwner : public IInitializable
{
public:
    void Construct(IAccountService& account, Preferences& preferences, SaveLanes& lanes, ISaverService& saver,
        ISlotsService& slotsService, StoryModelCache& cache, IChapterDataManager& chapters,
        ILocalStoryProgressService& localProgress);
    void Initialize() override;

private:
    void OnUserId(const QString& userId);
    void ForgetWhatTheServerHas();
    void ForgetEverything();

    IAccountService* _account = nullptr;
    Preferences* _preferences = nullptr;
    SaveLanes* _lanes = nullptr;
    ISaverService* _saver = nullptr;
    ISlotsService* _slots = nullptr;
    StoryModelCache* _cache = nullptr;
    IChapterDataManager* _chapters = nullptr;
    ILocalStoryProgressService* _localProgress = nullptr;
    Subscription _userIds;
};

} // namespace Code
