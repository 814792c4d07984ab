/*
 * Requests the content records of stories, seasons, chapters, slides, stat groups and items. Each
 * method supplies the path, the record type and the locale, and leaves the request itself to
 * ContentRequests. Slides do one thing more: the language reported for them is noted, and
 * AnsweredIn gives it out later.
 */
#include "story/model/StoriesDtoService.h"

#include "story/model/ItemModel.h"
#include "story/model/SlideDto.h"
#include "story/model/StatGroups.h"
#include "story/model/TranslatedRecords.h"

namespace Code {

// Maps an int key, the story, to its list of records, so one request can bring the lists of many
// stories.
template <class T>
using ByStory = OrderedMap<int, std::vector<T>>;

void StoriesDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _content = {appServerService, requestService};
}

RecordList<StoryDto> StoriesDtoService::GetStoriesDto(Progress progress, QString locale, std::stop_token stop)
{
    // The path ends in an open locale parameter and the locale is passed separately. ReadWhatFits
    // is handed over for this list alone.
    return _content.GetTranslated<std::vector<StoryDto>>(
        "/Stories?locale=", locale, progress, stop, Json::ReadWhatFits<StoryDto>);
}

RecordList<SeasonDto> StoriesDtoService::GetSeasonsDto(int storyId, QString locale, std::stop_token stop)
{
    return _content.GetSpareTranslated<std::vector<SeasonDto>>(
        QString("/Seasons/%1?locale=").arg(storyId), locale, {}, stop);
}

RecordListsByStory<SeasonDto> StoriesDtoService::GetAllStoriesSeasonsDto(QString locale, std::stop_token stop)
{
    return _content.GetSpareTranslated<ByStory<SeasonDto>>("/SeasonsAll/?locale=", locale, {}, stop);
}

RecordList<ChapterDto> StoriesDtoService::GetChaptersDto(int storyId, QString locale, std::stop_token stop)
{
    return _content.GetTranslated<std::vector<ChapterDto>>(
        QString("/Chapters/%1?locale=").arg(storyId), locale, {}, stop);
}

RecordListsByStory<ChapterDto> StoriesDtoService::GetAllStoriesChaptersDto(QString locale, std::stop_token stop)
{
    return _content.GetSpareTranslated<ByStory<ChapterDto>>("/ChaptersAll/?locale=", locale, {}, stop);
}

RecordList<SlideDto> StoriesDtoService::GetSlidesDto(int chapterId, QString locale, std::stop_token stop)
{
    // The callback may run after this method has returned, so it copies the chapter and locale. It
    // also holds this, so the service must outlive the request.
    return _content.GetSlides<SlideDto>(chapterId, locale, stop,
        [this, chapterId, locale](const QString& language) { _languages[{chapterId, locale}] = language; });
}

QString StoriesDtoService::AnsweredIn(int chapterId, const QString& locale) const
{
    // If chapter 12 was asked for in "de" and the answer was reported as "en", this gives "en" for
    // 12 and "de". The result is empty when no language has been noted for the pair.
    const auto found = _languages.find({chapterId, locale});
    return found == _languages.end() ? QString() : found->second;
}

RecordList<StatGroupDto> StoriesDtoService::GetStatGroupsDto(int storyId, Progress progress, std::stop_token stop)
{
    return _content.GetSpareList<StatGroupDto>("/StatGroup/" + QString::number(storyId), progress, stop);
}

RecordList<ItemDto> StoriesDtoService::GetItemsDto(int storyId, Progress progress, QString locale, std::stop_token stop)
{
    return _content.GetSpareTranslated<std::vector<ItemDto>>(
        QString("/Items/%1/?locale=").arg(storyId), locale, progress, stop);
}

} // namespace Code
