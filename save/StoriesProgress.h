#pragma once

#include "platform/Json.h"
#include "save/StorySlot.h"

#include <set>
#include <vector>

namespace Code {

struct ChapterProgressDto
{
    int chapterID = 0;
    std::optional<int> slideID; // where the chapter stopped
    bool done = false;
    friend bool operator==(const ChapterProgressDto&, const ChapterProgressDto&) = default;
};

struct StoryProgressDto
{
    int storyID = 0;
    int slotsCount = 0;
    int activeSlot = 0;
    int chaptersCompleted = 0;
    int chaptersTotal = 0;
    int maxChapter = 0;
    OrderedMap<int, ChapterProgressDto> chapters;
    bool done = false;
};

// One save slot over all stories. Each is read for itself, so that a spoilt one doesn't take the others along.
struct UserStoryProgressDto
{
    OrderedMap<int, Json::Value> stories;
    std::vector<int> slotsPrice;
    int saveSlot = 0;
};

struct ProgressDto
{
    std::optional<OrderedMap<int, UserStoryProgressDto>> slots_; // Qt keeps the word without the underscore for itself
};

BOOST_DESCRIBE_STRUCT(ChapterProgressDto, (), (chapterID, slideID, done))
BOOST_DESCRIBE_STRUCT(StoryProgressDto, (),
    (storyID, slotsCount, activeSlot, chaptersCompleted, chaptersTotal, maxChapter, chapters, done))
BOOST_DESCRIBE_STRUCT(UserStoryProgressDto, (), (stories, slotsPrice, saveSlot))
BOOST_DESCRIBE_STRUCT(ProgressDto, (), (slots_))

// How far one story got in one save slot. The chapters stand in the order in which the server names them: the last one
// is where the player is.
struct StoryProgressModel
{
    int StoryId = 0;
    int SaveSlot = 0;
    int SlotsCount = 0;
    int ActiveSlot = 0;
    int ChaptersCompleted = 0;
    int ChaptersCompletedOverTime = 0;
    int ChaptersTotal = 0;
    bool IsDone = false;
    std::vector<int> SlotPrices;
    OrderedMap<int, ChapterProgressDto> Chapters;
    friend bool operator==(const StoryProgressModel&, const StoryProgressModel&) = default;
};

// The progress of all stories in all slots, as of the last refresh.
class UserStoriesProgressCache
{
public:
    struct StoryProgress
    {
        // These three belong to the story. The server tells them with each slot, and the last one counts.
        int ActiveSlot = 1;
        int SlotsCount = 0; // how many are open, whatever their numbers
        std::vector<int> SlotPrices;
        OrderedMap<int, StoryProgressModel> Slots;
        std::set<int> UnreadableSlots; // the server has something there: not to be taken for new ones
    };

    void AddStoryProgressModel(StorySlot slot, StoryProgressModel model);
    void AddUnreadableSlot(StorySlot slot);

    int GetActiveSlot(int storyId) const; // 1 for a story that hasn't been played
    // These point into the cache and are gone with the next refresh; null when there is nothing.
    const StoryProgress* Find(int storyId) const;
    const StoryProgressModel* Find(StorySlot slot) const;
    // Also of a slot or a story that the server doesn't know.
    void SetChapter(StorySlot slot, ChapterProgressDto chapter);
    void SetSlide(StorySlot slot, int chapterId, int slideId); // of a chapter that the server knows
    std::vector<int> GetStoryIds() const;

private:
    OrderedMap<int, StoryProgress> _stories;
};

UserStoriesProgressCache BuildStoriesProgress(const QByteArray& answer);

} // namespace Code
