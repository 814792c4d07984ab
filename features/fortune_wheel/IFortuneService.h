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
    // The same for callers who wait until the wheel is open, or can't be opened. Those with a loading screen of their
    // own pass false.
    virtual Task<> ShowFortuneWidgetAsync(bool /*showLoadingScreen*/)
    {
        ShowFortuneWidget();
        return Finished();
    }
    // The open wheel, or null. Hold it by Ref, which is null again when the wheel has closed.
    virtual UIWidget* FortuneWheelWidget() const = 0;
};

} // namespace Code
