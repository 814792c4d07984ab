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
    // Fetches and fills. When that fails, the old chapters stay.
    Task<> FillChaptersModels(Stories storyModels, ContextProgress progress, std::stop_token stop = {});

    // Story id → all its chapters as delivered, disabled ones included.
    const StoryChapters& ChapterModelsDictionary() const { return _chapters; }
    // Story id → chapter id → chapter, only those that may be played.
    const ChaptersById& FilteredChapterModels() const { return _openChapters; }

    Shared<Chapters> GetStoryChapters(int storyId) const;
    Shared<Chapters> GetEnabledStoryChapters(int storyId) const;
    int GetChaptersCount(int storyId) const;

    ReadingPlace FindPlace(StorySlot slot) const;
    // Notes which slides a chapter has today, and where each of them leads. Everybody goes by that until the catalogue
    // is read anew.
    void Learn(const ChapterModel& chapter, SlideLinks slides);
    const ChapterLinks& Links() const { return _links; }
    // With this a chapter opened, and that is what its reader has. The server may tell of a newer version since, and
    // did already where an older one is published.
    struct Opened
    {
        int Id; // in the content
        SlideLinks Slides;
    };
    void NoteOpened(const ChapterModel& chapter, Opened published)
    {
        _opened.insert_or_assign(chapter.ContentId(), std::move(published));
    }
    Opened GetOpened(const ChapterModel& chapter) const;
    Shared<ChapterModel> GetCurrentChapter(StorySlot slot) const { return FindPlace(slot).Current; }
    Shared<ChapterModel> GetNextChapter(StorySlot slot) const { return FindPlace(slot).Next; }
    int GetCurrentChapterId(StorySlot slot) const; // in the content; -1 for a story without chapters
    // What the player can restart: the open chapters up to the one in which they stand. That one is missing if it is
    // closed: only their save opens it to them, and a restart would give that up.
    Chapters GetReachedChapters(StorySlot slot) const;
    // Slot → chapter; nothing for a story without chapters.
    std::optional<OrderedMap<int, Shared<ChapterModel>>> GetNextChaptersForAllSlots(int storyId) const;
    // The chapter that comes next for the slot's reader; the save of `chapter` notes it. `chapter` may stem from a
    // newer list than this one, so its place in this list counts.
    Shared<ChapterModel> GetFollowingChapter(StorySlot slot, const ChapterModel& chapter) const;
    // The same, or where that is closed the next open one behind it.
    Shared<ChapterModel> GetFollowingOpenChapter(StorySlot slot, const ChapterModel& chapter) const;
    std::set<int> GetIdsBehind(int storyId, const ChapterModel& chapter) const; // of all open chapters behind it
    // Whether slides of this and of the following open chapter have the same ids, so that an id alone doesn't tell to
    // which one it belongs. Only open chapters of the same list are compared: the studio moves slides from one chapter
    // to another, and closes a chapter that it has joined to another one.
    bool DoesShareNumbers(StorySlot slot, const ChapterModel& chapter) const;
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
    std::map<int, Opened> _opened; // by the chapters' ids in the content
};

} // namespace Code
