/*
 * Holds the unconfirmed chapter saves in memory and writes the whole list to the device after each
 * change. Load has to come first, as it sets the storage that Keep writes to. Add then appends or
 * replaces a save, First gives the oldest of a slot, and End or Forget takes saves out again.
 */
#include "save/UnsentChapters.h"

#include "platform/Log.h"
#include "save/SaveLoad.h"

#include <ranges>

namespace Code {

namespace {

constexpr auto UNSENT_CHAPTERS_KEY = "unsent_chapter_saves";

auto IsOf(int storyId, int slotIndex)
{
    return [=](const auto& save) { return save.data.storyID == storyId && save.data.saveSlot == slotIndex; };
}

} // namespace

void UnsentChapters::Load(ILocalSaveLoad& local)
{
    _local = &local;
    _saves.clear();
    try {
        const auto text = local.LoadData({UNSENT_CHAPTERS_KEY});
        // The text is parsed before the loop begins, so an error leaves the list empty. Saves
        // without one of these four ids are dropped, because Places dereferences the story and
        // slot unchecked.
        for (const auto& save : Json::Read<std::vector<ChapterDto>>(text).value_or(std::vector<ChapterDto>()))
            if (save.storyID && save.saveSlot && save.chapterID && save.chapterNumber)
                _saves.push_back({save});
    } catch (const JsonError& error) {
        Log::Error(QString("[ChapterDataManager] Unsent saves can't be read: ") + error.what());
    }
}

void UnsentChapters::Keep() const
{
    std::vector<ChapterDto> saves;
    std::ranges::copy(_saves | std::views::transform(&Save::data), std::back_inserter(saves));
    _local->SaveData({UNSENT_CHAPTERS_KEY, Json::Write(saves)});
}

Task<> UnsentChapters::Add(const ChapterDto& save)
{
    // Only the slot's newest save may be replaced. After chapters 4 and 5, another save of 5 takes
    // the place of the last one, but one of 4 is appended behind 5, which keeps the order. The
    // story and slot must be set.
    const auto newest = std::find_if(_saves.rbegin(), _saves.rend(), IsOf(*save.storyID, *save.saveSlot));
    const bool isSameChapter = newest != _saves.rend() && newest->data.chapterID == save.chapterID;
    // A replaced entry keeps its isSaved, so whoever waits for the older save now waits for the
    // newer one.
    auto& unsent = isSameChapter ? *newest : _saves.emplace_back();
    unsent.data = save;
    Keep();
    return unsent.isSaved.GetTask();
}

std::optional<SaverSystem::ChapterDto> UnsentChapters::First(int storyId, int slotIndex) const
{
    const auto first = std::ranges::find_if(_saves, IsOf(storyId, slotIndex));
    return first == _saves.end() ? std::nullopt : std::optional(first->data);
}

void UnsentChapters::End(const ChapterDto& save)
{
    const auto ended = std::ranges::find(_saves, save, &Save::data);
    if (ended == _saves.end())
        return;
    // Copied because erasing destroys the entry. It is finished last, when the list and the device
    // already agree, in case those who wait go on at once and call in here.
    const auto outcome = ended->isSaved;
    _saves.erase(ended);
    Keep();
    outcome.Finish();
}

void UnsentChapters::Forget(int storyId, int slotIndex, int fromChapterOrder)
{
    // The bound is included: from 3 on, chapters 3 and 4 go and 2 stays.
    const auto forgotten = std::erase_if(_saves, [&](const auto& save) {
        return IsOf(storyId, slotIndex)(save) && save.data.chapterNumber >= fromChapterOrder;
    });
    if (forgotten)
        Keep();
}

std::set<std::pair<int, int>> UnsentChapters::Places() const
{
    std::set<std::pair<int, int>> places;
    for (const auto& save : _saves)
        places.emplace(*save.data.storyID, *save.data.saveSlot);
    return places;
}

} // namespace Code
