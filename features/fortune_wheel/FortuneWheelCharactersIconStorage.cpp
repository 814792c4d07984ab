/*
 * Loads the picture named by the outfit service and keeps the last one that came, together with
 * its path.
 */
#include "features/fortune_wheel/FortuneWheelCharactersIconStorage.h"

#include "characters/IOutfitContainerService.h"
#include "content/IAsyncTextureLoaderService.h"
#include "server/IConnect.h"

namespace Code {

void FortuneWheelCharactersIconStorage::Construct(
    IAsyncTextureLoaderService& textures, IConnect& connect, IOutfitContainerService* outfits)
{
    _textures = &textures;
    _connect = &connect;
    _outfits = outfits;
}

Task<QImage> FortuneWheelCharactersIconStorage::Load(std::stop_token stop)
{
    const auto path = _outfits ? _outfits->GetWheelBoxCharactersIconUrl() : QString();
    // Without an outfit service the path is empty and ends here too.
    if (!path.endsWith(".webp"))
        co_return QImage();
    if (path == _path)
        co_return _picture;
    // Drops one leading slash: "/a.webp" gives mid(1), "a.webp" gives mid(0).
    const auto url = _connect->CdnAllowed() + path.mid(path.startsWith('/'));
    const auto picture = co_await _textures->LoadTextureFromUrl(url, stop, {}, false, true);
    // A failed load isn't kept, so the next call tries again.
    if (!picture.isNull()) {
        _path = path;
        _picture = picture;
    }
    co_return picture;
}

} // namespace Code
