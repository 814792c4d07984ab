#pragma once

#include "economy/CurrencyRecords.h"
#include "economy/ITimersService.h"
#include "platform/Event.h"
#include "platform/FrameLoop.h"
#include "platform/Task.h"
#include "save/IPlayerMemory.h"

#include <map>
#include <optional>

namespace Code {

class IAccountService;
class IAdsApi;
class IChapterIds;
class ICurrencyService;
class IMainAudioSource;
class IPopupBuilderService;
class PlayerPreferences;

// What the player has earned by watching. Each reward is owed until the server has given it, also when the game ends
// meanwhile, and is given once. Nobody waits for that: a server may refuse one for good.
class AdRewards : public IPlayerMemory
{
public:
    void Construct(IAdsApi& adsApi, ITimersService& timersService, ICurrencyService& currencyService,
        IAccountService& accountService, PlayerPreferences& preferences, IMainAudioSource* sounds,
        IChapterIds* chapterIds, IPopupBuilderService* popups);
    void BeginPlayer() override
    {
        std::exchange(_player, {}).request_stop();
        KnownMenuAds.reset();
    }

    void GiveForMenuAd() { Owe({}); }
    void GiveForChapterAd(ChapterBonusDto chapter) { Owe({.chapter = chapter}); }
    // Whether this chapter's advertisement was watched on this device, even if the reward is still owed.
    bool IsChapterPaid(int chapterId) const;
    // Asks the server for all rewards that are still owed, also those of an earlier run.
    Task<> GiveAll();

    // How many of the menu's advertisements were watched that the server hasn't counted yet. `adsLeft` is how many it
    // says are left today.
    int CountUntold(int adsLeft) const;
    // What the server has told last, and when.
    std::optional<std::pair<TimerData, Seconds>> KnownMenuAds;
    // One was given, or the day is over for which the server counts them.
    Event<> MenuAdsChanged;
    Task<> BeginDay();

    // What is owed to a player waits until they are back.
    std::stop_token Life() const { return _player.get_token(); }

    struct Owed
    {
        std::optional<ChapterBonusDto> chapter; // else it is the menu's
        std::optional<int> adsLeft;             // how many were left today when the server was told of this one
    };

private:
    using Chapter = std::optional<ChapterBonusDto>;
    // Gives what is owed for one chapter, or for the menu, one after the other: the server pays each time that it is
    // told of an advertisement in the menu. The lanes don't wait for each other.
    struct Lane
    {
        std::optional<Task<>> giving;
        std::stop_source pause; // before what wasn't given is asked for again
    };

    void Owe(Owed reward);
    Lane& Begin(Chapter chapter);
    Task<> GiveWhatIsOwed(Chapter chapter);
    enum class Answer
    {
        None, // or no clear one: it is still owed
        Paid,
        PaidBefore // on another device, where the chapter was read in another save
    };
    Task<Answer> TryToGive(Chapter chapter);
    Task<bool> TryToGiveForMenuAd();
    int FindContentId(const ChapterBonusDto& chapter) const;
    Task<> ShowOnBalance(Answer answer);
    static std::vector<Owed>::iterator FindSame(std::vector<Owed>& owed, const Chapter& chapter);
    void NoteChapterPaid(int chapterId);
    template <class T>
    std::vector<T> ReadList(const QString& key) const;
    std::vector<Owed> Read() const;
    void Write(const std::vector<Owed>& owed);

    IAdsApi* _adsApi = nullptr;
    ITimersService* _timersService = nullptr;
    ICurrencyService* _currencyService = nullptr;
    IAccountService* _accountService = nullptr;
    PlayerPreferences* _preferences = nullptr;
    IMainAudioSource* _sounds = nullptr;
    IChapterIds* _chapterIds = nullptr;
    IPopupBuilderService* _popups = nullptr;
    std::map<QByteArray, Lane> _lanes;
    std::stop_source _player;
};
BOOST_DESCRIBE_STRUCT(AdRewards::Owed, (), (chapter, adsLeft))

} // namespace Code
