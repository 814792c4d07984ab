#include "story/model/StoriesDtoService.h"

#include "story/model/ChapterModel.h"
#include "story/model/ItemModel.h"
#include "story/model/OriginalTexts.h"
#include "story/model/SlideDto.h"
#include "story/model/StatGroups.h"

namespace Code {

void StoriesDtoService::Construct(IAppServerService& appServerService, IRequestService& requestService)
{
    _content = {appServerService, requestService};
}

RecordList<StoryDto> StoriesDtoService::GetStoriesDto(Progress progress, QString locale, std::stop_token stop)
{
    return WithAllTexts<std::vector<StoryDto>>(locale, stop, [=, this](const QString& language, std::stop_token stop) {
        return _content.GetListOfThoseThatFit<StoryDto>("/Stories?locale=" + language, progress, stop);
    });
}

RecordList<SeasonDto> StoriesDtoService::GetSeasonsDto(int storyId, QString locale, std::stop_token stop)
{
    return _content.GetSpareList<SeasonDto>(QString("/Seasons/%1?locale=%2").arg(storyId).arg(locale), {}, stop);
}

RecordListsByStory<SeasonDto> StoriesDtoService::GetAllStoriesSeasonsDto(QString locale, std::stop_token stop)
{
    return _content.GetSpareListsByStory<SeasonDto>("/SeasonsAll/?locale=" + locale, stop);
}

RecordList<ChapterDto> StoriesDtoService::GetChaptersDto(int storyId, QString locale, std::stop_token stop)
{
    return _content.GetList<ChapterDto>(QString("/Chapters/%1?locale=%2").arg(storyId).arg(locale), {}, stop);
}

RecordListsByStory<ChapterDto> StoriesDtoService::GetAllStoriesChaptersDto(QString locale, std::stop_token stop)
{
    return _content.GetSpareListsByStory<ChapterDto>("/ChaptersAll/?locale=" + locale, stop);
}

RecordList<SlideDto> StoriesDtoService::GetSlidesDto(int chapterId, QString locale, std::stop_token stop)
{
    return _content.GetSlides<SlideDto>(chapterId, locale, stop,
        [this, chapterId, locale](const QString& language) { _languages[{chapterId, locale}] = language; });
}

QString StoriesDtoService::AnsweredIn(int chapterId, const QString& locale) const
{
    const auto found = _languages.find({chapterId, locale});
    return found == _languages.end() ? QString() : found->second;
}

RecordList<StatGroupDto> StoriesDtoService::GetStatGroupsDto(int storyId, Progress progress, std::stop_token stop)
{
    return _content.GetSpareList<StatGroupDto>("/StatGroup/" + QString::number(storyId), progress, stop);
}

RecordList<ItemDto> StoriesDtoService::GetItemsDto(int storyId, Progress progress, QString locale, std::stop_token stop)
{
    return WithAllTexts<std::vector<ItemDto>>(locale, stop, [=, this](const QString& language, std::stop_token stop) {
        return _content.GetSpareList<ItemDto>(
            QString("/Items/%1/?locale=%2").arg(storyId).arg(language), progress, stop);
    });
}

} // namespace Code
