#pragma once

#include "platform/Container.h"
#include "platform/SignalBus.h"
#include "story/gameplay/IGameplayService.h"

namespace Code {

class ChapterAhead;
class ChapterLoading;
class ChapterRegistration;
class IGameUpdateService;
class ISlotsProgress;
class IStorySaves;
class IconsService;
class LoadedStories;
class ReadersChapter;
class StoryHero;
class StoryLoadingScreen;
class StoryTranslation;

// Decides which chapter opens, and in which order that is prepared.
class GameplayService : public IGameplayService, public IInitializable, public IDisposable
{
public:
    // The last two may be null: then nothing asks for an update of the game, and no icons are loaded.
    void Construct(OpenStory& open, LoadedStories& stories, ReadersChapter& readersChapter, const ChapterAhead& ahead,
        StoryLoadingScreen& loadingScreen, ChapterLoading& loading, ChapterRegistration& registration,
        StoryTranslation& translation, StoryHero& hero, const ISlotsProgress& progress, IStorySaves& saves,
        SignalBus& signalBus, IGameUpdateService* gameUpdateService, IconsService* iconsService);
    void Initialize() override;
    void Dispose() override;

    Task<> InitStory(Shared<StoryModel> story, StorySlot slot) override;
    void ResetStory() override;
    Task<bool> LoadStory(ToLoad what) override;
    void GoOn() override;
    void ShowLoadingScreen(Shared<ChapterModel> chapter) override;
    void HideLoadingScreen() override;
    void SetCurrentSlide(int slideId) override { _open->CurrentSlideId = slideId; }
    void CompleteFirstChapter() override;
    void ResetIsFirstChapterCompleted() override { _open->IsFirstChapterCompleted = false; }

private:
    bool IsUpdateNeeded() const;
    void CallOff();
    bool IsStill(const ChapterModel& named) const;
    // What the player was offered has changed: reads the catalogue anew, so that the button names what comes next now,
    // and throws Cancelled.
    Task<> CallOffWithNews(std::stop_token token);
    Task<bool> LoadChapter(bool isWardrobe, bool isOffered, std::stop_token token);

    OpenStory* _open = nullptr;
    LoadedStories* _stories = nullptr;
    ReadersChapter* _readersChapter = nullptr;
    const ChapterAhead* _ahead = nullptr;
    StoryLoadingScreen* _loadingScreen = nullptr;
    ChapterLoading* _loading = nullptr;
    ChapterRegistration* _registration = nullptr;
    StoryTranslation* _translation = nullptr;
    StoryHero* _hero = nullptr;
    const ISlotsProgress* _progress = nullptr;
    IStorySaves* _saves = nullptr;
    SignalBus* _signalBus = nullptr;
    IGameUpdateService* _gameUpdateService = nullptr;
    IconsService* _iconsService = nullptr;

    Subscription _needUpdate, _calledOff;
};

} // namespace Code
