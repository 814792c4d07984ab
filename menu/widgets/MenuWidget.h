/*
 * Gives QML the calls that lead out of the menu and two properties that tell which of them apply.
 * Both properties ask the services handed to Construct, so that has to run before QML reads them:
 * they are CONSTANT and have no change signal, so a binding won't notice services that come later.
 */
#pragma once

#include "economy/store/IStoreService.h"
#include "menu/settings/SettingsScreen.h"
#include "menu/settings/SocialChannels.h"

namespace Code {

class ISubscriptionsService;

// A side menu: the ways to everything, in one list. Only the gallery shows it: the game has its menu's bars.
class MenuWidget : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(MenuWidgetBehaviour)
    Q_PROPERTY(bool hasStore READ HasStore CONSTANT)
    Q_PROPERTY(bool hasSubscription READ HasSubscription CONSTANT)
public:
    struct MenuWidgetFactory : UIFactory<MenuWidget>
    {
        bool IsSingle() const override { return false; }
    };

    void Construct(SettingsScreen::Factory& settingsScreenFactory, ISubscriptionsService* subscriptionsService,
        IStoreService* storeService, UICanvas& uiCanvas);

    // Needs a store service, which OpenStore uses without a check: hasStore has to be true before
    // this or openSubscription is called.
    Q_INVOKABLE void openShop() { OpenStore(StoreButtonType::Donuts); }
    Q_INVOKABLE void openSubscription() { OpenStore(StoreButtonType::Subscriptions); }
    Q_INVOKABLE void openMain();
    Q_INVOKABLE void openSettings();
    Q_INVOKABLE void openSupport();
    Q_INVOKABLE void openChannel(const QString& network);

private:
    bool HasStore() const { return _storeService && _storeService->IsEnableStore(); }
    bool HasSubscription() const;
    void OpenStore(StoreButtonType tab);

    SettingsScreen::Factory* _settingsScreenFactory = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    IStoreService* _storeService = nullptr;
    UICanvas* _uiCanvas = nullptr;
};

} // namespace Code
