/*
 * Connects the two bars with the screens of the menu. Awake turns clicks into calls of the screens
 * manager, the wheel or the stars popup, then tells the bars which places exist and which one is
 * current. The fortune service may be null, in which case the wheel is offered neither as a place
 * nor as a way to stars. The popup is built by a coroutine bound to the life of this screen.
 */
#include "menu/bars/ControlScreen.h"

#include "features/fortune_wheel/IFortuneService.h"
#include "ui/popups/IPopupBuilderService.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

namespace {

// The outfit gallery lights up Profile, as it has no place of its own. Names without a case count
// as Home; Wheel is not given for any screen.
BottomBarView::Place PlaceOf(ScreenName name)
{
    switch (name) {
    case ScreenName::Store: return BottomBarView::Store;
    case ScreenName::Mail: return BottomBarView::Mail;
    case ScreenName::Profile:
    case ScreenName::OutfitGallery: return BottomBarView::Profile;
    default: return BottomBarView::Home;
    }
}

} // namespace

void ControlScreen::Construct(IMainMenuScreensManager& mainMenuScreensManager, IFortuneService* fortuneService,
    IPopupBuilderService& popupBuilder)
{
    _mainMenuScreensManager = &mainMenuScreensManager;
    _fortuneService = fortuneService;
    _popupBuilder = &popupBuilder;
}

void ControlScreen::Awake()
{
    const auto leadToStore = [this](const Event<>& click, StoreButtonType tab) {
        // The tab is captured by value, since the handler runs long after this lambda has
        // returned.
        _subscriptions += click.Subscribe([this, tab] { _mainMenuScreensManager->OpenScreen(ScreenName::Store, tab); });
    };
    leadToStore(_topBarView->ClickCoffeeButton, StoreButtonType::Coffee);
    leadToStore(_topBarView->ClickDonutButton, StoreButtonType::Donuts);
    _subscriptions += _topBarView->ClickStarButton.Subscribe([this] { Forget(ShowStarsPopup()); });
    _subscriptions += _bottomBarView->Clicked.Subscribe([this](BottomBarView::Place place) { GoTo(place); });
    _subscriptions += _mainMenuScreensManager->CloseScreenEvent.Subscribe([this](ScreenName name) {
        // Letters may have been read on that screen, so the unread mark is asked for again.
        if (name == ScreenName::Mail)
            _bottomBarView->UpdateMailStatus();
    });
    OpenPlaces();
    SetVisibility(true, true);
}

void ControlScreen::SetVisibility(bool top, bool bottom)
{
    // A screen declared with isShowTopBar false keeps its top bar hidden even when true is passed
    // here.
    _topBarView->SetVisibility(top && _isShowTopBar);
    _bottomBarView->SetVisibility(bottom);
}

void ControlScreen::OpenPlaces()
{
    const bool hasStore = _mainMenuScreensManager->CanOpen(ScreenName::Store);
    _topBarView->SetLeadsToStore(hasStore);
    // These are the same two ways that ShowStarsPopup offers; with neither, the popup would have
    // no button to add.
    _topBarView->SetLeadsToStars(hasStore || _fortuneService);

    // Places follow in a fixed order and absent ones are left out: with a store and a profile, but
    // no wheel or mail, the list is Home, Store, Profile.
    QList<int> places{BottomBarView::Home};
    if (hasStore)
        places << BottomBarView::Store;
    if (_fortuneService)
        places << BottomBarView::Wheel;
    if (_mainMenuScreensManager->CanOpen(ScreenName::Mail))
        places << BottomBarView::Mail;
    if (_mainMenuScreensManager->CanOpen(ScreenName::Profile))
        places << BottomBarView::Profile;
    _bottomBarView->SetPlaces(PlaceOf(Name()), places);
}

void ControlScreen::GoTo(BottomBarView::Place place)
{
    switch (place) {
    case BottomBarView::Home: return _mainMenuScreensManager->CloseAllScreens();
    case BottomBarView::Store: return _mainMenuScreensManager->OpenScreen(ScreenName::Store, StoreButtonType::Donuts);
    case BottomBarView::Wheel: return ShowWheel();
    case BottomBarView::Mail: return _mainMenuScreensManager->OpenScreen(ScreenName::Mail);
    case BottomBarView::Profile: return _mainMenuScreensManager->OpenScreen(ScreenName::Profile);
    }
}

// Needs _fortuneService, which is why OpenPlaces lists Wheel only when there is one. A wheel that
// is already up is not asked for twice.
void ControlScreen::ShowWheel()
{
    if (!_fortuneService->FortuneWheelWidget())
        _fortuneService->ShowFortuneWidget();
}

Task<> ControlScreen::ShowStarsPopup()
{
    if (_starsPopup)
        co_return;
    auto popup = _popupBuilder->NewAnimatedPopup("StarsPopup");
    popup.WithTitle("Stars.Header").AddContent("LackingStars.Description").WithTopCloseButton();
    // The popup is captured by reference because addWay is used only while it is being built. The
    // action is moved into the button's handler, which outlives this call, and runs before the
    // popup closes.
    const auto addWay = [&popup](const char* title, PopupIconType icon, std::function<void()> go) {
        popup.AddButton(title, ButtonIconArgs{PopupButtonType::Primary, PopupIconType::Disabled, icon},
            [go = std::move(go)](IInfoPopupWidget& open) {
                go();
                open.Close();
            });
    };
    if (_fortuneService)
        addWay("LackingStars.OpenButton", PopupIconType::Wheel,
            [service = _fortuneService] { service->ShowFortuneWidget(); });
    if (_mainMenuScreensManager->CanOpen(ScreenName::Store))
        addWay("LackingStars.BuyButton", PopupIconType::Star,
            [manager = _mainMenuScreensManager] { manager->OpenScreen(ScreenName::Store, StoreButtonType::Stars); });
    _starsPopup = co_await popup.CreateAndShow(Life());
}

} // namespace Code
