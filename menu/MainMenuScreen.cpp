#include "menu/MainMenuScreen.h"

#include "content/IMainAudioSource.h"
#include "core/ILocalizationManager.h"
#include "menu/cards/StoryCardDataFactory.h"
#include "menu/description/StoryViewService.h"
#include "menu/loading/CatalogueLoader.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

namespace Code {

void MainMenuScreen::Construct(MainMenuViewModel viewModel, StoryCardDataFactory& storyCardDataFactory,
    CatalogueLoader& catalogue, ILocalizationManager& localizationManager, IMainAudioSource& mainAudioSource,
    ISettingsSaverService& settingsSaverService, StoryViewService& storyViewService)
{
    _catalogue = &catalogue;
    _storyModels = std::move(viewModel.storyModels);
    _storyCardDataFactory = &storyCardDataFactory;
    _localizationManager = &localizationManager;
    _mainAudioSource = &mainAudioSource;
    _settingsSaverService = &settingsSaverService;
    _storyViewService = &storyViewService;
}

void MainMenuScreen::open(int place)
{
    _storyViewService->ShowStoryView(_views.at(place)->Card());
}

void MainMenuScreen::Awake()
{
    _subscriptions += _localizationManager->OnLocaleChanged.Subscribe(
        [this](const QString&) { Forget(ChangeLocalizationAsync(), "MainMenuScreen"); });
}

// A newer generation of cards ends the one before it, and the screen's end both.
std::stop_token MainMenuScreen::NextGeneration()
{
    _generation.request_stop();
    _generation = {};
    return _generation.get_token();
}

Task<> MainMenuScreen::InitViewModels(ContextProgress progress)
{
    _cards = co_await GenerateViewModelsAsync(std::move(progress), NextGeneration());
}

// One story a frame begins, so that the loading screen goes on moving.
Task<StoryCards> MainMenuScreen::GenerateViewModelsAsync(ContextProgress progress, std::stop_token stop)
{
    Report(progress, 0, "main menu: generating stories");
    std::vector<Task<std::shared_ptr<StoryCardData>>> builds;
    for (const auto stories = _storyModels; const auto& story : stories) {
        const auto done = builds.size();
        builds.push_back(_storyCardDataFactory->CreateStoryViewModel(story, true, stop));
        Report(progress, float(done) / stories.size(), QString("main menu: [%1]: stories generated").arg(done));
        co_await NextFrame(stop);
    }
    StoryCards cards;
    for (const auto& build : builds)
        try {
            cards.push_back(co_await Within(build, stop));
        } catch (const Cancelled&) {
            throw;
        } catch (const std::exception& error) {
            Log::Error(QString("[MainMenuScreen] A story's card is left out: ") + error.what());
        }
    co_return cards;
}

Task<> MainMenuScreen::Init(ContextProgress progress)
{
    ShowCards();
    _mainAudioSource->Init(*_settingsSaverService);
    _mainAudioSource->Play();
    co_await NextFrame();
    Report(progress, 1, "main menu: all stories generated");
}

Task<> MainMenuScreen::ChangeLocalizationAsync()
{
    co_await NextFrame();
    const auto stop = NextGeneration();
    co_await OrLogged(_catalogue->LoadTextsAnew(stop), "MainMenuScreen");
    _storyModels = _catalogue->LoadedStories();
    _cards = co_await GenerateViewModelsAsync({}, stop);
    ShowCards();
    LocaleChangeCompleted();
}

void MainMenuScreen::ShowCards()
{
    const auto last = std::exchange(_views, {});
    for (const auto& card : _cards)
        _views.push_back(std::make_unique<StoryCardView>(card, *_localizationManager));
    emit storiesChanged();
}

QList<QObject*> MainMenuScreen::Views() const
{
    QList<QObject*> stories;
    for (const auto& view : _views)
        stories << view.get();
    return stories;
}

} // namespace Code
