/*
 * Asks ahead for what the menu will show, while the player is still at the login. Initialize
 * leaves a task waiting until there is both a server and a chosen language, then calls Ask; the
 * login screen calls Ask as well.
 */
#include "menu/loading/MenuAhead.h"

#include "content/bundles/BundleLists.h"
#include "core/ILocalizationManager.h"
#include "menu/posters/PosterModelStorage.h"
#include "platform/FrameLoop.h"
#include "platform/LifeOf.h"
#include "server/IConnect.h"
#include "story/model/CatalogueLoader.h"

namespace Code {

void MenuAhead::Construct(IConnect& connect, ILocalizationManager& localization, CatalogueLoader& catalogue,
    PosterModelStorage& posters, BundleLists* bundles)
{
    _bundles = bundles;
    _connect = &connect;
    _localization = &localization;
    _catalogue = &catalogue;
    _posters = &posters;
}

void MenuAhead::Initialize()
{
    Forget(AskOnceConnected());
}

Task<> MenuAhead::AskOnceConnected()
{
    co_await WaitUntil([this] { return _connect->IsConnected() && _localization->IsLocaleSelected(); }, LifeOf(*this));
    Ask();
}

void MenuAhead::Ask()
{
    // Without a server this does nothing, so callers needn't check first.
    if (!_connect->IsConnected())
        return;
    if (_bundles)
        _bundles->AskAhead();
    _catalogue->AskAhead();
    _posters->AskAhead();
}

} // namespace Code
