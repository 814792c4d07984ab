#pragma once

#include "ui/screens/IMainMenuScreensManager.h"

namespace Code {

// A build in which nothing opens from the menu.
struct WithoutMenuScreens : IMainMenuScreensManager
{
    bool CanOpen(ScreenName) const override { return false; }
    void OpenScreen(ScreenName, StoreButtonType, bool) override {}
    IStoreScreen* OpenStoreScreen(StoreButtonType, const QString&) override { return nullptr; }
    void AddOpenScreen(UIScreen&, bool) override {}
    void CloseAllScreens() override {}
};

} // namespace Code
