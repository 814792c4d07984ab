#pragma once

#include "platform/Event.h"
#include "platform/Task.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

// What is loaded, and what the button that leads there has named as its price.
struct ToLoad
{
    enum class Price
    {
        Whatever, // nobody was asked
        Nothing,
        Cup
    };
    bool IsWardrobe = false; // only looked into: nothing is begun, read on or saved
    Price Costs = Price::Whatever;
    Shared<ChapterModel> Chapter{}; // for which the cup was named
};

// Loads and opens chapters; what is known of them afterwards is in OpenStory. To open a chapter: InitStory,
// ShowLoadingScreen, LoadStory; the next one of the same story needs only the last two.
class IGameplayService
{
public:
    virtual ~IGameplayService() = default;

    Event<int> OnFirstChapterComplete; // story id

    virtual Task<> InitStory(Shared<StoryModel> story, StorySlot slot) = 0;
    // Stops all loading of a story that was opened only for its wardrobe.
    virtual void ResetStory() = 0;
    // False, or an error, when the chapter can't be played; called off while the game is too old to play any. Where a
    // cup would open another chapter than was named, or nothing is left to read, the catalogue is read anew, and it is
    // called off.
    virtual Task<bool> LoadStory(ToLoad what = {}) = 0;
    // Calls a load off that finds no server, and shows the story again that was read last (LoadedStories::MayGoOn).
    virtual void GoOn() = 0;
    // At once; the chapter's banner appears on it as soon as it is there.
    virtual void ShowLoadingScreen(Shared<ChapterModel> chapter) = 0;
    virtual void HideLoadingScreen() = 0;
    virtual void SetCurrentSlide(int slideId) = 0; // -1 for none
    virtual void CompleteFirstChapter() = 0;
    virtual void ResetIsFirstChapterCompleted() = 0;
};

} // namespace Code
