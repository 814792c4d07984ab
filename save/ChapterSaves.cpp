/*
 * Keeps two lists for each save slot: chapter saves that wait to be taken by the server, and
 * states that the server may report because this device has sent them or has seen them there. A
 * save enters through Add and leaves through NoteTaken, DropUnsent or NoteReset, which finish the
 * task that Add gave out. When the server reports a state, Recognise and CountsOver compare it
 * with the second list to tell this device's own saves from reading done elsewhere. Keep writes
 * both lists to the device and BeginPlayer replaces them with what was written, so it has to run
 * before the other methods.
 */
#include "save/ChapterSaves.h"

#include "platform/Log.h"
#include "save/ChapterPlace.h"
#include "save/SaveLanes.h"
#include "save/SaveLoad.h"
#include "save/StoriesProgress.h"
#include "story/model/Relations.h"

#include <ranges>

namespace Code {

namespace {

constexpr auto UNSENT_CHAPTERS_KEY = "unsent_chapter_saves";
constexpr auto CHAPTERS_ON_SERVER_KEY = "chapters_on_server";

struct SlotStates
{
    int StoryId = 0;
    int SlotIndex = 0;
    std::vector<ChapterState> States;
};
BOOST_DESCRIBE_STRUCT(SlotStates, (), (StoryId, SlotIndex, States))

template <class T>
std::vector<T> ReadList(ILocalSaveLoad& device, const QString& key)
{
    // A text that can't be read is logged and counts as an empty list, so that it doesn't stop the
    // player's start.
    try {
        return Json::Read<std::vector<T>>(device.LoadData({key})).value_or(std::vector<T>());
    } catch (const JsonError& error) {
        Log::Error(key + " can't be read: " + error.what());
        return {};
    }
}

std::optional<int> Find(const std::map<int, int>& values, int character)
{
    const auto found = values.find(character);
    return found == values.end() ? std::nullopt : std::optional(found->second);
}

// Whether they differ by nothing but the place.
bool IsOnlyElsewhere(ChapterState one, const ChapterState& other)
{
    one.SlideId = other.SlideId;
    return one == other && one.BegunAt == other.BegunAt;
}

// Whether somebody can have come from one to the other by turning pages and dressing alone.
bool IsReadAlike(const ChapterState& from, const ChapterState& to)
{
    // Takes away what page turns and costumes have brought, so that only points earned otherwise
    // are left. Of 8 points with 1 from pages and 2 from a costume, 5 remain, which matches an
    // earlier state with 5. A character whose points a look has set differently in the two states
    // is left out, because setting them has overwritten what was earned.
    const auto earned = [](const ChapterState& state, const ChapterState& other) {
        auto points = state.Points;
        for (const auto& [character, more] : state.Turned)
            points[character] -= more;
        for (const auto& brought : state.Looks.Brought | std::views::values)
            for (const auto& [character, more] : brought)
                points[character] -= more;
        std::erase_if(points, [&](const auto& known) {
            return known.second == 0 || Find(state.Looks.Set, known.first) != Find(other.Looks.Set, known.first);
        });
        return points;
    };
    // A time of 0 is unknown, so it matches every other.
    const bool isSameTime = from.BegunAt == to.BegunAt || from.BegunAt == 0 || to.BegunAt == 0;
    if (from.ChapterId != to.ChapterId || from.IsDone != to.IsDone || !isSameTime)
        return false;
    if (to.Looks == LooksPoints() && from.Points == to.Points) // an older game has lost what was told of them
        return true;
    // Looks can only be added on the way: each costume in from has to be in to, with the same
    // points. std::ranges::includes needs sorted ranges, which maps are.
    return std::ranges::includes(to.Looks.Brought, from.Looks.Brought) && earned(from, to) == earned(to, from);
}

// Whether the reader stands where they did, and has at most dressed since.
bool IsSamePlace(const ChapterState& from, const ChapterState& to)
{
    return from == to || (from.SlideId == to.SlideId && IsReadAlike(from, to));
}

// Adds what looks have done to the points of another save since both had the same. Gives the change, by character.
std::map<int, int> AddLooks(SaverSystem::ChapterDto& save, const ChapterState& other, const ChapterState& before)
{
    const auto here = ChapterState::Of(save);
    auto place = Json::Read<ChapterPlace>(save.gameData).value_or(ChapterPlace());
    std::map<int, int> change;
    // A costume brings its points once, so one that the common state or this save already has adds
    // nothing.
    for (const auto& [costume, points] : other.Looks.Brought)
        if (!before.Looks.Brought.contains(costume) && !here.Looks.Brought.contains(costume)) {
            place.Looks.Brought[costume] = points;
            for (const auto& [character, more] : points)
                change[character] += more;
        }
    // A set value is taken over only where this save's points haven't moved since the common
    // state; else it would wipe out what was earned here. Where both have 4 points, a look that
    // sets 10 gives a change of 6.
    for (const auto& [character, points] : other.Looks.Set)
        if (points != Find(before.Looks.Set, character) && points != Find(here.Looks.Set, character) &&
            Find(here.Points, character) == Find(before.Points, character))
        {
            place.Looks.Set[character] = points;
            change[character] += points - Find(here.Points, character).value_or(0);
        }
    if (change.empty())
        return change;
    AddPoints(*place.RelationProgress, change);
    save.gameData = Json::Write(place);
    return change;
}

} // namespace

ChapterState ChapterState::Of(const std::optional<SaverSystem::ChapterDto>& save)
{
    if (!save)
        return {};
    const auto data = Json::Read<ChapterPlace>(save->gameData).value_or(ChapterPlace());
    ChapterState state{save->chapterID.value_or(0), data.LastSlideId, save->done.value_or(false), {}, data.BegunAt,
        data.Looks, data.Turned};
    if (data.RelationProgress)
        for (const auto& [id, relation] : *data.RelationProgress)
            state.Points[id] = relation.Points;
    return state;
}

void ChapterSaves::BeginPlayer()
{
    _slots.clear();
    // The states have to come before the unsent saves, since NotePossible adds nothing to an empty
    // list. They come back without takenAt, so Told falls back on the oldest until the server
    // takes a save again.
    for (const auto& slot : ReadList<SlotStates>(*_device, CHAPTERS_ON_SERVER_KEY))
        for (const auto& state : slot.States)
            _slots[{slot.StoryId, slot.SlotIndex}].sent.push_back({state});
    for (const auto& save : ReadList<ChapterDto>(*_device, UNSENT_CHAPTERS_KEY))
        if (save.storyID && save.saveSlot && save.chapterID && save.chapterNumber) {
            _slots[save.Slot()].unsent.push_back({save});
            NotePossible(save); // perhaps it was being sent when the game ended
        }
}

const ChapterSaves::SavesOfSlot& ChapterSaves::Get(StorySlot slot) const
{
    // A lookup must not create a slot, as operator[] would, so all unknown slots share one empty
    // entry.
    static const SavesOfSlot none;
    const auto known = _slots.find(slot);
    return known == _slots.end() ? none : known->second;
}

void ChapterSaves::Keep() const
{
    std::vector<ChapterDto> saves;
    for (const auto& known : _slots | std::views::values)
        std::ranges::copy(known.unsent | std::views::transform(&Unsaved::save), std::back_inserter(saves));
    _device->KeepData(CHAPTERS_ON_SERVER_KEY, [this] {
        std::vector<SlotStates> slots_;
        for (const auto& [slot, known] : _slots) {
            if (known.sent.empty())
                continue;
            auto& states = slots_.emplace_back(slot.StoryId, slot.Index).States;
            // What the server has confirmed makes earlier states obsolete: after a restart it reports at least that
            // one. Nobody waits until it does so of a place alone.
            for (const auto& one : known.sent) {
                // With A, B and C sent and B confirmed, B and C are written. If B was a place
                // alone, A is written too.
                if (one.takenAt && !one.isPlace)
                    states.clear();
                states.push_back(one.state);
            }
        }
        return Json::Write(slots_);
    });
    _device->SaveData({UNSENT_CHAPTERS_KEY, Json::Write(saves)});
}

Task<ChapterSaveResult> ChapterSaves::Add(const ChapterDto& save)
{
    auto& [unsent, sent, wasBegunAnew, wasRead, isVoid] = _slots[save.Slot()];
    // A newer save of the same chapter overwrites the waiting one but keeps its result. After
    // saves at slides 5 and 8 only slide 8 is left to send, and both callers wait for the same
    // end.
    if (unsent.empty() || unsent.back().save.chapterID != save.chapterID)
        unsent.emplace_back();
    unsent.back().save = save;
    if (sent.empty())
        sent.push_back({}); // the server has nothing: a save would have been loaded when the story was opened
    // Another device that merely opens the story writes the same first save: finding it on the server doesn't mean that
    // anybody read on there.
    if (sent.back().state.ChapterId != save.chapterID)
        NotePossible(save);
    Keep();
    return unsent.back().result.GetTask();
}

std::vector<SaverSystem::ChapterDto> ChapterSaves::Unsent(StorySlot slot) const
{
    std::vector<ChapterDto> saves;
    for (const auto& unsent : Get(slot).unsent)
        saves.push_back(unsent.save);
    return saves;
}

std::set<StorySlot> ChapterSaves::SlotsWithUnsent() const
{
    std::set<StorySlot> slots_;
    for (const auto& [slot, known] : _slots)
        if (!known.unsent.empty())
            slots_.insert(slot);
    return slots_;
}

// Whether a waiting save differs from what the server is known to have by more than the slide.
// Without waiting saves it is false.
bool ChapterSaves::IsAwaited(StorySlot slot) const
{
    return !std::ranges::all_of(
        Get(slot).unsent, [&](const Unsaved& one) { return IsOnlyElsewhere(ChapterState::Of(one.save), Told(slot)); });
}

// The newest state that the server has confirmed, else the oldest in the list, else a blank one.
// The reference points into the list, so it mustn't be used after that has changed.
const ChapterState& ChapterSaves::Told(StorySlot slot) const
{
    static const ChapterState nothing;
    const auto& sent = Get(slot).sent;
    const auto taken =
        std::find_if(sent.rbegin(), sent.rend(), [](const Sent& one) { return one.takenAt.has_value(); });
    return taken != sent.rend() ? taken->state : sent.empty() ? nothing : sent.front().state;
}

void ChapterSaves::AddUntoldTo(UserStoriesProgressCache& progress, Seconds askedAt) const
{
    for (const auto& [slot, known] : _slots) {
        const auto add = [&](const ChapterState& state, bool isPlace) {
            if (!isPlace || IsLeftThere(slot, progress))
                progress.SetChapter(slot, {state.ChapterId, state.SlideId, state.IsDone});
        };
        // The list may have been put together before the server told of a save. If that takes 10
        // seconds, a save taken at 100 is added to a list asked for at 105, but not to one asked
        // for at 110.
        for (const auto& [state, takenAt, isPlace] : known.sent)
            if (takenAt && *takenAt + SaveLanes::TimeUntilTold > askedAt)
                add(state, isPlace);
        // These come last, so that they win over the states that were sent before them.
        for (const auto& unsent : known.unsent)
            add(ChapterState::Of(unsent.save), !IsAwaited(slot));
    }
}

// Else somebody has read on elsewhere, which counts more than a place alone.
bool ChapterSaves::IsLeftThere(StorySlot slot, const UserStoriesProgressCache& progress) const
{
    const auto* const listed = progress.Find(slot);
    if (!listed || listed->Chapters.empty())
        return false;
    const auto& last = listed->Chapters.back().second;
    return std::ranges::any_of(Get(slot).sent | std::views::transform(&Sent::state), [&](const ChapterState& state) {
        return last == ChapterProgressDto{state.ChapterId, state.SlideId, state.IsDone};
    });
}

// True means that the list has grown, and the caller has to keep it. A repeated state isn't added
// twice.
bool ChapterSaves::NotePossible(const ChapterDto& save)
{
    auto& sent = _slots[save.Slot()].sent;
    const auto state = ChapterState::Of(save);
    if (sent.empty() || sent.back().state == state)
        return false;
    sent.push_back({state});
    return true;
}

void ChapterSaves::NoteSending(const ChapterDto& save)
{
    // The server may have the save even if its answer gets lost. With the state on the device,
    // Recognise still knows it as its own after a restart.
    if (NotePossible(save))
        Keep();
}

void ChapterSaves::NoteTaken(const ChapterDto& save)
{
    // Has to be asked first: takenAt changes what Told gives, and End removes the waiting saves,
    // and IsAwaited depends on both.
    const bool isPlace = !IsAwaited(save.Slot());
    auto& sent = _slots[save.Slot()].sent;
    const auto state = ChapterState::Of(save);
    if (sent.empty() || sent.back().state != state)
        sent.push_back({state});
    sent.back().takenAt = FrameLoop::Current().RealTime();
    sent.back().isPlace = isPlace;

    // Saves of earlier chapters that the server has refused are void now: it has a later one.
    End(save.Slot(), ChapterSaveResult::Taken,
        [&](const ChapterDto& one) { return one == save || one.chapterNumber < save.chapterNumber; });
    Keep();
}

void ChapterSaves::End(StorySlot slot, ChapterSaveResult result, const std::function<bool(const ChapterDto&)>& isMeant)
{
    // The results are finished only after the erasing, because code that waits for one may call
    // back here and change the same list.
    std::vector<TaskSource<ChapterSaveResult>> ended;
    std::erase_if(_slots[slot].unsent, [&](const Unsaved& one) {
        if (!isMeant(one.save))
            return false;
        ended.push_back(one.result);
        return true;
    });
    for (const auto& one : ended)
        one.Finish(result);
}

void ChapterSaves::StaysUnsent(const ChapterDto& save)
{
    auto& all = _slots[save.Slot()].unsent;
    // The save stays in the list with a fresh result for whoever waits next. If a newer save has
    // replaced it meanwhile, nothing is found and its callers go on waiting.
    if (const auto unsent = std::ranges::find(all, save, &Unsaved::save); unsent != all.end())
        std::exchange(unsent->result, {}).Finish(ChapterSaveResult::Unsent);
}

void ChapterSaves::DropUnsent(StorySlot slot, const std::optional<ChapterDto>& onServer)
{
    auto& [unsent, sent, wasBegunAnew, wasRead, isVoid] = _slots[slot];
    // There must be a waiting save. What is derived from Told has to be worked out before sent is
    // replaced below.
    const auto ours = unsent.back().save;
    const auto here = ChapterState::Of(ours), there = ChapterState::Of(onServer);
    const bool isOtherTime = there.BegunAt != 0 && there.BegunAt != here.BegunAt; // 0: saved by an older game
    wasBegunAnew =
        !onServer || onServer->chapterNumber < ours.chapterNumber || (there.ChapterId == here.ChapterId && isOtherTime);
    wasRead = !IsReadAlike(Told(slot), here) || Told(slot).SlideId != here.SlideId;
    auto theirs = onServer;
    // Without a save on the server wasBegunAnew is already true, so theirs has a value when it is
    // read here.
    const bool hasLooks = !wasBegunAnew && !AddLooks(*theirs, here, Told(slot)).empty();
    sent = {{there}};
    isVoid = true;
    End(slot, ChapterSaveResult::ReadOnElsewhere, [](const auto&) { return true; });
    // Looks put on here live on in the other device's save. It is added after End, which would
    // have voided it too.
    if (hasLooks)
        unsent.push_back({*theirs});
    Keep();
    Voided(slot);
}

void ChapterSaves::NoteReset(StorySlot slot, int savedAs)
{
    _slots[slot].sent.clear();
    // Saves below the number stay: with savedAs 5, number 4 still waits, while 5 and 6 are void.
    End(slot, ChapterSaveResult::ReadOnElsewhere, [=](const ChapterDto& one) { return one.chapterNumber >= savedAs; });
    Keep();
}

// Searches from the newest state back. One at the same slide wins at once, else the newest from
// which turning pages and dressing lead to the server's. Null if there is none; the pointer is
// lost when the list changes.
const ChapterState* ChapterSaves::FindOrigin(StorySlot slot, const ChapterState& onServer) const
{
    const ChapterState* found = nullptr;
    for (const auto& one : Get(slot).sent | std::views::reverse) {
        if (IsSamePlace(one.state, onServer))
            return &one.state;
        if (!found && IsReadAlike(one.state, onServer))
            found = &one.state;
    }
    return found;
}

ReadElsewhere ChapterSaves::Recognise(StorySlot slot, const ChapterState& onServer, Seconds askedAt)
{
    auto& sent = _slots[slot].sent;
    const auto isTold = [&](const Sent& one) {
        return one.takenAt && *one.takenAt + SaveLanes::TimeUntilTold <= askedAt;
    };
    // Once a confirmed save must be told, the server can't report anything older. With A, B and C
    // sent and B old enough, A goes. base() points behind the found element, so std::prev keeps B
    // itself.
    if (const auto told = std::find_if(sent.rbegin(), sent.rend(), isTold); told != sent.rend())
        sent.erase(sent.begin(), std::prev(told.base()));
    // With nothing to compare, the server's state becomes the starting point, and the result is
    // Nothing.
    if (sent.empty())
        sent.push_back({onServer});
    const auto* const origin = FindOrigin(slot, onServer);
    if (!origin)
        return ReadElsewhere::More;
    return origin->SlideId == onServer.SlideId ? ReadElsewhere::Nothing : ReadElsewhere::Pages;
}

bool ChapterSaves::CountsOver(StorySlot slot, const ChapterState& onServer) const
{
    const auto* const origin = FindOrigin(slot, onServer);
    const auto isPlace = [&](const Unsaved& one) { return IsReadAlike(*origin, ChapterState::Of(one.save)); };
    // If the server has moved from slide 5 to 9 and a waiting save only to 7, the server's place
    // stands. If a waiting save has earned points as well, it counts over that. The test for null
    // comes first, since isPlace reads origin.
    return origin && (origin->SlideId == onServer.SlideId || !std::ranges::all_of(Get(slot).unsent, isPlace));
}

std::map<int, std::map<int, int>> ChapterSaves::TakeLooks(StorySlot slot, const ChapterState& onServer)
{
    // FindOrigin must have a match for this state, as it has whenever Recognise gives anything but
    // More.
    const auto before = *FindOrigin(slot, onServer);
    std::map<int, std::map<int, int>> changes;
    for (auto& unsent : _slots[slot].unsent)
        if (const auto change = AddLooks(unsent.save, onServer, before); !change.empty()) {
            changes[*unsent.save.chapterID] = change;
            Keep();
        }
    return changes;
}

bool ChapterSaves::IsBegunAnew(StorySlot slot, const ChapterState& onServer) const
{
    if (!HasBeenRead(slot))
        return false;
    const auto& here = Get(slot).sent.back().state;
    // Chapter 0 stands for no save on the server: the story was begun anew if this device knew of
    // a chapter.
    if (onServer.ChapterId == 0)
        return here.ChapterId != 0;
    return onServer.BegunAt != 0 && onServer.BegunAt != here.BegunAt; // an older game doesn't tell
}

void ChapterSaves::GoOnFrom(StorySlot slot, const ChapterState& onServer)
{
    auto& sent = _slots[slot].sent;
    const auto known = std::ranges::find_if(sent, [&](const Sent& one) { return IsSamePlace(one.state, onServer); });
    // Everything up to the matching state goes, or the whole list if none matches. Later states
    // stay only if they differ by the slide alone, as the server may still report them. The
    // server's own state then leads the list, where Told finds it.
    sent.erase(sent.begin(), known == sent.end() ? known : std::next(known));
    std::erase_if(sent, [&](const Sent& later) { return !IsOnlyElsewhere(later.state, onServer); });
    sent.insert(sent.begin(), {onServer});
    _slots[slot].isVoid = false;
    Keep();
}

// There must be a waiting save, such as the one that DropUnsent leaves when it carries looks over.
// Keep isn't needed, as it doesn't write isVoid.
SaverSystem::ChapterDto ChapterSaves::GoOnFromUnsent(StorySlot slot)
{
    auto& known = _slots[slot];
    known.isVoid = false;
    return known.unsent.back().save;
}

} // namespace Code
