/*
 * Sets up an application in which stories are read without a story screen: one container holds the
 * application's services, a second one, made from it, holds what belongs to the story scene. The
 * constructor only binds and starts them. Enter then fetches texts, login, account, saves and the
 * catalogue, on which listing and opening stories rely. Open and OpenNext both end in Load, which
 * puts the reader on its slide. A chapter that can't be loaded comes back as false, a failed login
 * as an exception.
 */
#include "story/reader/StoryReading.h"

#include "characters/CharactersBindings.h"
#include "content/ContentBindings.h"
#include "content/FileCacheService.h"
#include "core/AppActivityController.h"
#include "core/AppSettingsConfig.h"
#include "core/LanguageProvider.h"
#include "core/LocalizationManager.h"
#include "core/StringTables.h"
#include "economy/EconomyBindings.h"
#include "economy/IInGamePurchasesService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "platform/SignalBus.h"
#include "platform/services/RecordedAppMetrica.h"
#include "save/IChaptersEquippedItemsService.h"
#include "save/ILocalStoryProgressService.h"
#include "save/ISaverService.h"
#include "save/ISlotsService.h"
#include "save/SaveBindings.h"
#include "server/AccountService.h"
#include "server/AppServerService.h"
#include "server/AuthService.h"
#include "server/AuthUserPrefs.h"
#include "server/Connect.h"
#include "server/GuestAuthService.h"
#include "server/INetworkWarningManager.h"
#include "server/LocalizationSenderServer.h"
#include "server/NetworkService.h"
#include "server/RequestService.h"
#include "server/TransferringProgressService.h"
#include "story/StoryBindings.h"
#include "story/gameplay/IGameplayService.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/widgets/StoryWidgetsBindings.h"
#include "wardrobe/panels/WardrobeController.h"

namespace Code {

namespace {

// The log tells.
struct NoPopups : INetworkWarningManager
{
    // Only the change to visible is logged; when the warning goes away nothing is written.
    void ToggleState(bool isVisible) override
    {
        if (isVisible)
            Log::Warning("There is no network.");
    }
    bool ShowRequestErrorWidget(const QString&, int, int) override { return false; }
    // These tasks are finished already, so whoever awaits a popup goes on at once instead of
    // waiting for a click.
    Task<> CreateErrorPopup() override { return Finished(); }
    Task<> CreateUserBannedPopup() override { return Finished(); }
};

} // namespace

StoryReading::StoryReading(const Options& options)
{
    auto& app = *_application;
    AppSettingsConfig settings;
    settings.ShowHiddenChapters = options.showHiddenChapters;
    app.BindValue(settings);
    app.BindValue(options.addresses);
    app.Bind<NoPopups>().As<INetworkWarningManager>();
    app.Bind<SignalBus>();
    app.Bind<AppLife>();
    // A factory makes this one because it needs the path. The path is copied into the lambda, as
    // options is only a reference and may be gone when the factory runs.
    app.Bind<Preferences>().From(
        [path = options.preferences](Container&) { return std::make_shared<Preferences>(path); });
    app.Bind<AppActivityController>().Eager();
    app.BindInstance(StringTables::Shared());
    app.Bind<LanguageProvider>();
    app.Bind<LocalizationSenderServer>().As<ILocalizationSenderServer>();
    app.Bind<LocalizationManager>().As<ILocalizationManager>();
    app.Bind<Connect>().As<IConnect>();
    app.Bind<AppServerService>().As<IAppServerService>();
    app.Bind<NetworkService>().As<INetworkService>().Eager();
    app.Bind<RequestService>().As<IRequestService>().Eager();
    app.Bind<RecordedAppMetrica>().As<IAppMetrica>();
    app.Bind<AccountService>().As<IAccountService>();
    app.Bind<AuthUserPrefs>();
    app.Bind<GuestAuthService>().As<IGuestAuthService>();
    app.Bind<AuthService>().As<IAuthService>().Eager();
    app.Bind<TransferringProgressService>().As<ITransferringProgress>();
    BindEconomy(app);
    BindSaves(app);
    BindContent(app);
    BindCharacters(app);
    BindStoryWidgets(app);
    BindStories(app);
    app.Start();

    // ChapterReader, the wardrobe and the chapter's equipped items are taken from this container;
    // gameplay, slots and the models of stories and chapters from the application's.
    _story = Container::Create(_application);
    BindSavesOfScene(*_story);
    BindStoriesOfStoryScene(*_story);
    _story->Bind<ChapterReader>();
    _story->Start();
    _reader = &_story->Get<ChapterReader>();
}

StoryReading::~StoryReading()
{
    // Also when the program goes on, as in tests: what isn't written yet is written now.
    _application->Get<AppLife>().Quitting();
    // The scene goes before the application, since what it holds was built on the application's
    // services and may still use them while it ends.
    _story->Dispose();
    _application->Dispose();
}

IGameplayService& StoryReading::Gameplay()
{
    return _application->Get<IGameplayService>();
}

// The steps run strictly one after another. An exception from a step that is awaited directly ends
// Enter, and the later steps don't run.
Task<> StoryReading::Enter()
{
    auto& app = *_application;
    co_await app.Get<ILocalizationManager>().Initialize(
        app.Get<LanguageProvider>(), app.Get<ILocalizationSenderServer>());
    co_await app.Get<IConnect>().Initialize(UrlType::Direct);
    co_await LogIn();
    co_await app.Get<FileCacheService>().Initialize();
    co_await app.Get<IAccountService>().UpdateAccount();
    co_await OrLogged(app.Get<IInGamePurchasesService>().FetchPurchases(), "InGamePurchasesService");
    co_await app.Get<ISaverService>().UpdateSaveData();
    app.Get<ILocalStoryProgressService>().LoadLocalProgress();
    co_await FetchCatalogue();
}

Task<> StoryReading::FetchCatalogue()
{
    auto& app = *_application;
    // The stories come first, because the chapters are filled from the list of stories.
    auto& stories = app.Get<StoriesModelsStorage>();
    co_await stories.FillStoriesModels(nullptr, {}, {});
    co_await app.Get<ChaptersModelsStorage>().FillChaptersModels(stories.StoriesModels(), {});
}

Task<> StoryReading::LogIn()
{
    auto& auth = _application->Get<IAuthService>();
    bool isFailed = false;
    // Subscribed before the login is started, so that a failure which comes at once isn't missed.
    // The flag is declared before the subscription and so outlives it.
    const auto failure = auth.AuthFailedEvent.Subscribe([&] { isFailed = true; });
    // A guest login is started only from the status None; with another status this just waits for
    // how it turns out.
    if (auth.GetAuthStatus() == AuthStatus::None)
        auth.LoginByGuest();
    co_await WaitUntil([&] { return isFailed || auth.isLoggedIn(); }, {});
    // Failure counts even if the login is there as well. The exception goes on through Enter, so
    // no account or saves are fetched.
    if (isFailed)
        throw std::runtime_error("the login failed");
}

Stories StoryReading::GetStoriesWithChapters()
{
    // This is a copy of the list, so erasing from it leaves the storage as it was.
    auto stories = _application->Get<StoriesModelsStorage>().StoriesModels();
    std::erase_if(stories,
        [&](const auto& story) { return _application->Get<ChaptersModelsStorage>().GetChaptersCount(story->id) == 0; });
    return stories;
}

Task<bool> StoryReading::Open(Shared<StoryModel> story)
{
    co_await _application->Get<ISlotsService>().LoadSlotsAsync(story->id, SlotsLoadingMode::Newest);
    co_await Gameplay().InitStory(story);
    co_return co_await Load();
}

Task<bool> StoryReading::OpenNext()
{
    auto& gameplay = Gameplay();
    co_await _application->Get<ISaverService>().UpdateSaveData();
    // When nextChapter gives false, Load isn't called and the reader stays on its slide.
    co_return gameplay.nextChapter() && co_await Load();
}

Task<bool> StoryReading::Load()
{
    // On failure nothing below has run, so the wardrobe and the reader still have their former
    // state.
    if (!co_await Gameplay().LoadStory(true, true, false))
        co_return false;
    // Story and chapter are asked for after LoadStory, so they are those now open. The reader
    // begins last, when items and wardrobe are ready.
    co_await _story->Get<IChaptersEquippedItemsService>().PrepareForChapter(
        Gameplay().currentStoryId(), Gameplay().currentChapter());
    Wardrobe().Init();
    _reader->Begin();
    co_return true;
}

Task<bool> StoryReading::OpenWardrobe()
{
    // The wardrobe gets its own copy of the slide, as the reader only lends a const reference that
    // holds until it moves on.
    return Wardrobe().OpenWardrobeChoice(std::make_shared<SlideModel>(_reader->Slide()));
}

WardrobeController& StoryReading::Wardrobe()
{
    return _story->Get<WardrobeController>();
}

} // namespace Code
