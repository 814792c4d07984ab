#pragma once

#include "platform/Container.h"
#include "server/browser/WebBrowserScreen.h"

namespace Code {

// Where no browser opens a link, the player is shown its address.
class UnopenedLinks : public IInitializable, public IDisposable
{
public:
    void Construct(WebBrowserScreen::OverlayFactory& notices, SystemBrowser* browser);
    void Initialize() override;
    void Dispose() override { _failures.End(); }

private:
    WebBrowserScreen::OverlayFactory* _notices = nullptr;
    SystemBrowser* _browser = nullptr;
    Ref<WebBrowserScreen> _notice;
    Subscription _failures;
};

} // namespace Code
