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

struct ExpectedBonus : ChapterBonusDto
{
    int readAs = 0; // 0: noted by an older game
};
BOOST_DESCRIBE_STRUCT(ExpectedBonus, (ChapterBonusDto), (readAs))

// The bonus for each chapter that is read to its end. It is owed until the server has given it, also after a new start
// of the game.
class ChapterBonuses : public IChapterIds
{
public:
    void Construct(ICurrencyService& currency, IAccountService& account, PlayerPreferences& player,
        ChaptersModelsStorage& chapters, ISlotsProgress& slotsService, IMainAudioSource* sounds);

    // Fired once for each bonus, even if whoever asked for it has gone. The balances are up to date then, and the
    // chapter has the id that it has in the content today.
    Event<const ChapterBonusDto&, const AccrualEndOfChapterBonusModel&> Received;

    // Notes on the device that the bonus is owed. Call it before the chapter's end is saved: then it can't get lost in
    // between. The chapter has the id under which the slot has begun it; `readAs` is the one that it had in the content
    // when it ended, as its last slides may belong to another one by the next start.
    void Expect(ChapterBonusDto bonus, int readAs);
    // Asks the server for the bonus; the chapter's end must be saved there. `contentId` is the chapter's id in the
    // content today. Nothing when the server gives none; the menu asks again.
    Task<std::optional<AccrualEndOfChapterBonusModel>> Get(ChapterBonusDto bonus, int contentId);
    // Asks for all bonuses that are still owed.
    Task<> GetExpected();
    int FindContentId(const ChapterBonusDto& bonus) const override;
    // Whether the content still has the chapter under this id.
    bool IsThere(int storyId, int contentId) const;

private:
    using Expected = std::vector<ExpectedBonus>;
    Expected ReadExpected() const;
    void Write(const Expected& expected);
    // The returned function tells whether the player has changed since.
    std::function<bool()> WatchPlayer() const;

    ICurrencyService* _currency = nullptr;
    IAccountService* _account = nullptr;
    PlayerPreferences* _player = nullptr;
    ChaptersModelsStorage* _chapters = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    IMainAudioSource* _sounds = nullptr;
};

} // namespace Code
