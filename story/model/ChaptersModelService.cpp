#include "story/model/ChaptersModelService.h"

#include "story/model/ISeasonsServices.h"

#include <algorithm>

namespace Code {

namespace {

Shared<Chapters> BuildChapters(const std::vector<ChapterDto>& records, const Seasons& seasons)
{
    auto chapters = std::make_shared<Chapters>();
    chapters->reserve(records.size());
    for (const auto& record : records) {
        const auto season = std::ranges::find(seasons, record.season_id, [](const auto& one) { return one->Id; });
        const bool hasSeason = record.season_id != 0 && season != seasons.end();
        chapters->push_back(std::make_shared<ChapterModel>(record, hasSeason ? *season : nullptr));
    }
    return chapters;
}

} // namespace

void ChaptersModelService::Construct(IChaptersDtoService& dtoService, ISeasonsModelsService& seasonsService)
{
    _dtoService = &dtoService;
    _seasonsService = &seasonsService;
}

Task<Shared<Chapters>> ChaptersModelService::GetChaptersModels(
    int storyId, QString locale, ContentDelivery seasonsContentDelivery, std::stop_token stop)
{
    const auto seasons = co_await _seasonsService->GetSeasonsModels(storyId, locale, seasonsContentDelivery, stop);
    const auto records = co_await _dtoService->GetChaptersDto(storyId, locale, stop);
    co_return records ? BuildChapters(*records, seasons) : nullptr;
}

Task<Shared<OrderedMap<int, Shared<Chapters>>>> ChaptersModelService::GetAllChaptersModels(
    QString locale, ContentDelivery seasonsContentDelivery, std::stop_token stop)
{
    const auto records = co_await _dtoService->GetAllStoriesChaptersDto(locale, stop);
    if (!records)
        co_return nullptr;
    const auto seasons = co_await _seasonsService->GetAllStoriesSeasonsModels(locale, seasonsContentDelivery, stop);
    auto chapters = std::make_shared<OrderedMap<int, Shared<Chapters>>>();
    for (const auto& [storyId, storyRecords] : *records) {
        const bool hasSeasons = seasons && seasons->contains(storyId);
        (*chapters)[storyId] = BuildChapters(storyRecords, hasSeasons ? seasons->at(storyId) : Seasons());
    }
    co_return chapters;
}

} // namespace Code
