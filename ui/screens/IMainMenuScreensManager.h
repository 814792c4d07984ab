#pragma once

#include "economy/store/IStoreService.h"
#include "platform/Container.h"
#include "platform/Event.h"

#include <functional>

namespace Code {

// Leads from the menu to everything that opens over it: one screen at a time, and perhaps another over that.
class IMainMenuScreensManager
{
public:
    virtual ~IMainMenuScreensManager() = default;

    // The single screen of that name is about to close.
    Event<ScreenName> CloseScreenEvent;

    // Whether this build has the screen. Ways to others are closed.
    virtual bool CanOpen(ScreenName name) const = 0;
    // In place of what is open. An open store stays and only changes its tab.
    virtual void OpenScreen(
        ScreenName name, StoreButtonType storeTab = StoreButtonType::None, bool isSingle = true) = 0;
    // eventParam tells analytics where the player came from. None when this build has no store.
    virtual IStoreScreen* OpenStoreScreen(StoreButtonType storeTab, const QString& eventParam) = 0;
    // For a screen that another part has made: closes what it takes the place of.
    virtual void AddOpenScreen(UIScreen& screen, bool isSingle) = 0;
    virtual void CloseAllScreens() = 0;
};

// A screen that the manager can open, beside the store.
struct MainMenuPlace
{
    ScreenName Name = ScreenName::None;
    std::function<UIScreen&()> Open{};
};

// All that a feature has to do for its place in the bars, where it binds its classes:
//
//     BindMainMenuPlace<MailScreen>(application, ScreenName::Mail);
template <class TScreen>
void BindMainMenuPlace(Container& application, ScreenName name)
{
    application.Bind<MainMenuPlace>().From([name](Container& level) {
        auto* factory = &level.Get<typename TScreen::Factory>();
        return std::make_shared<MainMenuPlace>(
            MainMenuPlace{name, [factory]() -> UIScreen& { return factory->Create(); }});
    });
}

} // namespace Code
