/*
 * Loads all that an open chapter needs, in stages that move one loading bar. LoadContent first
 * gets the bundles, if the content comes in them, then the slides and models side by side, and
 * last the files that the first slides need. What is loaded goes into the shared LoadedStory,
 * which each task keeps alive through its own pointer. A newer load stops this one through
 * content.token, so the token is checked after waits before shared state is changed.
 */
#include "story/gameplay/ChapterLoading.h"

#include "content/IAssetBundleService.h"
#include "content/IAsyncAudioClipsCreateService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "core/ParallelProgress.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "story/gameplay/ChapterFiles.h"
#include "story/gameplay/ChapterPictures.h"
#include "story/gameplay/ChapterRegistration.h"
#include "story/gameplay/LoadedStories.h"
#include "story/gameplay/LostParts.h"
#include "story/gameplay/StoryLoadingScreen.h"
#include "story/gameplay/StoryModelsLoader.h"
#include "story/model/ISlidesServices.h"

namespace Code {

void ChapterLoading::Construct(ISlidesModelService& slides, StoryModelsLoader& models, ChapterPictures& pictures,
    const ChapterFiles& files, IAsyncSpriteCreateService& sprites, IAsyncAudioClipsCreateService& sounds,
    IAssetBundleService& bundles, const AppSettingsConfig& settings, const StoryLoadingScreen& screen,
    ChapterRegistration& registration)
{
    _slides = &slides;
    _models = &models;
    _pictures = &pictures;
    _files = &files;
    _sprites = &sprites;
    _sounds = &sounds;
    _bundles = &bundles;
    _settings = &settings;
    _screen = &screen;
    _registration = &registration;
}

// May be called ahead of LoadContent to gain time; the task waits in OpeningBundles until
// LoadBundles takes it over.
void ChapterLoading::BeginStoryBundles(LoadedStory& story)
{
    if (_settings->ContentDelivery == ContentDelivery::Bundles)
        story.OpeningBundles = _bundles->LoadStoryBundles(story.Known().Slot(), _screen->Part(0.3F, 0.5F));
}

Task<bool> ChapterLoading::LoadContent(std::shared_ptr<LoadedStory> story, StoryContent content, bool isWardrobe)
{
    // A copy with its own stop token, so that the preloads end with this method and not with the
    // load's token.
    auto prices = content;
    std::stop_source asking;
    prices.token = asking.get_token();
    // Runs on every way out, also on a failure or an exception, and stops preloads that nobody
    // waits for any more.
    const auto opened = qScopeGuard([&asking] { asking.request_stop(); });
    const auto preloads = _models->Preload(story->Known().currentStoryModel, prices);
    story->Known().ContentDelivery = content.delivery;
    if (!co_await LoadBundles(story, content, isWardrobe))
        co_return false;
    const bool isServer = content.delivery == ContentDelivery::Server;
    // Pictures and sounds would pile up from chapter to chapter, so those of the last one are dropped.
    if (!isWardrobe) {
        co_await _sprites->ClearStorageExcept({AssetsGroups::MainMenu, AssetsGroups::Seasons, AssetsGroups::Stats});
        co_await _sounds->ClearAudioClipsInStorage();
    }
    ThrowIfStopped(content.token);
    constexpr Seconds patience = 3s;
    const float done = _registration->IsDue() ? 0.75F : 0.95F; // its registration takes some answers more
    // The bar's share for slides and models ends here and that for the files begins: with bundles
    // they run from 0.55 to 0.6 and then to 0.95, or to 0.75 if a registration is due.
    const float records = isServer ? 0.5F : 0.6F;
    const ParallelProgress parts(_screen->Part(isServer ? 0.3F : 0.55F, records), 2);
    // Started before the slides and awaited at the very end, so it overlaps with the other work; a
    // slow picture holds the chapter up for three seconds at most.
    const auto background =
        SettledWithin(patience, _pictures->LoadBackgroundBefore(story, content.token), content.token);
    const auto models = LoadModels(story, content, preloads, parts[1]);
    const auto slides = co_await _slides->GetSlidesModels(content, 0, -1, parts[0], true);
    ThrowIfStopped(content.token); // a newer load has begun: its slides and its loading screen aren't ours
    story->Known().slides = slides;
    if (!slides) {
        Log::Error("SlideModel array is null.");
        co_return false;
    }
    Forget(_pictures->LoadEndBanner(story, content.token));
    // The check for lost parts below needs the models as well as the slides.
    co_await models;
    LogLostParts(story->Known(), *slides);
    // For the wardrobe the files are asked for too, but not waited for.
    const auto files = _files->Bring(_registration->AskingForRegistration(_screen->Part(records, done)), content.token);
    if (!isWardrobe)
        co_await files;
    co_await _slides->UntilTranslated(content.token);
    co_await background;
    co_return true;
}

Task<bool> ChapterLoading::LoadBundles(std::shared_ptr<LoadedStory> story, StoryContent content, bool isWardrobe)
{
    if (content.delivery == ContentDelivery::Server)
        co_return true;
    // Nobody has begun the story's bundles early, so they start now.
    if (!story->OpeningBundles)
        BeginStoryBundles(*story);
    // Empties the field while taking the task, so a later load of this story starts a new one
    // instead of awaiting this one again.
    bool isLoaded = co_await Within(*std::exchange(story->OpeningBundles, std::nullopt), content.token);
    // The chapter's bundles are loaded even if the story's have failed; the result is true only if
    // both succeed.
    isLoaded &= co_await _bundles->LoadChapterBundles(
        story->Known().currentChapter, _screen->Part(0.5F, 0.55F), isWardrobe, content.token);
    co_return isLoaded;
}

Task<> ChapterLoading::LoadModels(
    std::shared_ptr<LoadedStory> story, StoryContent content, Task<> preloads, Progress progress)
{
    constexpr Seconds patience = 10s; // they bring the server's prices; without them those in the bundles count
    // Only bundles have prices to fall back on, so only there does the wait have a time limit. The
    // models are loaded after it, to find the preloaded records.
    if (content.delivery == ContentDelivery::Bundles)
        co_await SettledWithin(patience, preloads, content.token);
    else
        co_await Within(preloads, content.token);
    co_await _models->Load(story, content, progress);
}

} // namespace Code
