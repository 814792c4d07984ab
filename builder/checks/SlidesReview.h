#pragma once

#include "platform/Task.h"
#include "story/model/SlideMistakes.h"
#include "story/model/StoryModel.h"

namespace Code {

class IChaptersDtoService;
class IItemsDtoService;
class ISeasonsDtoService;
class LookDtoService;
struct BuilderSettings;
struct StoryJob;

// Takes a chapter's slides as the game does, and tells the writer what it would leave out or guess.
class SlidesReview
{
public:
    void Construct(LookDtoService& looks, IItemsDtoService& items, IChaptersDtoService& chapters,
        ISeasonsDtoService& seasons, const BuilderSettings& settings)
    {
        _settings = &settings;
        _looks = &looks;
        _items = &items;
        _chapters = &chapters;
        _seasons = &seasons;
    }

    Task<> Read(Shared<StoryModel> story, int chapterId, Shared<std::vector<SlideDto>> slides, StoryJob& job,
        std::stop_token token) const;

private:
    Task<> CheckChapter(int storyId, int chapterId, StoryJob& job, std::stop_token token) const;
    Task<StoryParts> LoadParts(Shared<StoryModel> story, int chapterId, std::stop_token token) const;

    LookDtoService* _looks = nullptr;
    IItemsDtoService* _items = nullptr;
    IChaptersDtoService* _chapters = nullptr;
    ISeasonsDtoService* _seasons = nullptr;
    const BuilderSettings* _settings = nullptr;
};

} // namespace Code
