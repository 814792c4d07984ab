#pragma once

#include "platform/Event.h"
#include "platform/FrameLoop.h"
#include "save/ChapterPlace.h"
#include "save/ChapterSaveResult.h"
#include "save/IPlayerMemory.h"
#include "save/StorySaveRecords.h"

#include <set>

namespace Code {

class ILocalSaveLoad;
class UserStoriesProgressCache;

// Where the reader stands in a save slot. It counts as a whole, also for the server: one device's chapter never comes
// with another one's points.
struct ChapterState
{
    int ChapterId = 0; // 0: nothing is saved
    int SlideId = 0;
    bool IsDone = false;
    std::map<int, int> Points; // by character
    qint64 BegunAt = 0;        // isn't compared: two devices that have just begun the chapter stand at the same place
    LooksPoints Looks{};       // nor are they by themselves: the points hold them
    std::map<int, int> Turned{};
    friend bool operator==(const ChapterState& a, const ChapterState& b)
    {
        return a.ChapterId == b.ChapterId && a.SlideId == b.SlideId && a.IsDone == b.IsDone && a.Points == b.Points;
    }

    static ChapterState Of(const std::optional<SaverSystem::ChapterDto>& save);
};
BOOST_DESCRIBE_STRUCT(ChapterState, (), (ChapterId, SlideId, IsDone, Points, BegunAt, Looks, Turned))

// What another device has done in a slot since this one has left it there. Clothes are no reading.
enum class ReadElsewhere
{
    Nothing,
    Pages, // that brought no points: only the place is another one
    More   // points, a chapter's end or its beginning
};

// Remembers which chapter saves the server hasn't taken yet, and where this device has left each slot there. It is kept
// on the device: otherwise the player would lose relation points when the game ends before the server has answered.
//
// Every device tells the server its reader's place when they leave a story, also where nothing has brought points since
// the last save. So two of them may have gone on from the same save. Then one of both counts, as a whole:
//
// - Theirs, if it has brought more than a place, and also if this device has nothing but a place to tell.
// - Ours, if it has brought more and theirs hasn't: a page that was turned there voids no evening here, even if it
//   has set a mark.
// - Whoever only dresses hasn't read on, so this is decided without the looks of either side. What they have done to
//   the points on the other side (LooksPoints) comes to what counts, once for each costume. That is the only way in
//   which points of two devices come together.
//
// Nobody waits for a place alone, neither in its lane nor until the server tells of it. So whoever opens the story
// meanwhile may find the place before, and still knows this one as their own.
class ChapterSaves : public IPlayerMemory
{
public:
    using ChapterDto = SaverSystem::ChapterDto;

    void Construct(ILocalSaveLoad& device) { _device = &device; }
    void BeginPlayer() override;

    // Takes the place of an older unsent save of the same chapter. The task tells what became of it.
    Task<ChapterSaveResult> Add(const ChapterDto& save);
    std::vector<ChapterDto> Unsent(StorySlot slot) const; // oldest first
    std::set<StorySlot> SlotsWithUnsent() const;
    // Whether more than a place is unsent.
    bool IsAwaited(StorySlot slot) const;
    // Puts over the server's list what it couldn't tell yet when it was asked: for the player that counts already.
    void AddUntoldTo(UserStoriesProgressCache& progress, Seconds askedAt) const;

    // The save is about to leave. From now on the server may have it, also if the game ends before the answer.
    void NoteSending(const ChapterDto& save);
    void NoteTaken(const ChapterDto& save);
    void StaysUnsent(const ChapterDto& save);
    void NoteReset(StorySlot slot, int savedAs);

    // Whether the story was opened or begun on this device, so that its slide may be one behind what the server has.
    bool HasBeenRead(StorySlot slot) const { return !Get(slot).sent.empty(); }
    // When the chapter was begun in which this device has left the slot. 0: it isn't known.
    qint64 BegunAt(StorySlot slot) const { return HasBeenRead(slot) ? Get(slot).sent.back().state.BegunAt : 0; }
    // The server has told where the slot stands. Nothing was read elsewhere if that is where this device has left it,
    // and at the first answer. As long as it may not tell of the latest saves yet, the state before them will do, too.
    ReadElsewhere Recognise(StorySlot slot, const ChapterState& onServer, Seconds askedAt);
    // Whether what is unsent here counts, whatever was done there.
    bool CountsOver(StorySlot slot, const ChapterState& onServer) const;
    // If so, adds what looks have done there. Gives the change of the points by chapter and character.
    std::map<int, std::map<int, int>> TakeLooks(StorySlot slot, const ChapterState& onServer);
    // Whether the server has another chapter than the one that was open here last, the same one begun at another time,
    // or none any more: another device has gone on, or begun anew.
    bool IsBegunAnew(StorySlot slot, const ChapterState& onServer) const;
    // Another device has read on, and the server has its save: what is unsent here is void, but for its looks.
    void DropUnsent(StorySlot slot, const std::optional<ChapterDto>& onServer);
    // From then on nothing is saved from here until the story is opened anew.
    bool IsVoid(StorySlot slot) const { return Get(slot).isVoid; }
    Event<StorySlot> Voided;
    // Whoever reads there saves their place: what else belongs to the slot is about to leave, and goes with the
    // reading.
    Event<StorySlot> PlaceWanted;
    // Whether that device had begun anew, rather than read on.
    bool WasBegunAnew(StorySlot slot) const { return Get(slot).wasBegunAnew; }
    // Whether what is void had more to tell than clothes.
    bool WasRead(StorySlot slot) const { return Get(slot).wasRead; }
    // The story is opened from what the server has: later saves of this device build on that.
    void GoOnFrom(StorySlot slot, const ChapterState& onServer);
    // The same from the newest unsent save, which it gives.
    ChapterDto GoOnFromUnsent(StorySlot slot);

private:
    struct Unsaved
    {
        ChapterDto save{};
        TaskSource<ChapterSaveResult> result{};
    };
    struct Sent
    {
        ChapterState state{};
        std::optional<Seconds> takenAt{};
        bool isPlace = false; // and nothing more
    };
    struct SavesOfSlot
    {
        std::vector<Unsaved> unsent{}; // oldest first
        std::vector<Sent> sent{};      // where the server may stand; none: it wasn't asked yet
        bool wasBegunAnew = false, wasRead = false, isVoid = false;
    };

    const SavesOfSlot& Get(StorySlot slot) const;
    // From where somebody has gone on to that by turning pages and dressing; null: they have read more.
    const ChapterState* FindOrigin(StorySlot slot, const ChapterState& onServer) const;
    bool IsLeftThere(StorySlot slot, const UserStoriesProgressCache& progress) const;
    const ChapterState& Told(StorySlot slot) const; // what the server has confirmed last
    // The server may stand there from now on. False if that was known.
    bool NotePossible(const ChapterDto& save);
    void Keep() const;
    void End(StorySlot slot, ChapterSaveResult result, const std::function<bool(const ChapterDto&)>& isMeant);

    ILocalSaveLoad* _device = nullptr;
    std::map<StorySlot, SavesOfSlot> _slots;
};

} // namespace Code
