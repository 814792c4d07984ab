/*
 * Declares the keeper of the menu's open screens, with one slot for a single screen and one for an
 * overlay above it.
 */
#pragma once

#include "platform/Ref.h"
#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

class MainMenuScreensManager : public IMainMenuScreensManager
{
public:
    void Construct(IStoreService* storeService, std::vector<MainMenuPlace*> places);

    bool CanOpen(ScreenName name) const override;
    void OpenScreen(ScreenName name, StoreButtonType storeTab, bool isSingle) override;
    IStoreScreen* OpenStoreScreen(StoreButtonType storeTab, const QString& eventParam) override;
    void AddOpenScreen(UIScreen& screen, bool isSingle) override;
    void CloseAllScreens() override;

private:
    void CloseOpenScreens(ScreenName next, bool isSingle);
    void CloseOverlay();
    void CloseSingle();
    UIScreen* Create(ScreenName name, StoreButtonType storeTab);
    IStoreScreen* CreateStoreScreen(StoreButtonType storeTab, const QString& eventParam);
    const MainMenuPlace* Find(ScreenName name) const;
    // Overwrites the slot without closing what was in it, so CloseOpenScreens has to come first. A
    // null screen empties the slot.
    void Hold(UIScreen* screen, bool isSingle) { (isSingle ? _openScreen : _openOverlayScreen) = screen; }

    // May be null: then CanOpen refuses the store and OpenStoreScreen returns null.
    IStoreService* _storeService = nullptr;
    std::vector<MainMenuPlace*> _places;
    Ref<UIScreen> _openScreen;
    Ref<UIScreen> _openOverlayScreen;
};

} // namespace Code
