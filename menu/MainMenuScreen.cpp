/*
 * Makes cards for the stories, shows them in both views and keeps them current while the menu is
 * open. Construct stores the services, Awake subscribes to them, InitViewModels or ShowAgain fills
 * _cards, and Init puts the cards on the screen. Later a new language or news goes through Build,
 * which keeps the running task in _building, and ends in Show. These runs take their stop token
 * from _generation.Restart(), so a newer one ends the one before it. Changes to single stories
 * arrive through OnSlotChanged or Learn and replace cards in _cards.
 */
#include "menu/MainMenuScreen.h"

#include "content/IMainAudioSource.h"
#include "core/ILocalizationManager.h"
#include "menu/cards/StoryCardDataFactory.h"
#include "menu/description/StoryViewService.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "platform/SignalBus.h"
#include "save/ISlotsProgress.h"
#include "server/IServerWatch.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/IGameplayService.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/CatalogueLoader.h"
#include "story/model/ChapterContents.h"
#include "ui/screens/PlayerReturns.h"

namespace Code {

namespace {
constexpr Seconds Patience = 10s;
}

void MainMenuScreen::Construct(MainMenuViewModel viewModel, StoryCardDataFactory& storyCardDataFactory,
    CatalogueLoader& catalogue, ILocalizationManager& localizationManager, IMainAudioSource& mainAudioSource,
    ISettingsSaverService& settingsSaverService, StoryViewService& storyViewService, IGameplayService& gameplayService,
    const OpenStory& open, SocialWidget::Factory& socialWidgetFactory, SignalBus& signalBus, PlayerReturns& returns,
    const IServerWatch& server, ISlotsProgress& progress, ChapterContents& contents)
{
    _subscriptions += progress.StoryLearned.Subscribe([this](int storyId) { Learn(storyId); });
    _contents = &contents;
    _server = &server;
    _returns = &returns;
    _signalBus = &signalBus;
    _catalogue = &catalogue;
    _storyModels = std::move(viewModel.storyModels);
    _storyCardDataFactory = &storyCardDataFactory;
    _localizationManager = &localizationManager;
    _mainAudioSource = &mainAudioSource;
    _settingsSaverService = &settingsSaverService;
    _storyViewService = &storyViewService;
    _gameplayService = &gameplayService;
    _open = &open;
    _socialWidgetFactory = &socialWidgetFactory;
}

// Construct must have run before: the subscriptions go through the pointers it stores.
void MainMenuScreen::Awake()
{
    _subscriptions +=
        _localizationManager->OnLocaleChanged.Subscribe([this](const QString&) { Forget(ChangeLocalizationAsync()); });
    _subscriptions += _storyViewService->OnSlotChangedEvent.Subscribe(
        [this](const std::shared_ptr<StoryCardData>& card) { OnSlotChanged(card); });
    _subscriptions +=
        _signalBus->Subscribe<ReadOnSignal>([this](const ReadOnSignal& signal) { ShowStory(signal.StoryId); });
    _subscriptions += _returns->WhenSeenAgain(*this, [this] {
        LookForNews();
        Forget(OrLogged(_catalogue->RenewSlots()));
    });
    _subscriptions += _storyViewService->NewsWanted.Subscribe([this] { LookForNews(); });
    _subscriptions += _categoryScreen->OnOpenCatalogClicked.Subscribe([this] { Enter(ViewState::Catalog); });
    _subscriptions += _catalogScreen->OnBackClicked.Subscribe([this] { Enter(ViewState::Categories); });
}

void MainMenuScreen::Enter(ViewState state)
{
    const bool isCategories = state == ViewState::Categories;
    _categoryScreen->SetShown(isCategories);
    _catalogScreen->SetShown(!isCategories);
    _controlScreen->SetVisibility(isCategories, isCategories);
}

Task<> MainMenuScreen::InitViewModels(ContextProgress progress)
{
    constexpr Seconds patience = 1s;
    Report(progress, 0, "main menu: generating stories");
    _cards = co_await GenerateViewModelsAsync(_generation.Restart());
    Report(progress, 0.2F, "main menu: stories generated");
    co_await BringFirstPictures(patience);
}

Task<> MainMenuScreen::ShowAgain(StoryCards known)
{
    constexpr Seconds patience = 0.3s; // they are on the device
    _cards = co_await Renew(std::move(known), _generation.Restart());
    co_await BringFirstPictures(patience);
}

// Works on its own copy of the cards, so when a run is ended halfway the exception leaves the
// caller's cards as they were.
Task<StoryCards> MainMenuScreen::Renew(StoryCards cards, std::stop_token stop)
{
    for (auto& card : cards)
        card = co_await Within(_storyCardDataFactory->Renew(card), stop);
    co_return cards;
}

Task<StoryCards> MainMenuScreen::GenerateViewModelsAsync(std::stop_token stop)
{
    // The present cards by story id, handed to the factory along with each story. For a story that
    // had no card yet, last[story->id] below gives a null pointer.
    std::map<int, std::shared_ptr<StoryCardData>> last;
    for (const auto& card : _cards)
        last.emplace(card->StoryModel->id, card);
    StoryCards cards;
    for (const auto& story : _storyModels)
        try {
            const auto card = _storyCardDataFactory->CreateStoryViewModel(story, true, last[story->id]);
            cards.push_back(co_await Within(card, stop));
        } catch (const Cancelled&) {
            // An ended run must end as a whole. Caught below, it would count as a failed card, and
            // the loop would go on to the next story.
            throw;
        } catch (const std::exception& error) {
            Log::Error(QString("A story's card is left out: ") + error.what());
        }
    co_return cards;
}

// Those of the cards that the menu opens on. Whatever takes longer comes when the menu is open.
Task<> MainMenuScreen::BringFirstPictures(Seconds patience)
{
    const auto first = _categoryScreen->SeenFirst(_cards);
    // Holding the pictures in _firstPictures keeps them shown until Init clears the list. The
    // patience counts for all of them together, not for each.
    for (const auto& card : first)
        for (const auto& picture : {card->Banner, card->BannerTitle})
            _firstPictures.emplace_back().Show(*picture);
    // The cards are copied into the check, so it doesn't lean on this function's locals.
    const auto areThere = [first] {
        return std::ranges::none_of(
            first, [](const auto& card) { return card->Banner->IsAwaited() || card->BannerTitle->IsAwaited(); });
    };
    co_await SettledWithin(patience, WaitUntil(areThere));
}

Task<> MainMenuScreen::Init(ContextProgress progress)
{
    ShowCards();
    Enter(ViewState::Categories);
    _mainAudioSource->Init(*_settingsSaverService);
    _mainAudioSource->Play();
    InviteOnce();
    co_await NextFrame();
    co_await NextFrame(); // drawing the first cards is enough work for one frame
    // By now the cards on the screen have had two frames to show these pictures themselves;
    // cleared earlier, the pictures would have nobody holding them in between.
    _firstPictures.clear();
    Forget(SettleDoubts());
    Report(progress, 1, "main menu: all stories generated");
}

// After their first chapter players are invited to where the others meet.
void MainMenuScreen::InviteOnce()
{
    if (!_open->IsFirstChapterCompleted)
        return;
    _gameplayService->ResetIsFirstChapterCompleted();
    _socialWidgetFactory->Create();
}

// Shows the menu in the new language, and tells when that is done: the settings wait for it.
Task<> MainMenuScreen::ChangeLocalizationAsync()
{
    // With two quick changes the first run holds 1 and the second 2. When the first gets to the
    // comparison the counter is already 2, so it stays silent and the second one tells.
    const int change = ++_languageChanges;
    co_await NextFrame();
    co_await Translate();
    if (change == _languageChanges) // else a newer one tells
        LocaleChangeCompleted();
}

Task<> MainMenuScreen::Translate()
{
    // The wait below has a limit, the building has not: it is held in _building and shows its
    // cards itself when it gets there.
    Build(BringTexts(_generation.Restart()));
    co_await _server->WaitFor(*_building, Patience, Life());
}

// The task is kept as well as let go, because IsBuilding and ShowLearned ask later whether it is
// done.
void MainMenuScreen::Build(Task<> building)
{
    _building = building;
    Forget(building);
}

void MainMenuScreen::LookForNews()
{
    if (IsBuilding() || _catalogue->IsFresh()) // whatever the cards are being made for, the news are asked for, too
        return;
    // Restarting ends any run that still holds the older token, which is why a build under way is
    // left alone above. Loading and card making share the new token, so they end together.
    const auto stop = _generation.Restart();
    Build(BuildAnew(_catalogue->LoadNews(stop), stop));
}

Task<> MainMenuScreen::BringTexts(std::stop_token stop)
{
    // The stories' names come from the server, the words around them are there already.
    Show(co_await Renew(_cards, stop));
    co_await BuildAnew(_catalogue->LoadTextsAnew(stop), stop);
}

Task<> MainMenuScreen::BuildAnew(Task<> loading, std::stop_token stop)
{
    // Waited for before the stories are taken, as LoadedStories is to give what this loading
    // brought.
    co_await OrLogged(loading);
    _storyModels = _catalogue->LoadedStories();
    StoryCards cards;
    // Cards are made over several waits, and a slot may change in the meantime. OnSlotChanged then
    // puts the new card into the old _cards, which Show is about to replace, so the cards are made
    // once more. The flag is cleared before each round, not after it, or a change during the round
    // would be lost.
    do {
        _isSlotChanged = false;
        cards = co_await GenerateViewModelsAsync(stop);
    } while (_isSlotChanged);
    Show(std::move(cards));
}

void MainMenuScreen::ShowStory(int storyId)
{
    const auto card = std::ranges::find(_cards, storyId, [](const auto& one) { return one->StoryModel->id; });
    if (card != _cards.end())
        _storyViewService->ShowStoryView(*card);
}

void MainMenuScreen::OnSlotChanged(const std::shared_ptr<StoryCardData>& changed)
{
    // Tells a running BuildAnew that its cards may be out of date; the loop below only mends those
    // on the screen now.
    _isSlotChanged = true;
    for (auto& card : _cards)
        if (card->StoryModel->id == changed->StoryModel->id)
            card = changed;
    ShowCards();
}

void MainMenuScreen::Learn(int storyId)
{
    // Only the story that makes the set go from empty to one starts ShowLearned; the others join
    // it. If 7, 7 and 9 come in a row, the first 7 starts it, the second is no news, and 9 makes
    // the size 2.
    if (_learned.insert(storyId).second && _learned.size() == 1)
        Forget(ShowLearned());
}

// A card names the chapter to which its story's page leads.
Task<> MainMenuScreen::SettleDoubts()
{
    // Goes through a copy, since _cards can be replaced during each wait, which would leave the
    // loop with dead iterators.
    for (const auto& card : StoryCards(_cards))
        if (co_await _contents->SettleDoubt(card->Slot, Life()))
            Learn(card->StoryModel->id);
}

// What was read on another device comes story by story, behind the menu.
Task<> MainMenuScreen::ShowLearned()
{
    constexpr Seconds pause = 1s;
    co_await DelayRealtime(pause, Life());
    // A loop and not a single check, because another build may have begun by the time this one has
    // settled.
    while (IsBuilding())
        co_await Settled(Task<>(*_building));
    // Taking the whole set empties it, so a story learned from here on starts a new round.
    const auto learned = std::exchange(_learned, {});
    // The card is looked up by its pointer after the wait. If _cards has been replaced meanwhile,
    // the old pointer isn't found and the newer card stays.
    for (const auto& card : StoryCards(_cards))
        if (learned.contains(card->StoryModel->id))
            std::ranges::replace(_cards, card, co_await _storyCardDataFactory->Renew(card));
    ShowCards();
}

void MainMenuScreen::Show(StoryCards cards)
{
    _cards = std::move(cards);
    ShowCards();
    // Follows the member and not the parameter, which has been moved from.
    _storyViewService->Follow(_cards);
    Forget(SettleDoubts());
}

void MainMenuScreen::ShowCards()
{
    _categoryScreen->Show(_cards);
    _catalogScreen->Show(_cards);
}

} // namespace Code
