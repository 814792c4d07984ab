#pragma once

#include "platform/Container.h"
#include "platform/Task.h"

namespace Code {

class ChapterSteps;
class IAccountService;
class ICurrencyService;
class IGameplayService;
struct OpenStory;
class IPopupBuilderService;
class IResetProgressService;
class ISaverService;
class IScenes;
class ISlotsProgress;
class StoryStore;

// Begins the open chapter again, for a cup of coffee; who has none is led to the store. It reloads the scene in which
// the player has asked for it. Ends when that didn't work, and the player has been told why.
class ChapterReplay
{
public:
    void Construct(IGameplayService& gameplayService, const OpenStory& open, ICurrencyService& currencyService,
        IAccountService& accountService, StoryStore& store, ISaverService& saverService,
        IResetProgressService& resetProgressService, ISlotsProgress& slotsService, ChapterSteps& steps,
        IPopupBuilderService& popups, IScenes& scenes);

    Task<> RestartChapter();

private:
    // A text's key that is returned here says what has failed; null when nothing has.
    Task<const char*> Restart();
    Task<const char*> ResetProgress();
    Task<bool> BuyCoffee();
    Task<> Reset(Task<bool> hasCoffee);
    Task<const char*> ReloadChapter();

    IGameplayService* _gameplayService = nullptr;
    const OpenStory* _open = nullptr;
    ICurrencyService* _currencyService = nullptr;
    IAccountService* _accountService = nullptr;
    StoryStore* _store = nullptr;
    ISaverService* _saverService = nullptr;
    IResetProgressService* _resetProgressService = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    ChapterSteps* _steps = nullptr; // once the restart has succeeded, only the loading is left to be tried again
    IPopupBuilderService* _popups = nullptr;
    IScenes* _scenes = nullptr;
};

} // namespace Code
