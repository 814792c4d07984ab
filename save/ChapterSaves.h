#pragma once

#include "platform/FrameLoop.h"
#include "save/ChapterSaveResult.h"
#include "save/IPlayerMemory.h"
#include "save/StorySaveRecords.h"

#include <set>

namespace Code {

class ILocalSaveLoad;
class UserStoriesProgressCache;

// Where a chapter stands: this is one whole, also for the server. Two devices never mix theirs.
struct ChapterState
{
    int ChapterId = 0; // 0: nothing is saved
    int SlideId = 0;
    bool IsDone = false;
    std::map<int, int> Points; // by character
    qint64 BegunAt = 0;        // two devices that begin it in the same moment stand at the same place
    friend bool operator==(const ChapterState& a, const ChapterState& b)
    {
        return a.ChapterId == b.ChapterId && a.SlideId == b.SlideId && a.IsDone == b.IsDone && a.Points == b.Points;
    }

    static ChapterState Of(const std::optional<SaverSystem::ChapterDto>& save);
};
BOOST_DESCRIBE_STRUCT(ChapterState, (), (ChapterId, SlideId, IsDone, Points, BegunAt))

// The chapter saves of this device: those that the server hasn't taken yet, and the state in which it left each slot
// there. The device keeps them: they hold relation points, which would be lost when the game ends meanwhile.
class ChapterSaves : public IPlayerMemory
{
public:
    using ChapterDto = SaverSystem::ChapterDto;

    void Construct(ILocalSaveLoad& device) { _device = &device; }
    void BeginPlayer() override;

    // Takes the place of an older unsent save of the same chapter. The task tells what became of it.
    Task<ChapterSaveResult> Add(const ChapterDto& save);
    std::vector<ChapterDto> Unsent(StorySlot slot) const; // oldest first
    // Of which slots there are any.
    std::set<StorySlot> Places() const;
    // What the server hasn't taken counts all the same.
    void AddUnsentTo(UserStoriesProgressCache& progress) const;

    // From now on the server may have it, also if the game ends before the answer.
    void NoteSending(const ChapterDto& save);
    void NoteTaken(const ChapterDto& save);
    void StaysUnsent(const ChapterDto& save);
    void NoteReset(StorySlot slot, int fromChapterOrder);

    // Whether the server stands where this device has left it. Until it tells of a save it may stand where it was.
    bool IsOurs(StorySlot slot, const ChapterState& onServer, Seconds askedAt);
    // Whether what was read here last has been forgotten since, on another device, and is read anew.
    bool IsBegunAnew(StorySlot slot, const ChapterState& onServer) const;
    // Another device has read on to there: what this one still had to say is void.
    void DropUnsent(StorySlot slot, const std::optional<ChapterDto>& onServer);
    // There the player had begun anew.
    bool WasBegunAnew(StorySlot slot) const { return _begunAnew.contains(slot); }
    // The story is opened anew, from there.
    void GoOnFrom(StorySlot slot, const ChapterState& onServer);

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
    };

    bool MayHaveCome(const ChapterDto& save);
    void Keep() const;
    void End(StorySlot slot, ChapterSaveResult result, const std::function<bool(const ChapterDto&)>& isMeant);

    ILocalSaveLoad* _device = nullptr;
    std::vector<Unsaved> _unsent;
    std::set<StorySlot> _begunAnew;
    std::map<StorySlot, std::vector<Sent>> _sent; // the first is where the server was found; none: it wasn't read yet
};

} // namespace Code
