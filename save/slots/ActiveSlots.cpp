/*
 * Decides where a story goes on by comparing the times of its slots, taken from the story flags
 * that the saver holds. GetOpen ranks the slots and cuts the list at the number allowed, GetForAll
 * takes the latest of those, and Get lets a choice made on this device go first. Choose and ReadOn
 * only fill _choices; the caller fetches them with TakeChoices and hands each to Play, which may
 * enter it through Note. Construct must come before all of this.
 */
#include "save/slots/ActiveSlots.h"

#include "platform/Log.h"
#include "save/ISaverService.h"
#include "save/ISlotsProgress.h"
#include "save/SaveLoad.h"
#include "save/slots/SlotsProgress.h"

#include <ranges>

namespace Code {

namespace {

constexpr auto CHOICES_KEY = "chosen_slots";
constexpr qint64 AMinute = 60'000;

} // namespace

BOOST_DESCRIBE_STRUCT(ActiveSlots::Choice, (), (Slot, At, IsPage))

void ActiveSlots::Construct(SlotsProgress& progress, ISaverService& saver, ILocalSaveLoad& device)
{
    _progress = &progress;
    _saver = &saver;
    _device = &device;
}

void ActiveSlots::BeginPlayer()
{
    _choices.clear();
    try {
        _choices = Json::Read<Choices>(_device->LoadData({CHOICES_KEY})).value_or(Choices());
    } catch (const JsonError& error) {
        Log::Error(error.what());
    }
}

const StoryFlagsData& ActiveSlots::Flags(int storyId) const
{
    static const StoryFlagsData none;
    const auto& all = _saver->GetGameData().storyFlags;
    const auto flags = all.find(storyId);
    return flags == all.end() || !flags->second ? none : *flags->second;
}

qint64 ActiveSlots::TimeOf(StorySlot slot) const
{
    const auto& times = Flags(slot.StoryId).PlayedAt;
    if (const auto known = times.find(slot.Index); known != times.end())
        return known->second;
    // A slot without a time counts as the latest if the server names it active, and otherwise as
    // never played.
    const bool isOlderGamesChoice = slot.Index == _progress->Stories().GetActiveSlot(slot.StoryId);
    return isOlderGamesChoice ? std::numeric_limits<qint64>::max() : 0;
}

std::vector<int> ActiveSlots::GetOpen(int storyId, int more) const
{
    const auto saved = _progress->GetSavedSlots(storyId);
    const auto all = std::views::iota(ISlotsProgress::DEFAULT_START_SLOT, ISlotsProgress::MAX_SLOTS + 1);
    const auto timeOf = [&](int index) { return TimeOf({storyId, index}); };
    const int last = std::ranges::max(all, {}, timeOf);
    const bool isLastBegunAnew = Flags(storyId).Restarts.contains(last);
    std::vector<std::tuple<bool, bool, qint64, int>> order;
    for (const int index : all) {
        const bool isRead = _progress->GetLastChapter({storyId, index}) != 0 || (index == last && isLastBegunAnew);
        // false sorts before true and the time is negated, so the latest comes first within its
        // kind. With slot 1 read at 100, slot 2 read at 300 and slot 3 empty, a count of 2 gives
        // {2, 1}.
        order.emplace_back(!isRead, !saved.contains(index), -timeOf(index), index);
    }
    std::ranges::sort(order);
    const int counted = _progress->GetOpenSlotsCount(storyId);
    const int count = counted > 0 ? counted : 1 + _progress->IsSubscribed(); // the server doesn't know the story yet
    const auto open = order | std::views::elements<3> | std::views::take(count + more);
    return {open.begin(), open.end()};
}

std::optional<int> ActiveSlots::GetNext(int storyId) const
{
    const auto open = GetOpen(storyId), then = GetOpen(storyId, 1);
    const auto* story = _progress->Stories().Find(storyId);
    // A closed slot that can't be read might deserve the place instead, so then none is named. The
    // set provides the sorted order that includes needs.
    const bool isCertain = !story || std::ranges::includes(std::set(open.begin(), open.end()), story->UnreadableSlots);
    return isCertain && then.size() > open.size() ? std::optional(then.back()) : std::nullopt;
}

bool ActiveSlots::IsOpen(StorySlot slot) const
{
    return std::ranges::count(GetOpen(slot.StoryId), slot.Index) > 0;
}

StorySlot ActiveSlots::Get(int storyId) const
{
    const auto choice = _choices.find(storyId);
    const StorySlot slot{storyId, choice == _choices.end() ? 0 : choice->second.Slot};
    return IsOpen(slot) ? slot : GetForAll(storyId);
}

StorySlot ActiveSlots::GetForAll(int storyId, int more) const
{
    return {storyId, std::ranges::max(GetOpen(storyId, more), {}, [&](int index) { return TimeOf({storyId, index}); })};
}

SlotViewState ActiveSlots::StateOf(const SaverSystem::StoryModel& save, StorySlot active) const
{
    const auto slot = save.Slot();
    if (slot == active)
        return SlotViewState::Active;
    const bool isNew = save.GameData->slotMetaData->ViewState == SlotViewState::Available &&
                       _progress->GetLastChapter(slot) == 0 && !Flags(slot.StoryId).PlayedAt.contains(slot.Index);
    return isNew ? SlotViewState::Available : SlotViewState::Inactive;
}

void ActiveSlots::Choose(StorySlot slot)
{
    _choices[slot.StoryId] = {slot.Index, NowInUtc()};
    _device->SaveData({CHOICES_KEY, Json::Write(_choices)});
}

void ActiveSlots::ReadOn(StorySlot slot)
{
    _choices[slot.StoryId] = {slot.Index, NowInUtc(), true};
    KeepChoices();
}

void ActiveSlots::KeepChoices()
{
    // The callback reads _choices when it is called, so after TakeChoices it writes them as
    // emptied.
    _device->KeepData(CHOICES_KEY, [this] { return Json::Write(_choices); });
}

// They leave the device together with what is made of them.
ActiveSlots::Choices ActiveSlots::TakeChoices()
{
    if (!_choices.empty())
        KeepChoices();
    return std::exchange(_choices, {});
}

std::optional<qint64> ActiveSlots::Play(int storyId, Choice choice)
{
    const auto& times = Flags(storyId).PlayedAt;
    const int last = GetForAll(storyId, ISlotsProgress::MAX_SLOTS).Index;
    // A slot may be last only because the server names it and no time is recorded. Then the choice
    // is entered all the same.
    const bool isLast = last == choice.Slot && times.contains(_progress->Stories().GetActiveSlot(storyId));
    // Another device may still tell of an older choice, so the time is kept up behind those who read on, though not to
    // the minute.
    const bool isNews = choice.IsPage && times.size() > 1 && choice.At - TimeOf({storyId, last}) > AMinute;
    // With the last time at 1,000,000 and times for several slots, a page in the same slot at
    // 1,060,000 is left out and one at 1,060,001 is entered.
    return isLast && !isNews ? std::nullopt : std::optional(Note(storyId, choice));
}

void ActiveSlots::LeaveClosed()
{
    for (const int storyId : _progress->Stories().GetStoryIds()) {
        const StorySlot named{storyId, _progress->Stories().GetActiveSlot(storyId)}; // by the list that counts them
        // min keeps + 1 from overflowing when TimeOf gives the largest value. If the closed slot
        // was played at 5000, long ago, the open one gets 5001, just enough to pass it.
        if (!IsOpen(named) && GetForAll(storyId, ISlotsProgress::MAX_SLOTS) == named)
            Note(storyId, {GetForAll(storyId).Index, std::min(TimeOf(named), NowInUtc() - 1) + 1});
    }
}

void ActiveSlots::Begin(StorySlot slot)
{
    Note(slot.StoryId, {slot.Index, NowInUtc()});
}

qint64 ActiveSlots::Note(int storyId, Choice choice)
{
    auto flags = _saver->GetStoryFlagsData(storyId);
    auto& times = flags.PlayedAt;
    const int named = _progress->Stories().GetActiveSlot(storyId);
    // Only a fresh choice is put after all others. A page or an older choice keeps its own time
    // and may lose to another device's.
    const bool isLast = !choice.IsPage && NowInUtc() - choice.At <= AMinute;
    // A fresh choice goes 2 past each other time, which leaves room for the named slot between
    // them. With {1: 5000, 2: 7000}, choosing slot 1 at 6000 gives it 7002, and a named slot 3
    // without a time gets 7001.
    auto time = std::max(choice.At, times[choice.Slot]);
    for (const auto& [index, other] : times)
        time = std::max(time, isLast ? other + 2 : 0);
    if (isLast)
        times.try_emplace(named, time - 1); // else the server's word would count until it has heard of this
    times[choice.Slot] = time;
    Forget(_saver->SaveStoryFlagsData(storyId, flags));
    return time;
}

// It is sent with the next change.
void ActiveSlots::TakeOver(StorySlot slot, qint64 playedAt)
{
    auto flags = _saver->GetStoryFlagsData(slot.StoryId);
    auto& times = flags.PlayedAt;
    if (playedAt == 0 || times.contains(slot.Index))
        return;
    // If the active slot has a time, it is raised above the rest: with slot 2 active at 300,
    // taking over slot 1 at 500 moves slot 2 to 501.
    const int active = GetForAll(slot.StoryId).Index;
    times[slot.Index] = playedAt;
    if (times.contains(active))
        for (const auto& [index, time] : times)
            if (index != active)
                times[active] = std::max(times[active], time + 1);
    _saver->ChangeGameData({.storyFlags = {{slot.StoryId, flags}}});
}

} // namespace Code
