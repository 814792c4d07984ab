#pragma once

#include "platform/Task.h"
#include "story/model/ChapterModel.h"

namespace Code {

class ChapterContents;
class IGameplayService;
class IPopupBuilderService;
class ISaverService;
class IScenes;
class ISlotsProgress;
struct OpenStory;
class ReadersChapter;

// What follows the chapter that has ended, and the way into it.
class NextChapter
{
public:
    enum class Outcome
    {
        Opens,
        Closed,    // the studio has closed it since
        Failed,    // the player has been told
        CalledOff, // the player waits no longer, or something else follows by now
        Rests,     // the save does: the story goes on in another one, of which the player has been told
    };

    void Construct(IGameplayService& gameplay, const OpenStory& open, const ISlotsProgress& progress,
        ISaverService& saver, const ChapterContents& contents, ReadersChapter& readersChapter, IScenes& scenes,
        IPopupBuilderService& popups);

    // Finds it anew: the studio may have changed it while this chapter was read.
    Task<> LookForIt();
    // One that was begun already costs nothing more.
    int CoffeePrice(const ChapterModel& ended, const ChapterModel& next) const;
    // `stop` calls it off without a word as long as the loading screen isn't there: the player has changed their mind.
    Task<Outcome> Open(Shared<ChapterModel> next, bool isNew, std::stop_token stop);

private:
    Task<Outcome> Load(Shared<ChapterModel> next, bool isNew, std::stop_token stop);

    IGameplayService* _gameplay = nullptr;
    const OpenStory* _open = nullptr;
    const ISlotsProgress* _progress = nullptr;
    ISaverService* _saver = nullptr;
    const ChapterContents* _contents = nullptr;
    ReadersChapter* _readersChapter = nullptr;
    IScenes* _scenes = nullptr;
    IPopupBuilderService* _popups = nullptr;
};

} // namespace Code
