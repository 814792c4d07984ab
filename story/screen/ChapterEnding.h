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
class ChapterContents;
class ChapterSteps;
class IAnalyticsService;
class IChapterAds;
class ICurrencyService;
class IGameplayService;
struct OpenStory;
class IPopupBuilderService;
class ISaverService;
class IScenes;
class ISlotsService;
class ReadersChapter;
class SignalBus;
class StoryAudioPlayer;
class StoryScreenViewModelBinding;

// After the last slide: the chapter is saved, its bonus fetched, and the next one opened. The screen is there at once
// and follows what becomes known.
class ChapterEnding
{
public:
    void Construct(IGameplayService& gameplay, const OpenStory& open, ISlotsService& slotsService, ChapterSteps& steps,
        ChapterBonuses& bonuses, ICurrencyService& currency, ISaverService& saver, StoryAudioPlayer& audio,
        SignalBus& signalBus, IPopupBuilderService& popups, IScenes& scenes, ILastSlideScreen::Factory& screens,
        IAnalyticsService& analytics, const ChapterContents& contents, ReadersChapter& readersChapter,
        IChapterAds* ads);

    Task<> Show(StoryScreenViewModelBinding& story, std::function<void()> leave);

private:
    Task<> Save();
    Task<ChapterSaveResult> SaveEnd();
    Task<> FindAds();
    Task<> WatchAds();
    Task<> Continue();
    Task<bool> LoadNext(bool isNew);
    void TakeNext();
    Task<> LookForNext();
    void SeeWhatFollows();
    void ShowNow();

    IGameplayService* _gameplay = nullptr;
    const OpenStory* _open = nullptr;
    ISlotsService* _slotsService = nullptr;
    const ChapterContents* _contents = nullptr;
    ReadersChapter* _readersChapter = nullptr;
    ChapterSteps* _steps = nullptr;
    ChapterBonuses* _bonuses = nullptr;
    ICurrencyService* _currency = nullptr;
    ISaverService* _saver = nullptr;
    StoryAudioPlayer* _audio = nullptr;
    SignalBus* _signalBus = nullptr;
    IPopupBuilderService* _popups = nullptr;
    IScenes* _scenes = nullptr;
    ILastSlideScreen::Factory* _screens = nullptr;
    IAnalyticsService* _analytics = nullptr;
    IChapterAds* _ads = nullptr;

    // Fixed here: loading the next one changes what the gameplay service calls so.
    Shared<ChapterModel> _chapter, _next;
    Ref<ILastSlideScreen> _screen;
    ChapterEnd _end;
    bool _isShown = false;
    TaskSource<> _isSeen; // the screen, out of the dark
    Routine _continuing, _looking;
    Subscriptions _subscriptions;
};

} // namespace Code
