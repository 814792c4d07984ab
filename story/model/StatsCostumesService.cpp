/*
 * Keeps account of the stat points that costumes have brought, by chapter, costume and character,
 * inside the story's save. Reads go through GetStatsDataByStoryId, which holds on to the loaded
 * save of each slot. Changes are made on a copy and handed to IStorySaves to be stored. Initialize
 * must run for the held saves to be dropped when the account changes.
 */
#include "story/model/StatsCostumesService.h"

#include "platform/Log.h"
#include "save/IChapterDataManager.h"
#include "save/ISlotsProgress.h"
#include "save/IStorySaves.h"
#include "server/IAccountService.h"

#include <algorithm>

namespace Code {

void StatsCostumesService::Construct(IStorySaves& storySaves, const ISlotsProgress& progress,
    IChapterDataManager& chapterSaves, IAccountService& account)
{
    _storySaves = &storySaves;
    _progress = &progress;
    _chapterSaves = &chapterSaves;
    _account = &account;
}

void StatsCostumesService::Initialize()
{
    // Slots carry no account, so without this the saves of the previous account would answer for
    // the next one.
    _accountChanged = _account->accountIdProperty().Watch([this](const QString&) { _saves.clear(); });
}

Task<std::optional<StatsCostumesDataChapters>> StatsCostumesService::GetStatsDataByStoryId(StorySlot slot)
{
    if (const auto known = _saves.find(slot); known != _saves.end())
        co_return known->second->GameData->statsCostumes;
    const auto save = co_await _storySaves->LoadUserStoryGameDataAsync(slot);
    // A slot without a save or without game data isn't remembered, so the next call asks the
    // storage again.
    if (!save.Exists() || !save.Value()->GameData)
        co_return std::nullopt;
    _saves[slot] = save.Value();
    co_return save.Value()->GameData->statsCostumes;
}

Task<bool> StatsCostumesService::IsAlreadyHasStatsForCostume(StorySlot slot, int costumeId)
{
    const auto data = co_await GetStatsDataByStoryId(slot);
    const auto place = _progress->GetChapterPlace(slot, _progress->GetLastChapter(slot));
    if (place.Looks.Brought.contains(costumeId)) // perhaps on another device
        co_return true;
    if (!data || !data->DataByChapters)
        co_return false;
    // The chapter doesn't matter: a costume that brought points in one chapter counts for the
    // whole slot. Chapters and costume maps may be null and are passed over.
    co_return std::ranges::any_of(*data->DataByChapters, [&](const auto& chapter) {
        return chapter.second && chapter.second->DataByCostumes && chapter.second->DataByCostumes->contains(costumeId);
    });
}

Task<> StatsCostumesService::AddStatsForCostume(
    StorySlot slot, int costumeId, int chapterId, int characterId, int characterPoints)
{
    // This is a copy, so the held save isn't touched here. Where there is no data yet, the grant
    // starts a new record.
    auto data = (co_await GetStatsDataByStoryId(slot)).value_or(StatsCostumesDataChapters());
    if (!data.DataByChapters)
        data.DataByChapters.emplace();
    auto& chapter = (*data.DataByChapters)[chapterId];
    if (!chapter)
        chapter.emplace();
    if (!chapter->DataByCostumes)
        chapter->DataByCostumes.emplace();
    // For chapter 3, costume 7, character 2 and 5 points, the entry {2, 5} ends up in the list of
    // costume 7 under chapter 3. One costume can hold entries for several characters.
    auto& granted = (*chapter->DataByCostumes)[costumeId];
    if (std::ranges::find(granted, characterId, &StatsCostumes::CharacterData::Id) != granted.end()) {
        Log::Error(
            QString("StatsCostumesService already Add stats for story=%1 chapterId = %2 costumeId=%3 characterId=%4")
                .arg(slot.StoryId)
                .arg(chapterId)
                .arg(costumeId)
                .arg(characterId));
        // Leaving before the save keeps the first grant as it is, so a repeated call can't add the
        // points twice.
        co_return;
    }
    granted.push_back({characterId, characterPoints});
    co_await _storySaves->SaveStatsDataForStoryAsync(slot, std::move(data));
}

Task<> StatsCostumesService::SetStatsDataForStory(StorySlot slot, StatsCostumesDataChapters statsCostumesData)
{
    return _storySaves->SaveStatsDataForStoryAsync(slot, std::move(statsCostumesData));
}

// The server forgets a slot's saves from a chapter number on. The numbers under which the chapters were saved decide
// here as well: clothes have brought their points for good in those that it keeps.
Task<> StatsCostumesService::ClearDataForStory(StorySlot slot, int savedAs)
{
    auto data = co_await GetStatsDataByStoryId(slot);
    // Without grants or without progress in the story, nothing is written.
    if (!data || !data->DataByChapters || !_progress->GetStoryProgress(slot))
        co_return;
    OrderedMap<int, std::optional<StatsCostumesData>> kept;
    for (const auto& [chapterId, grants] : *data->DataByChapters) {
        const auto place = _chapterSaves->GetChapterPlace(slot, chapterId);
        // With savedAs 3, chapters saved as 1 and 2 keep their grants, and those from 3 on lose
        // them. With 1 or less none are kept. A chapter whose place isn't known loses its grants
        // too.
        if (savedAs > 1 && place && place->SavedAs < savedAs)
            kept[chapterId] = grants;
    }
    data->DataByChapters = std::move(kept);
    co_await _storySaves->SaveStatsDataForStoryAsync(slot, std::move(*data));
}

} // namespace Code
