#pragma once

#include "platform/Container.h"
#include "platform/Ref.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "save/ChapterSaveResult.h"
#include "story/model/ChapterModel.h"
#include "story/screen/ILastSlideScreen.h"

namespace Code {

class ChapterBonuses;
class ChapterSteps;
class EndingAd;
class IAnalyticsService;
class ICurrencyService;
class IGameplayService;
struct OpenStory;
class NextChapter;
class SignalBus;
class StoryAudioPlayer;
class StoryScreenViewModelBinding;

// After the last slide: saves the chapter, fetches its bonus, and leads on. The screen is there at once and follows
// what becomes known.
class ChapterEnding
{
public:
    void Construct(IGameplayService& gameplay, const OpenStory& open, ChapterSteps& steps, ChapterBonuses& bonuses,
        NextChapter& nextChapter, EndingAd& ad, ICurrencyService& currency, StoryAudioPlayer& audio,
        SignalBus& signalBus, ILastSlideScreen::Factory& screens, IAnalyticsService& analytics);

    Task<> Show(StoryScreenViewModelBinding& story, std::function<void()> leave);

private:
    Task<> Save();
    Task<ChapterSaveResult> SaveEnd();
    Task<> FindAd();
    Task<> WatchAd();
    Task<> Continue(std::function<void()> leave);
    void TakeNext();
    Task<> LookForNext();
    void AskAnew();
    void SeeWhatFollows();
    void ShowNow();

    IGameplayService* _gameplay = nullptr;
    const OpenStory* _open = nullptr;
    ChapterSteps* _steps = nullptr;
    ChapterBonuses* _bonuses = nullptr;
    NextChapter* _nextChapter = nullptr;
    EndingAd* _ad = nullptr;
    ICurrencyService* _currency = nullptr;
    StoryAudioPlayer* _audio = nullptr;
    SignalBus* _signalBus = nullptr;
    ILastSlideScreen::Factory* _screens = nullptr;
    IAnalyticsService* _analytics = nullptr;

    // The chapter that has ended, and the one behind it. They are kept here, as OpenStory changes when the next one is
    // loaded.
    Shared<ChapterModel> _chapter, _next;
    int _readAs = 0; // its id in the content when it ended: its last slides may belong to another one by now
    Ref<ILastSlideScreen> _screen;
    ChapterEnd _end;
    bool _isShown = false;
    bool _isGoingOn = false; // to the next chapter
    TaskSource<> _isSeen;    // done when the screen has come out of the dark
    Routine _continuing, _looking;
    Subscriptions _subscriptions;
};

} // namespace Code
