/*
 * Brings the story onto the canvas and passes taps on to the loop. Initialize makes the screen,
 * clears the canvas, reports the start of the chapter and then begins the story on that screen,
 * followed by the language and the word about a missing translation. Construct must have run
 * before, as Initialize uses what it stored.
 */
#include "story/screen/StoryScreenViewModelBinding.h"

#include "server/AnalyticsEvent.h"
#include "server/IAnalyticsService.h"
#include "story/cheats/StoryCheatsService.h"
#include "story/gameplay/OpenStory.h"
#include "story/screen/MissingTranslation.h"
#include "story/screen/StoryLanguage.h"
#include "story/screen/StoryLoop.h"
#include "story/screen/StoryScreen.h"

namespace Code {

void StoryScreenViewModelBinding::tap()
{
    _loop->OnTap();
}

void StoryScreenBootstrapper::Construct(StoryScreenViewModelBinding::Factory& storyScreenFactory, StoryScreen& story,
    UICanvas& uiCanvas, const OpenStory& open, IAnalyticsService& analytics, StoryLanguage& language,
    MissingTranslation& missingTranslation, StoryCheatsService* cheats)
{
    _storyScreenFactory = &storyScreenFactory;
    _story = &story;
    _uiCanvas = &uiCanvas;
    _open = &open;
    _analytics = &analytics;
    _language = &language;
    _missingTranslation = &missingTranslation;
    _cheats = cheats;
}

void StoryScreenBootstrapper::Initialize()
{
    auto& screen = _storyScreenFactory->Create();
    _uiCanvas->ClearAll(); // the menu
    AnalyticsEvent::StoryStart(
        _analytics->GetStoryAnalyticsParam(_open->currentStoryId()), _open->currentChapter->order);
    _story->Begin(screen);
    _language->Begin();
    Forget(_missingTranslation->Tell());
    // Cheats are optional: with a null service the story opens without their screen.
    if (_cheats)
        _cheats->CreateScreen(screen);
}

} // namespace Code
