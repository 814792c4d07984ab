/*
 * Keeps a list of owed chapter bonuses in the player's preferences and settles it with the server.
 * Expect adds an entry, Get removes it once an answer has come, and GetExpected goes through what
 * is left. The list is stored as JSON and read afresh for each change, as it can change while a
 * request is pending. After a wait the code checks that the same player is still there before it
 * touches the list.
 */
#include "story/gameplay/ChapterBonuses.h"

#include "content/IMainAudioSource.h"
#include "economy/ICurrencyService.h"
#include "platform/FrameLoop.h"
#include "platform/Json.h"
#include "platform/LifeOf.h"
#include "platform/Log.h"
#include "save/ISlotsProgress.h"
#include "save/PlayerPreferences.h"
#include "server/IAccountService.h"
#include "story/model/ChaptersModelsStorage.h"

namespace Code {

namespace {

constexpr auto ExpectedKey = "ExpectedChapterBonuses";

// A bonus is known by story, slot and chapter; readAs doesn't count. The returned function holds
// its own copy, so it may outlive the argument.
auto IsSame(const ChapterBonusDto& one)
{
    return [one](const ChapterBonusDto& other) {
        return one.storyID == other.storyID && one.saveSlot == other.saveSlot && one.chapterID == other.chapterID;
    };
}

} // namespace

void ChapterBonuses::Construct(ICurrencyService& currency, IAccountService& account, PlayerPreferences& player,
    ChaptersModelsStorage& chapters, ISlotsProgress& slotsService, IMainAudioSource* sounds)
{
    _currency = &currency;
    _account = &account;
    _player = &player;
    _chapters = &chapters;
    _slotsService = &slotsService;
    _sounds = sounds;
}

ChapterBonuses::Expected ChapterBonuses::ReadExpected() const
{
    try {
        // A missing or unreadable list counts as empty, so callers need no error handling.
        return Json::Read<Expected>(_player->GetString(ExpectedKey)).value_or(Expected());
    } catch (const std::exception& error) {
        Log::Error(error.what());
        return {};
    }
}

void ChapterBonuses::Write(const Expected& expected)
{
    _player->SetString(ExpectedKey, QString::fromUtf8(Json::Write(expected)));
}

void ChapterBonuses::Expect(ChapterBonusDto bonus, int readAs)
{
    auto expected = ReadExpected();
    // Noting the same bonus twice keeps the first entry with its readAs.
    if (std::ranges::any_of(expected, IsSame(bonus)))
        return;
    expected.push_back({bonus, readAs});
    Write(expected);
}

std::function<bool()> ChapterBonuses::WatchPlayer() const
{
    // The id is captured now and compared at each call. If it is empty now, the function never
    // reports a change.
    return [this, player = _account->GetUId()] { return !player.isEmpty() && _account->GetUId() != player; };
}

Task<std::optional<AccrualEndOfChapterBonusModel>> ChapterBonuses::Get(ChapterBonusDto bonus, int contentId)
{
    const auto hasLeft = WatchPlayer();
    const auto given = co_await _currency->AccrualEndOfChapterBonusRequest(bonus.storyID, bonus.saveSlot, contentId);
    if (!given) {
        Log::Error("Bonus data is null.");
        co_return std::nullopt;
    }
    if (hasLeft())
        co_return given; // what is expected now is somebody else's
    auto expected = ReadExpected();
    // When two requests for one bonus overlap, the first answer removes the entry and the second
    // finds none; only the first may play the sound and fire Received.
    const bool isFirstAnswer = std::erase_if(expected, IsSame(bonus)) > 0;
    Write(expected);
    const auto account = _account->UpdateAccount();
    Forget(account);
    co_await Settled(account); // a newer reading may have overtaken it
    if (!isFirstAnswer)
        co_return given;
    if (given->Donuts > 0 && _sounds)
        _sounds->PlayPaymentSound();
    // Must come after the removal above, which finds the entry by the slot's old chapter id.
    bonus.chapterID = contentId;
    Received(bonus, *given);
    co_return given;
}

Task<> ChapterBonuses::GetExpected()
{
    const auto hasLeft = WatchPlayer();
    // This loop runs over its own copy, so Get can rewrite the stored list meanwhile.
    for (const auto& bonus : ReadExpected()) {
        // The id noted at the chapter's end wins while the content still has it; otherwise the
        // slot's progress has to tell.
        const auto getting = Get(bonus, IsThere(bonus.storyID, bonus.readAs) ? bonus.readAs : FindContentId(bonus));
        // Also ends when the player changes, so that the rest of the former player's list isn't
        // asked for in the new one's name.
        co_await WaitUntil([&] { return getting.IsDone() || hasLeft(); }, LifeOf(*this));
        if (hasLeft())
            co_return;
        co_await getting;
    }
}

bool ChapterBonuses::IsThere(int storyId, int contentId) const
{
    const auto chapters = _chapters->GetStoryChapters(storyId);
    return chapters && FindChapter(*chapters, &ChapterModel::id, contentId);
}

int ChapterBonuses::FindContentId(const ChapterBonusDto& bonus) const
{
    const auto chapters = _chapters->GetStoryChapters(bonus.storyID);
    if (!chapters || FindChapter(*chapters, &ChapterModel::id, bonus.chapterID))
        return bonus.chapterID;
    // The chapter's id is gone, so its number in the slot leads to the one now in its place: if
    // chapter 41 was number 3 and order 3 now has id 57, the result is 57. Without such a chapter
    // it stays 41.
    const int order = _slotsService->GetChapterNumber({bonus.storyID, bonus.saveSlot}, bonus.chapterID);
    const auto successor = FindChapter(*chapters, &ChapterModel::order, order);
    return successor ? successor->id : bonus.chapterID;
}

} // namespace Code
