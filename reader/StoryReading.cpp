/*
 * Brings up the game's services without a screen and leads them from the login to a chapter that
 * can be read. One container holds the application's services, and a second, created from it,
 * those of the story scene with the chapter reader. Enter logs in and loads the catalogue, which
 * listing and opening stories rely on. Open and OpenNext choose the chapter in different ways,
 * then both go through Load, which hands over to the reader.
 */
#include "reader/StoryReading.h"

#include "content/FileCacheService.h"
#include "content/bundles/BundleLists.h"
#include "core/ILocalizationManager.h"
#include "core/LanguageProvider.h"
#include "economy/IInGamePurchasesService.h"
#include "outfits/OutfitContainerService.h"
#include "platform/AppLife.h"
#include "platform/FrameLoop.h"
#include "reader/WithoutScreen.h"
#include "save/IChaptersEquippedItemsService.h"
#include "save/ILocalStoryProgressService.h"
#include "save/ISaverService.h"
#include "save/ISlotsCache.h"
#include "save/ISlotsProgress.h"
#include "save/SaveBindings.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"
#include "server/IConnect.h"
#include "story/StoryBindings.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/ReadersChapter.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"
#include "wardrobe/WardrobeBindings.h"
#include "wardrobe/panels/WardrobeController.h"

namespace Code {

StoryReading::StoryReading(const Options& options)
{
    ComposeWithoutScreen(*_application, options.settings, options.addresses, options.preferences);
    _application->Start();

    _story = Container::Create(_application);
    BindSavesOfScene(*_story);
    BindStoriesOfStoryScene(*_story);
    BindWardrobeOfScene(*_story);
    _story->Bind<ChapterReader>();
    _story->Start();
    // The container owns the reader, so this pointer is good only until the container is disposed
    // of.
    _reader = &_story->Get<ChapterReader>();
}

StoryReading::~StoryReading()
{
    // Also when the program goes on, as in tests: what isn't written yet is written now.
    _application->Get<AppLife>().Quitting();
    // The scene goes first, as it was created on top of the application's container.
    _story->Dispose();
    _application->Dispose();
}

const OpenStory& StoryReading::Story()
{
    return _application->Get<OpenStory>();
}

IGameplayService& StoryReading::Gameplay()
{
    return _application->Get<IGameplayService>();
}

Task<> StoryReading::Enter()
{
    auto& app = *_application;
    co_await app.Get<ILocalizationManager>().Initialize(
        app.Get<LanguageProvider>(), app.Get<ILocalizationSenderServer>());
    co_await app.Get<IConnect>().Initialize(UrlType::Direct);
    co_await LogIn();
    co_await app.Get<FileCacheService>().Initialize();
    // Find may give null, and then there are no bundles to set up; FetchCatalogue makes the same
    // test.
    if (auto* bundles = app.Find<BundleLists>())
        co_await bundles->InitializeAssetBundles({});
    co_await app.Get<IAccountService>().UpdateAccount();
    co_await OrLogged(app.Get<IInGamePurchasesService>().FetchPurchases());
    co_await app.Get<ISaverService>().UpdateSaveData();
    app.Get<ILocalStoryProgressService>().LoadLocalProgress();
    // Last, so that the catalogue is fetched with the login, the saves and the local progress in
    // place.
    co_await FetchCatalogue();
}

Task<> StoryReading::FetchCatalogue()
{
    auto& app = *_application;
    if (auto* bundles = app.Find<BundleLists>())
        co_await bundles->ReadListsAnew();
    auto& stories = app.Get<StoriesModelsStorage>();
    // The stories have to come first: the chapters are filled from the list that this leaves in
    // the storage.
    co_await stories.FillStoriesModels(nullptr, {}, {});
    co_await app.Get<ChaptersModelsStorage>().FillChaptersModels(stories.StoriesModels(), {});
    co_await app.Get<OutfitContainerService>().LoadForMenu(); // their pieces aren't free
}

Task<> StoryReading::LogIn()
{
    auto& auth = _application->Get<IAuthService>();
    bool isFailed = false;
    // Subscribed before the login starts, so that a failure that comes at once isn't missed. The
    // subscription and the flag it sets live in the coroutine's frame until the wait is over.
    const auto failure = auth.AuthFailedEvent.Subscribe([&] { isFailed = true; });
    // With any other status no new login is started; the wait below just follows the one that is
    // there.
    if (auth.GetAuthStatus() == AuthStatus::None)
        auth.LoginByGuest();
    // A failure has to end the wait too, or it would go on for as long as nobody is logged in.
    co_await WaitUntil([&] { return isFailed || auth.isLoggedIn(); }, {});
    if (isFailed)
        throw std::runtime_error("the login failed");
}

Stories StoryReading::GetStoriesWithChapters()
{
    // A copy, so that the filter below leaves the storage's own list whole.
    auto stories = _application->Get<StoriesModelsStorage>().StoriesModels();
    std::erase_if(stories, [&](const auto& story) {
        const auto slot = _application->Get<ISlotsProgress>().GetActiveSlot(story->id);
        // A story goes when its active slot has no next chapter, for example when all were read.
        return !_application->Get<ChaptersModelsStorage>().GetNextChapter(slot);
    });
    return stories;
}

Task<bool> StoryReading::Open(Shared<StoryModel> story)
{
    const auto active = _application->Get<ISlotsProgress>().GetActiveSlot(story->id);
    // The story is set up with the slot that PrepareSlot returns, not with the active one it was
    // given.
    const auto slot = co_await _application->Get<ISlotsCache>().PrepareSlot(active);
    co_await Gameplay().InitStory(story, slot);
    co_return co_await Load();
}

Task<bool> StoryReading::OpenNext()
{
    co_await _application->Get<ISaverService>().UpdateSaveData();
    co_await OrLogged(_application->Get<ReadersChapter>().LookForNext());
    // Without a next chapter Load isn't called at all, so the reader stays at the chapter that
    // ended.
    co_return Story().nextChapter&& co_await Load();
}

Task<bool> StoryReading::Load()
{
    // On false nothing below has run: the reader and the wardrobe are as they were before.
    if (!co_await Gameplay().LoadStory())
        co_return false;
    co_await _story->Get<IChaptersEquippedItemsService>().PrepareForChapter(Story().Slot(), Story().currentChapter);
    Wardrobe().Init();
    // Comes last because it shows the first slide, by which time the equipped items and the
    // wardrobe are set up.
    co_await _reader->Begin();
    co_return true;
}

Task<bool> StoryReading::OpenWardrobe()
{
    // The wardrobe gets a slide of its own, copied from the reader's, so it doesn't depend on how
    // long the reader keeps that one.
    return Wardrobe().OpenWardrobeChoice(std::make_shared<SlideModel>(_reader->Slide()));
}

WardrobeController& StoryReading::Wardrobe()
{
    return _story->Get<WardrobeController>();
}

} // namespace Code
