#pragma once

#include "menu/MainMenuViewModel.h"
#include "menu/bars/ControlScreen.h"
#include "menu/bars/SocialWidget.h"
#include "menu/catalogue/CatalogScreen.h"
#include "menu/categories/CategoryScreen.h"
#include "platform/Progress.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

#include <list>

namespace Code {

class CatalogueLoader;
class ChapterContents;
class IGameplayService;
struct OpenStory;
class IMainAudioSource;
class IServerWatch;
class ISlotsProgress;
class ISettingsSaverService;
class PlayerReturns;
class SignalBus;
class StoryCardDataFactory;

// The player's stories in two views, categories and the whole catalogue, and around them the ways to everything else.
class MainMenuScreen : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(MainMenuScreenBehaviour)
    Q_PROPERTY(Code::CatalogScreen* _catalogScreen MEMBER _catalogScreen)
    Q_PROPERTY(Code::CategoryScreen* _categoryScreen MEMBER _categoryScreen)
    Q_PROPERTY(Code::ControlScreen* _controlScreen MEMBER _controlScreen)
public:
    struct Factory : UIElementClearFactory<MainMenuScreen, MainMenuViewModel>
    {
    };
    enum class ViewState
    {
        Catalog,
        Categories
    };

    void Construct(MainMenuViewModel viewModel, StoryCardDataFactory& storyCardDataFactory, CatalogueLoader& catalogue,
        ILocalizationManager& localizationManager, IMainAudioSource& mainAudioSource,
        ISettingsSaverService& settingsSaverService, StoryViewService& storyViewService,
        IGameplayService& gameplayService, const OpenStory& open, SocialWidget::Factory& socialWidgetFactory,
        SignalBus& signalBus, PlayerReturns& returns, const IServerWatch& server, ISlotsProgress& progress,
        ChapterContents& contents);

    // The player's new language has reached everything that could be had in it.
    Event<> LocaleChangeCompleted;

    // The steps of the start, in this order.
    Task<> InitViewModels(ContextProgress progress);
    // Instead of InitViewModels, after a story: shows the stories of the last menu, as they stand now. No server is
    // waited for.
    Task<> ShowAgain(StoryCards known);
    // Shows the menu in the player's language. Ends when all that can be had soon is there; the rest is shown when it
    // comes.
    Task<> Translate();
    Task<> Init(ContextProgress progress);

    const StoryCards& Cards() const { return _cards; }
    void Enter(ViewState state);
    // Asks behind the menu for chapters that have come out while it is open.
    void LookForNews();

protected:
    void Awake() override;

private:
    Task<StoryCards> GenerateViewModelsAsync(std::stop_token stop);
    Task<> BringFirstPictures(Seconds patience);
    Task<> ChangeLocalizationAsync();
    bool IsBuilding() const { return _building && !_building->IsDone(); }
    void Build(Task<> building);
    Task<StoryCards> Renew(StoryCards cards, std::stop_token stop);
    Task<> BringTexts(std::stop_token stop);
    Task<> BuildAnew(Task<> loading, std::stop_token stop);
    void ShowStory(int storyId);
    void OnSlotChanged(const std::shared_ptr<StoryCardData>& changed);
    void Learn(int storyId);
    Task<> ShowLearned();
    Task<> SettleDoubts();
    void Show(StoryCards cards);
    void ShowCards();
    void InviteOnce();

    StoryCardDataFactory* _storyCardDataFactory = nullptr;
    CatalogueLoader* _catalogue = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    IMainAudioSource* _mainAudioSource = nullptr;
    ISettingsSaverService* _settingsSaverService = nullptr;
    StoryViewService* _storyViewService = nullptr;
    IGameplayService* _gameplayService = nullptr;
    const OpenStory* _open = nullptr;
    SignalBus* _signalBus = nullptr;
    PlayerReturns* _returns = nullptr;
    const IServerWatch* _server = nullptr;
    ChapterContents* _contents = nullptr;
    SocialWidget::Factory* _socialWidgetFactory = nullptr;
    CatalogScreen* _catalogScreen = nullptr;
    CategoryScreen* _categoryScreen = nullptr;
    ControlScreen* _controlScreen = nullptr;
    Subscriptions _subscriptions;
    Stories _storyModels;
    StoryCards _cards;
    Routine _generation; // of cards: a newer one ends the one before it
    std::optional<Task<>> _building;
    // Until the cards on the screen show them themselves.
    std::list<KeptPicture> _firstPictures;
    bool _isSlotChanged = false; // since the cards began to be made
    std::set<int> _learned;      // stories of which the cards don't tell all yet that is known of them
    int _languageChanges = 0;
};

} // namespace Code
