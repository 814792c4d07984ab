#pragma once

#include "platform/Event.h"
#include "save/IPlayerMemory.h"
#include "save/SaveError.h"
#include "save/StorySlot.h"

#include <map>

namespace Code {

class AppLife;
class ILocalSaveLoad;
class SaveNotices;

// Saves of one slot leave one after another: the next one when the server has answered the last, however often that had
// to be repeated. Otherwise an older save could land over a newer one.
class SaveLanes : public IPlayerMemory
{
public:
    void Construct(AppLife& life, ILocalSaveLoad& device, SaveNotices& notices);
    void BeginPlayer() override;

    // Whoever holds it may send; the next in the lane goes on when it is destroyed.
    struct [[nodiscard]] Turn
    {
        TaskSource<> Place;
        std::stop_token Player; // stops when the player leaves, and when the turn is called off
    };

    // Cancelled when the player leaves before it is their turn.
    Task<Turn> Enter(StorySlot slot);
    // The same for what the player waits for, such as a menu that opens. If the server is silent to the save whose turn
    // it is, that one gives up and stays on the device.
    Task<Turn> EnterSoon(StorySlot slot);
    // For a question that can wait: it comes when the lane is free, and is called off by whoever enters next.
    Task<Turn> EnterLast(StorySlot slot);
    // Calls off all of these: a story is being opened.
    void MakeWay();
    // Whether nothing of the player's is on its way.
    bool AreFree() const;
    static constexpr StorySlot Global{}; // the lane of what belongs to no slot

    // Stops when the player leaves. After each wait somebody else's data may be in memory, and their token be in use.
    std::stop_token Player() const { return _player.get_token(); }
    // Stops when the player comes back after a break: they may have read elsewhere meanwhile.
    std::stop_token Visit() const { return _visit.get_token(); }
    // Saves that are on their way in the player's name keep their place in the lane: the player may be back before they
    // have arrived.
    void PlayerLeaves();

    // Other devices write too, so each write builds on what the server had when it was asked: three seconds ago at
    // most, five where some answers come late, or as long as the server takes to answer, and never before the game was
    // in the background.
    bool MayBuildOn(std::optional<Seconds> askedAt) const;
    // An answer with something saved has come: it tells how long the server takes.
    void NoteAnswer(Seconds askedAt);
    // Waits for answers of this kind as long as any comes: a slow server is given more time than a silent one.
    Task<> WhileAnswered(Task<> questions) const;
    // Whether the game may still go by what was loaded of all slots: nothing was saved since.
    bool MayGoBy(std::optional<Seconds> askedAt) const;

    // A change to what the server has.
    struct Change
    {
        StorySlot Slot;                  // whose turn it is
        std::optional<Seconds>& AskedAt; // when the server was asked last what it has there
        // Asks now, unless it is called off; false when there is nothing to send after all. Where the server can't
        // tell, AskedAt stays empty, and nothing is sent.
        std::function<Task<bool>(std::stop_token)> Load;
        std::function<Task<bool>(SaveAttempt)> Send; // as SendChange
        bool IsKept = true;                          // on the device, which offers it again
        bool IsAwaited = true;                       // what the game goes by waits until the server tells of it
    };
    // Asks and sends until the server has taken it; false when the answer has called it off.
    Task<bool> Send(Change change, std::stop_token player);
    // Waits until a save was sent. True if that has failed: the save stays on the device, which offers it again later,
    // and the player is told if the server won't have it. Throws whatever isn't a SaveError.
    Task<bool> OfferLaterIfRefused(Task<bool> sending, std::stop_token player);
    // Half a minute after a save had to stay on the device: whoever has one sends it again. Players who only turn
    // pages, or go on elsewhere, save nothing else that would take it along.
    Event<> OfferAgain;
    void OfferLater();

    // The server needs some time until it answers with what was saved. What the game goes by waits for that, also when
    // the game was closed in between.
    static constexpr Seconds TimeUntilTold = 2.5s;
    // Until then another device, which had asked what was there before, may still write over a save.
    static constexpr Seconds TimeUntilSafe = TimeUntilTold + 11s;
    void NoteSave(StorySlot slot);
    void NoteTold(StorySlot slot) { _savedAt.erase(slot); }
    Task<> UntilTold(StorySlot slot);
    Task<> UntilAllIsTold();

private:
    struct Attempt
    {
        Seconds SilentSince;
        Seconds AskedAt;
        std::stop_source Stop;
    };
    Seconds Slowness() const;
    Seconds TimeHereSince(Seconds moment) const;
    Task<> HurryUp(StorySlot slot, Task<> wait);
    Task<bool> Load(const Change& change, std::stop_token player);
    Task<> WaitAndOffer(std::stop_token player);
    void KeepTime();

    ILocalSaveLoad* _device = nullptr;
    SaveNotices* _notices = nullptr;
    std::map<StorySlot, Task<>> _last;
    std::map<StorySlot, std::stop_source> _unhurried; // ends the turns of EnterLast
    std::map<StorySlot, Attempt> _attempts;           // the last ones, of what the device keeps
    std::map<StorySlot, Seconds> _restUntil;          // until then no save is sent
    std::map<StorySlot, Seconds> _gaveUpAt;           // when somebody in a hurry gave up asking
    bool _isOfferDue = false;
    std::array<Seconds, 3> _lastTook{}; // how long the last answers took, of those on their way together the first
    std::array<Seconds, 8> _allTook{};  // the same of all
    Seconds _lastAnswerCame{-1};
    std::map<StorySlot, Seconds> _savedAt;
    std::stop_source _player, _visit;
    Seconds _cameBackAt{-1};
    Subscription _pauses;
};

} // namespace Code
