#pragma once

#include "ui/screens/UIScreen.h"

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

// The store, as whoever opens it sees it.
class IStoreScreen : public UIScreen
{
    Q_OBJECT
public:
    virtual void SelectTab(StoreButtonType tab) = 0;
};

class IStoreService
{
public:
    virtual ~IStoreService() = default;
    virtual bool IsEnableStore() const = 0;
    // The open store, else a new one: in the menu, or over a story. None when this build has no store.
    virtual IStoreScreen* TryGetStoreScreen(bool isFromGame) = 0;
};

} // namespace Code
