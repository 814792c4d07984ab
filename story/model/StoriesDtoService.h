#pragma once

#include "story/model/ContentRequests.h"
#include "story/model/IStoriesServices.h"

namespace Code {

class StoriesDtoService : public IStoriesDtoService
{
public:
    void Construct(IAppServerService& appServerService, IRequestService& requestService);

    List<StoryDto> GetStoriesDto(Progress progress, QString locale, std::stop_token stop) override;
    List<SeasonDto> GetSeasonsDto(int storyId, QString locale, std::stop_token stop) override;
    ListsByStory<SeasonDto> GetAllStoriesSeasonsDto(QString locale, std::stop_token stop) override;
    List<ChapterDto> GetChaptersDto(int storyId, QString locale, std::stop_token stop) override;
    ListsByStory<ChapterDto> GetAllStoriesChaptersDto(QString locale, std::stop_token stop) override;
    List<SlideDto> GetSlidesDto(int chapterId, QString locale, std::stop_token stop) override;
    List<StatGroupDto> GetStatGroupsDto(int storyId, Progress progress, std::stop_token stop) override;
    List<ItemDto> GetItemsDto(int storyId, Progress progress, QString locale, std::stop_token stop) override;

private:
    ContentRequests _content;
};

} // namespace Code
