#pragma once

#include "economy/CurrencyRecords.h"
#include "economy/IChapterIds.h"
#include "platform/Event.h"
#include "platform/Task.h"

namespace Code {

class IAccountService;
class ChaptersModelsStorage;
class ICurrencyService;
class IMainAudioSource;
class ISlotsProgress;
class PlayerPreferences;

// What each chapter that was read to its end brings. A bonus is owed until the server has given it, also after a new
// start of the game.
class ChapterBonuses : public IChapterIds
{
public:
    void Construct(ICurrencyService& currency, IAccountService& account, PlayerPreferences& player,
        ChaptersModelsStorage& chapters, ISlotsProgress& slotsService, IMainAudioSource* sounds);

    // Once for each, also when whoever asked has gone. The balances are up to date. The chapter is the content's.
    Event<const ChapterBonusDto&, const AccrualEndOfChapterBonusModel&> Received;

    // From here on it isn't forgotten: before the chapter's end is saved. It names the chapter as the slot does.
    void Expect(ChapterBonusDto bonus);
    // Once that is confirmed, of the chapter that the content has now. Nothing when the server didn't give it; the menu
    // asks again.
    Task<std::optional<AccrualEndOfChapterBonusModel>> Get(ChapterBonusDto bonus, int contentId);
    // Those for which an earlier run still waited.
    Task<> GetExpected();
    int FindContentId(const ChapterBonusDto& bonus) const override;

private:
    using Expected = std::vector<ChapterBonusDto>;
    Expected ReadExpected() const;
    void Write(const Expected& expected);
    // Whether whoever plays now has left since.
    std::function<bool()> WatchPlayer() const;

    ICurrencyService* _currency = nullptr;
    IAccountService* _account = nullptr;
    PlayerPreferences* _player = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    IMainAudioSource* _sounds = nullptr;
};

} // namespace Code
