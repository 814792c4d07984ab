#pragma once

#include "economy/CurrencyRecords.h"
#include "platform/Task.h"
#include "save/IPlayerMemory.h"

#include <optional>

namespace Code {

class IAccountService;
class IAdsApi;
class ICurrencyService;
class IMainAudioSource;
class ITimersService;
class PlayerPreferences;

// What the player has earned by watching. Each reward is owed until the server has given it, also when the game ends
// meanwhile, and is given once.
class AdRewards : public IPlayerMemory
{
public:
    void Construct(IAdsApi& adsApi, ITimersService& timersService, ICurrencyService& currencyService,
        IAccountService& accountService, PlayerPreferences& preferences, IMainAudioSource* sounds);
    void BeginPlayer() override { std::exchange(_player, {}).request_stop(); }

    // End when the donuts are on the balance.
    Task<> GiveForMenuAd() { return Owe({}); }
    Task<> GiveForChapterAd(ChapterBonusDto chapter) { return Owe({.chapter = chapter}); }
    // Also those of an earlier run.
    Task<> GiveAll();

    // What is owed to a player waits until they are back.
    std::stop_token Life() const { return _player.get_token(); }

    struct Owed
    {
        std::optional<ChapterBonusDto> chapter; // else it is the menu's
        std::optional<int> adsLeft;             // of this day, before the server was told of the menu's
    };

private:
    Task<> Owe(Owed reward);
    Task<> GiveUntilNothingIsOwed();
    Task<> GiveWhatTheServerGives();
    // False when the server gave nothing, or no clear answer.
    Task<bool> TryToGive(Owed reward);
    Task<bool> TryToGiveForMenuAd();
    static std::vector<Owed>::iterator FindSame(std::vector<Owed>& owed, const Owed& reward);
    std::vector<Owed> Read() const;
    void Write(const std::vector<Owed>& owed);

    IAdsApi* _adsApi = nullptr;
    ITimersService* _timersService = nullptr;
    ICurrencyService* _currencyService = nullptr;
    IAccountService* _accountService = nullptr;
    PlayerPreferences* _preferences = nullptr;
    IMainAudioSource* _sounds = nullptr;
    std::optional<Task<>> _giving;
    std::stop_source _pause; // before what wasn't given is asked for again
    std::stop_source _player;
};
BOOST_DESCRIBE_STRUCT(AdRewards::Owed, (), (chapter, adsLeft))

} // namespace Code
