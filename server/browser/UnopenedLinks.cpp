/*
 * Shows the address of a link that no browser has opened, and uses the same notice again while it
 * is still there; without a SystemBrowser it listens to nothing.
 */
#include "server/browser/UnopenedLinks.h"

#include "platform/SystemBrowser.h"

namespace Code {

void UnopenedLinks::Construct(WebBrowserScreen::OverlayFactory& notices, SystemBrowser* browser)
{
    _notices = &notices;
    _browser = browser;
}

void UnopenedLinks::Initialize()
{
    if (!_browser)
        return;
    _failures = _browser->LinkMissing.Subscribe([this](const QUrl& page) {
        if (!_notice) // a link may have been tapped twice
            _notice = &_notices->Create();
        _notice->ShowAddress(page);
    });
}

} // namespace Code
