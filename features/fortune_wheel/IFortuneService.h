#pragma once

#include "platform/Event.h" // first: moc stumbles over what Task.h begins with
#include "platform/Task.h"

namespace Code {

class UIWidget;

// The fortune wheel, from wherever it is opened: the menu, the store, a story. Outfits won on it are told by
// IOutfitContainerService::OnReceivedNewOutfits.
class IFortuneService
{
public:
    virtual ~IFortuneService() = default;
    // Asks the server for the wheel first, and tells the player when it can't be had.
    virtual void ShowFortuneWidget() = 0;
    // The same for who waits until it stands, or can't, under a loading screen of their own.
    virtual Task<> ShowFortuneWidgetAsync(bool /*showLoadingScreen*/)
    {
        ShowFortuneWidget();
        return Finished();
    }
    // The open wheel, or none. Hold it by Ref: gone is closed.
    virtual UIWidget* FortuneWheelWidget() const = 0;
};

} // namespace Code
