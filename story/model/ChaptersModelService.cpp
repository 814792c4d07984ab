/*
 * Builds chapter models from records and seasons. Loading the whole catalogue also keeps its
 * records, seasons and locale, and a later request for one story in the same language draws on
 * them to fetch less. The slides' objects are kept by chapter id in _slides, so that models built
 * at different times share what is known of a chapter.
 */
#include "story/model/ChaptersModelService.h"

#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "story/model/IStoriesServices.h"
#include "story/model/TranslatedRecords.h"

#include <algorithm>

namespace Code {

namespace {

// A chapter may go without a season: when it names none (0), when the seasons didn't come, or when
// its season isn't among them. The last case is logged.
Shared<ISeasonModel> FindSeason(const ChapterDto& chapter, const Seasons* seasons)
{
    if (chapter.season_id == 0 || !seasons)
        return nullptr;
    const auto season = std::ranges::find(*seasons, chapter.season_id, [](const auto& one) { return one->Id; });
    if (season != seasons->end())
        return *season;
    Log::Error(QString("Chapter %1: there is no season %2").arg(chapter.id).arg(chapter.season_id));
    return nullptr;
}

// Waits for the seasons, but only some seconds: the chapters can be read without them.
template <class T>
Task<T> SoonOrNone(Task<T> seasons, std::stop_token stop)
{
    co_await SettledWithin(Translation::Patience, seasons, stop);
    // After the time is up the caller gets an empty value, a null pointer or an empty list
    // depending on T.
    co_return seasons.IsDone() ? seasons.Result() : T();
}

} // namespace

void ChaptersModelService::Construct(IChaptersDtoService& dtoService, ISeasonsModelsService& seasonsService)
{
    _dtoService = &dtoService;
    _seasonsService = &seasonsService;
}

Shared<Chapters> ChaptersModelService::Build(const std::vector<ChapterDto>& records, const Seasons* seasons)
{
    auto chapters = std::make_shared<Chapters>();
    chapters->reserve(records.size());
    for (const auto& record : records) {
        auto chapter = std::make_shared<ChapterModel>(record, FindSeason(record, seasons));
        // The first model of a chapter puts in its own slides object. When chapter 101 is built
        // again, try_emplace returns the stored one, and the new model's unknown slides are
        // replaced by it.
        chapter->slides = _slides.try_emplace(chapter->id, chapter->slides).first->second;
        chapters->push_back(std::move(chapter));
    }
    return chapters;
}

// The menu has loaded the chapters' translated names with the catalogue. They are used again here, so that only the
// Russian records need to be fetched.
Task<Shared<std::vector<ChapterDto>>> ChaptersModelService::FetchRecords(
    int storyId, QString locale, std::stop_token stop)
{
    // The locale is compared before _listed is read: both are set together, so a match shows that
    // there is a list.
    if (locale == "ru" || _listedIn != locale || !_listed->contains(storyId))
        co_return co_await _dtoService->GetChaptersDto(storyId, locale, stop);
    // Holds on to the records during the wait, as a reload of the catalogue may replace _listed.
    const auto listed = _listed;
    auto records = co_await _dtoService->GetChaptersDto(storyId, "ru", stop);
    // This pointer shows one story's records but shares ownership of the whole map, so nothing is
    // copied.
    Translation::Take(records, Shared<std::vector<ChapterDto>>(listed, &listed->at(storyId)));
    co_return records;
}

// Those that the menu has loaded, if they are all that the chapters name.
const Seasons* ChaptersModelService::FindListedSeasons(
    int storyId, const QString& locale, const std::vector<ChapterDto>& records) const
{
    if (!_listedSeasons || _listedIn != locale || !_listedSeasons->contains(storyId))
        return nullptr;
    const auto& seasons = _listedSeasons->at(storyId);
    const auto isListed = [&](const ChapterDto& chapter) {
        return chapter.season_id == 0 ||
               std::ranges::any_of(seasons, [&](const auto& season) { return season->Id == chapter.season_id; });
    };
    // One missing season is enough to fetch them all: if the chapters name 1 and 2 and only 1 is
    // listed, the answer is null.
    return std::ranges::all_of(records, isListed) ? &seasons : nullptr;
}

Task<Shared<Chapters>> ChaptersModelService::GetChaptersModels(
    int storyId, QString locale, ContentDelivery seasonsContentDelivery, std::stop_token stop)
{
    const auto records = co_await FetchRecords(storyId, locale, stop);
    if (!records)
        co_return nullptr;
    // The pointer leads into _listedSeasons, which a reload replaces, so it is used at once, with
    // no wait in between.
    if (const auto* listed = FindListedSeasons(storyId, locale, *records))
        co_return Build(*records, listed);
    const auto seasons = co_await SoonOrNone(
        _seasonsService->GetSeasonsModels(storyId, std::move(locale), seasonsContentDelivery, stop), stop);
    co_return Build(*records, &seasons);
}

Task<Shared<OrderedMap<int, Shared<Chapters>>>> ChaptersModelService::GetAllChaptersModels(
    QString locale, ContentDelivery seasonsContentDelivery, std::stop_token stop)
{
    // Both requests are made before either is awaited, so the seasons can arrive while the
    // chapters load.
    const auto chaptersAnswer = _dtoService->GetAllStoriesChaptersDto(locale, stop);
    const auto seasonsAnswer = _seasonsService->GetAllStoriesSeasonsModels(locale, seasonsContentDelivery, stop);
    const auto records = co_await chaptersAnswer;
    if (!records)
        co_return nullptr;
    const auto seasons = co_await SoonOrNone(seasonsAnswer, stop);
    // Reached only with new records: a failed load keeps the old catalogue and its slides. From
    // here to the end nothing waits, so nobody sees the records of one language beside the seasons
    // of another.
    _slides.clear();
    _listed = records;
    _listedSeasons = seasons;
    _listedIn = locale;
    auto chapters = std::make_shared<OrderedMap<int, Shared<Chapters>>>();
    for (const auto& [storyId, storyRecords] : *records) {
        // A story without seasons gets null rather than an empty list, which keeps FindSeason from
        // logging its chapters.
        const bool hasSeasons = seasons && seasons->contains(storyId);
        (*chapters)[storyId] = Build(storyRecords, hasSeasons ? &seasons->at(storyId) : nullptr);
    }
    co_return chapters;
}

} // namespace Code
