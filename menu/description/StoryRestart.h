#pragma once

#include "menu/cards/StoryCardData.h"
#include "platform/Task.h"

#include <set>

namespace Code {

class AppLife;
class Container;
class IAccountService;
class ICurrencyService;
class IPopupBuilderService;
class IResetProgressService;
class IServerWatch;
class ISaverService;
class ISlotsProgress;
class StoryCardDataFactory;

// Begins stories again, in the save slot that their card tells of. A story is restarted when the server says so, and
// untouched until then; the player is told when it isn't.
class StoryRestart
{
public:
    enum class Outcome
    {
        Restarted,
        NoCoffee, // for the chapter that would follow: nothing was done
        Failed    // the player knows what has become of the story
    };

    void Construct(IResetProgressService& resetProgressService, IAccountService& accountService,
        const IServerWatch& server, const AppLife& life, ICurrencyService& currencyService, ISaverService& saverService,
        ISlotsProgress& slotsService, StoryCardDataFactory& storyCardDataFactory,
        IPopupBuilderService& popupBuilderService);

    // Begins again from the given chapter, or without one the whole story.
    Task<Outcome> Restart(std::shared_ptr<StoryCardData> card, Shared<ChapterModel> chapter);
    // What will begin then.
    Task<Shared<ChapterModel>> FindBeginning(StorySlot slot, Shared<ChapterModel> chapter) const;
    // The server hasn't answered yet: where the story stands isn't certain.
    bool IsUncertain(StorySlot slot) const;
    void TellUncertain() const;

    // A restart has ended, well or not, even if nobody waits for it any more. Tells the story's new card.
    Event<std::shared_ptr<StoryCardData>> Ended;

private:
    Task<bool> IsServerThere();
    Task<> TellFailure(Task<> reset);
    Task<> Reset(std::shared_ptr<StoryCardData> card, Shared<ChapterModel> chapter);
    Task<> ResetOnServer(std::shared_ptr<StoryCardData> card, Shared<ChapterModel> chapter);
    Task<bool> IsResetAllTheSame(StorySlot slot, int chapterId);
    void Tell(const char* what) const;

    IResetProgressService* _resetProgressService = nullptr;
    IAccountService* _accountService = nullptr;
    const IServerWatch* _server = nullptr;
    const AppLife* _life = nullptr;
    ICurrencyService* _currencyService = nullptr;
    ISaverService* _saverService = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    StoryCardDataFactory* _storyCardDataFactory = nullptr;
    IPopupBuilderService* _popupBuilderService = nullptr;
    std::set<StorySlot> _running;
};

} // namespace Code
