#pragma once

#include "platform/Progress.h"
#include "save/StorySlot.h"
#include "story/model/IChaptersServices.h"
#include "story/model/ReadingPlace.h"
#include "story/model/StoryModel.h"

namespace Code {

class ILocalizationManager;
class ISlotsProgress;

// The chapters of all stories of the catalogue, for the whole run, and which of them a save slot plays now or next.
class ChaptersModelsStorage
{
public:
    using StoryChapters = OrderedMap<int, Shared<Chapters>>;
    using ChaptersById = OrderedMap<int, OrderedMap<int, Shared<ChapterModel>>>;

    void Construct(IChaptersModelService& modelService, ILocalizationManager& localization,
        const AppSettingsConfig& settings, ISlotsProgress& slotsService);

    // All that the server has, from its common list, else story by story. FillWith keeps those of the given stories.
    Task<Shared<StoryChapters>> FetchChapters(std::vector<int> storyIds, std::stop_token stop = {}) const;
    void FillWith(const StoryChapters& delivered, const Stories& storyModels, const ContextProgress& progress);
    // Both. A fill that fails leaves the old chapters as they are.
    Task<> FillChaptersModels(Stories storyModels, ContextProgress progress, std::stop_token stop = {});

    // Story id → all its chapters as delivered, disabled ones included.
    const StoryChapters& ChapterModelsDictionary() const { return _chapters; }
    // Story id → chapter id → chapter, only those that may be played.
    const ChaptersById& FilteredChapterModels() const { return _openChapters; }

    Shared<Chapters> GetStoryChapters(int storyId) const;
    Shared<Chapters> GetEnabledStoryChapters(int storyId) const;
    int GetChaptersCount(int storyId) const;

    ReadingPlace FindPlace(StorySlot slot) const;
    // What a chapter has by now. Until the catalogue is read anew all go by that.
    void Learn(const ChapterModel& chapter, SlideLinks slides);
    const ChapterLinks& Links() const { return _links; }
    Shared<ChapterModel> GetCurrentChapter(StorySlot slot) const { return FindPlace(slot).Current; }
    Shared<ChapterModel> GetNextChapter(StorySlot slot) const { return FindPlace(slot).Next; }
    int GetCurrentChapterId(StorySlot slot) const; // in the content; -1 for a story without chapters
    // To be begun anew: those that may be played, up to the one in which the reader stands. A closed one would stay
    // closed to whoever has forgotten that they were in it.
    Chapters GetReachedChapters(StorySlot slot) const;
    // Slot → chapter; nothing for a story without chapters.
    std::optional<OrderedMap<int, Shared<ChapterModel>>> GetNextChaptersForAllSlots(int storyId) const;
    // What its save names as following. The list may be older than the open story's, so a chapter's own
    // place in it counts.
    Shared<ChapterModel> GetFollowingChapter(StorySlot slot, const ChapterModel& chapter) const;
    std::set<int> GetIdsBehind(int storyId, const ChapterModel& chapter) const; // of all that are out
    // Whether slides of both have the same numbers. Only of open chapters, and by one day's list: the studio moves
    // slides from one to the other, and closes the chapters that it has made one.
    bool DoShareNumbers(int storyId, const ChapterModel& chapter, const ChapterModel& other) const;
    Shared<ChapterModel> GetPreviousChapterModel(int storyId, int chapterId) const;
    std::optional<int> GetPreviousChapterId(int storyId, int chapterId) const;

private:
    Task<StoryChapters> FetchOneByOne(std::vector<int> storyIds, std::stop_token stop) const;
    OrderedMap<int, Shared<ChapterModel>> GetOpenChapters(int storyId, const Chapters& chapters) const;

    IChaptersModelService* _modelService = nullptr;
    ILocalizationManager* _localization = nullptr;
    const AppSettingsConfig* _settings = nullptr;
    ISlotsProgress* _slots = nullptr;

    StoryChapters _chapters;
    ChaptersById _openChapters;
    ChapterLinks _links;
};

} // namespace Code
