/*
 * Keeps at most one single screen and one overlay open. The ways to open a screen first make room
 * with CloseOpenScreens, then get the screen and put it into its slot with Hold. The store comes
 * from its service, the others from the places given to Construct.
 */
#include "menu/MainMenuScreensManager.h"

#include "server/AnalyticsEvent.h"

namespace Code {

void MainMenuScreensManager::Construct(IStoreService* storeService, std::vector<MainMenuPlace*> places)
{
    _storeService = storeService;
    _places = std::move(places);
}

bool MainMenuScreensManager::CanOpen(ScreenName name) const
{
    // The store depends on its service being there and enabled; a place of that name wouldn't
    // count.
    return name == ScreenName::Store ? _storeService && _storeService->IsEnableStore() : Find(name) != nullptr;
}

const MainMenuPlace* MainMenuScreensManager::Find(ScreenName name) const
{
    const auto latest = _places | std::views::reverse; // as elsewhere, what was bound last counts
    const auto place = std::ranges::find(latest, name, &MainMenuPlace::Name);
    return place == latest.end() ? nullptr : *place;
}

void MainMenuScreensManager::OpenScreen(ScreenName name, StoreButtonType storeTab, bool isSingle)
{
    CloseOpenScreens(name, isSingle);
    Hold(Create(name, storeTab), isSingle);
}

IStoreScreen* MainMenuScreensManager::OpenStoreScreen(StoreButtonType storeTab, const QString& eventParam)
{
    CloseOpenScreens(ScreenName::Store, true);
    auto* store = CreateStoreScreen(storeTab, eventParam);
    Hold(store, true);
    return store;
}

void MainMenuScreensManager::AddOpenScreen(UIScreen& screen, bool isSingle)
{
    CloseOpenScreens(screen.Name(), isSingle);
    Hold(&screen, isSingle);
}

void MainMenuScreensManager::CloseAllScreens()
{
    CloseOverlay();
    CloseSingle();
}

// An overlay always gives way, but a single screen only to another single one, so an overlay opens
// on top of it. A store asked for while the store is the single screen isn't closed: it only gets
// its new tab.
void MainMenuScreensManager::CloseOpenScreens(ScreenName next, bool isSingle)
{
    CloseOverlay();
    const bool isStoreAgain = next == ScreenName::Store && _openScreen && _openScreen->Name() == ScreenName::Store;
    if (isSingle && !isStoreAgain)
        CloseSingle();
}

void MainMenuScreensManager::CloseOverlay()
{
    // The slot is emptied before Close, so whatever Close sets off finds it free already.
    if (const auto screen = std::exchange(_openOverlayScreen, {}))
        screen->Close();
}

void MainMenuScreensManager::CloseSingle()
{
    const auto screen = std::exchange(_openScreen, {});
    if (!screen)
        return;
    // Told before closing, while the screen can still give its name.
    CloseScreenEvent.TellAll("MainMenuScreensManager", screen->Name());
    screen->Close();
}

UIScreen* MainMenuScreensManager::Create(ScreenName name, StoreButtonType storeTab)
{
    if (name == ScreenName::Store)
        return CreateStoreScreen(storeTab, "MainMenu");
    if (const auto* place = Find(name))
        return &place->Open();
    // OpenScreen has closed the earlier screens by now; CanOpen tells beforehand whether a name
    // leads anywhere.
    throw std::invalid_argument("the menu leads to no screen " + std::to_string(int(name)));
}

IStoreScreen* MainMenuScreensManager::CreateStoreScreen(StoreButtonType storeTab, const QString& eventParam)
{
    auto* store = _storeService ? _storeService->TryGetStoreScreen(false) : nullptr;
    // Without a store nothing is reported as opened, and Hold gets the null and leaves the slot
    // empty.
    if (!store)
        return nullptr;
    store->SelectTab(storeTab);
    AnalyticsEvent::ShopOpen(eventParam);
    return store;
}

} // namespace Code
