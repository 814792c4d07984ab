/*
 * One class stands behind six record interfaces, so they share a single ContentRequests and need
 * one Construct call. Apart from that, its only state is the map of slide languages, which
 * GetSlidesDto fills and AnsweredIn reads.
 */
#pragma once

#include "story/model/ContentRequests.h"
#include "story/model/IStoriesServices.h"

namespace Code {

class StoriesDtoService : public IStoriesDtoService,
                          public ISeasonsDtoService,
                          public IChaptersDtoService,
                          public ISlidesDtoService,
                          public IStatGroupsDtoService,
                          public IItemsDtoService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService);

    RecordList<StoryDto> GetStoriesDto(Progress progress, QString locale, std::stop_token stop) override;
    RecordList<SeasonDto> GetSeasonsDto(int storyId, QString locale, std::stop_token stop) override;
    RecordListsByStory<SeasonDto> GetAllStoriesSeasonsDto(QString locale, std::stop_token stop) override;
    RecordList<ChapterDto> GetChaptersDto(int storyId, QString locale, std::stop_token stop) override;
    RecordListsByStory<ChapterDto> GetAllStoriesChaptersDto(QString locale, std::stop_token stop) override;
    RecordList<SlideDto> GetSlidesDto(int chapterId, QString locale, std::stop_token stop) override;
    // Call it with the same chapter and locale as GetSlidesDto, once that has its answer. The
    // locale is the one asked for, not the one received.
    QString AnsweredIn(int chapterId, const QString& locale) const override;
    RecordList<StatGroupDto> GetStatGroupsDto(int storyId, Progress progress, std::stop_token stop) override;
    RecordList<ItemDto> GetItemsDto(int storyId, Progress progress, QString locale, std::stop_token stop) override;

private:
    ContentRequests _content;
    // A later answer for the same pair replaces the earlier entry.
    std::map<std::pair<int, QString>, QString> _languages; // of slides, by the chapter and what was asked for
};

} // namespace Code
