#pragma once

#include "core/AppSettingsConfig.h"
#include "platform/Progress.h"
#include "platform/Task.h"
#include "story/model/StoryModel.h"

namespace Code {

struct ChapterDto;
struct ItemDto;
struct SeasonDto;
struct SlideDto;
struct StatGroupDto;

// The stories' records as the content server has them now. Nothing when it sends nothing; JSON that doesn't fit is an
// error.
template <class T>
using RecordList = Task<Shared<std::vector<T>>>;
template <class T>
using RecordListsByStory = Task<Shared<OrderedMap<int, std::vector<T>>>>;

class IStoriesDtoService
{
public:
    virtual ~IStoriesDtoService() = default;
    virtual RecordList<StoryDto> GetStoriesDto(Progress progress, QString locale, std::stop_token stop = {}) = 0;
};
class ISeasonsDtoService
{
public:
    virtual ~ISeasonsDtoService() = default;
    virtual RecordList<SeasonDto> GetSeasonsDto(int storyId, QString locale, std::stop_token stop = {}) = 0;
    virtual RecordListsByStory<SeasonDto> GetAllStoriesSeasonsDto(QString locale, std::stop_token stop = {}) = 0;
};
class IChaptersDtoService
{
public:
    virtual ~IChaptersDtoService() = default;
    virtual RecordList<ChapterDto> GetChaptersDto(int storyId, QString locale, std::stop_token stop = {}) = 0;
    virtual RecordListsByStory<ChapterDto> GetAllStoriesChaptersDto(QString locale, std::stop_token stop = {}) = 0;
};
class ISlidesDtoService
{
public:
    virtual ~ISlidesDtoService() = default;
    virtual RecordList<SlideDto> GetSlidesDto(int chapterId, QString locale, std::stop_token stop = {}) = 0;
    // The language in which the server has really sent them when they were asked for in `locale`; null when it doesn't
    // tell.
    virtual QString AnsweredIn(int /*chapterId*/, const QString& /*locale*/) const { return {}; }
};
class IStatGroupsDtoService
{
public:
    virtual ~IStatGroupsDtoService() = default;
    virtual RecordList<StatGroupDto> GetStatGroupsDto(int storyId, Progress progress, std::stop_token stop = {}) = 0;
};
class IItemsDtoService
{
public:
    virtual ~IItemsDtoService() = default;
    virtual RecordList<ItemDto> GetItemsDto(
        int storyId, Progress progress, QString locale, std::stop_token stop = {}) = 0;
};

struct StoriesModelsServiceArgs
{
    Code::ContentDelivery ContentDelivery = Code::ContentDelivery::Server;
    QString Locale;
    bool NeedToLoadHiddenStories = false;
    bool NeedToLoadImages = true;
};

struct StoriesModelsServiceResult
{
    Shared<std::vector<StoryDto>> StoryModelsDto; // all records, disabled ones included
    Stories StoryModels;
};

class IStoriesModelService
{
public:
    virtual ~IStoriesModelService() = default;
    // Fetches the records itself when none are given. Nothing when there are none, or the token has stopped. With
    // content in bundles a story may still lack its CardConfig, and all that this names.
    virtual Task<std::optional<StoriesModelsServiceResult>> GetStoriesModels(StoriesModelsServiceArgs args,
        Shared<std::vector<StoryDto>> storiesDto, ContextProgress progress, std::stop_token token) = 0;
    // Such a story, with them. Without when they can't be had.
    virtual Task<Shared<StoryModel>> GetWhole(Shared<StoryDto> record, std::stop_token token) = 0;
};

} // namespace Code
