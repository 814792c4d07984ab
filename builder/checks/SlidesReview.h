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

template <class T>
StoryParts::Owners OwnersOf(const Shared<std::vector<T>>& records)
{
    if (!records)
        return std::nullopt;
    std::map<int, int> owners;
    for (const auto& record : *records)
        if constexpr (requires { record.character; })
            owners[record.id] = record.character;
        else
            owners[record.id] = 0;
    return owners;
}

// A table among a chapter's texts: the things, clothes and people that its slides name though the story has none such.
// These are the writer's mistakes. Whatever else a reader would lack hasn't been published yet, and holds the chapter
// back.
constexpr auto LostPartsTable = "lost_parts";
inline QString NameLostPart(int slide, const SlideMistake& mistake)
{
    return QString::number(slide) + ' ' + mistake.Field + ' ' + mistake.Value;
}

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
