#pragma once

#include <QString>

namespace Code {

// The store's tabs.
enum class StoreButtonType
{
    Coffee = 0,
    Donuts = 2,
    Subscriptions = 4,
    Outfits = 8,
    Stars = 9,
    None = 16
};

class IMainMenuScreensManager
{
public:
    virtual ~IMainMenuScreensManager() = default;
    // eventParam tells analytics where the player came from.
    virtual void OpenStoreScreen(StoreButtonType storeTab, const QString& eventParam) = 0;
};

} // namespace Code
