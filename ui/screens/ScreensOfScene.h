#pragma once

#include "platform/Container.h"
#include "platform/SignalBus.h"

namespace Code {

class UICanvas;
class UIScreenService;

// Whatever was opened in a scene closes with it, also what the application has made. Loading screens, popups and
// notices stay.
class ScreensOfScene : public IInitializable, public IDisposable
{
public:
    void Construct(UIScreenService& screens, SignalBus& signalBus);
    void Initialize() override;
    void Dispose() override { _ends.End(); }

private:
    void CloseAll() const;

    UIScreenService* _screens = nullptr;
    SignalBus* _signalBus = nullptr;
    Subscription _ends;
};

} // namespace Code
