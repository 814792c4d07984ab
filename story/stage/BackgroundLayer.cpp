/*
 * Shows one stack of sprites as a single composed picture, as high as its parent and centred
 * across it. ComposeSprites makes the image beforehand; SetSprites then takes the sprites and the
 * image together, shapes the layer and tells listeners.
 */
#include "story/stage/BackgroundLayer.h"

#include "platform/Images.h"
#include "platform/Log.h"

namespace Code {

namespace {
// A picture like a thread would be wider than any window by thousands of times, with all that floats over it.
constexpr double WidestAspect = 8;
}

// Null images are left out. With none left the result is a null image, and a single one comes back
// as it is; otherwise the lowest remaining picture gives the size.
Task<QImage> ComposeSprites(BackgroundSprites sprites, std::stop_token stop)
{
    if (sprites.size() > BackgroundLayer::MAX_LAYERS)
        sprites.resize(BackgroundLayer::MAX_LAYERS);
    std::vector<QImage> pictures;
    for (const auto& sprite : sprites)
        if (!sprite.Image.isNull())
            pictures.push_back(sprite.Image);
    if (pictures.size() < 2)
        co_return pictures.empty() ? QImage() : pictures.front();
    // Read before the call, since the list is moved away in the same argument list.
    const QSize size = pictures.front().size();
    co_return co_await ComposeImages(size, std::move(pictures), stop);
}

void BackgroundLayer::Awake()
{
    if (auto* place = parentItem()) {
        connect(place, &QQuickItem::heightChanged, this, &BackgroundLayer::FollowSize);
        connect(place, &QQuickItem::widthChanged, this, &BackgroundLayer::FollowSize);
    }
}

void BackgroundLayer::SetSprites(BackgroundSprites sprites, const QImage& composed)
{
    // Without its base picture the layer keeps its shape.
    const bool hasBase = !sprites.empty() && !sprites.front().Image.isNull();
    // A picture of 4000 by 100 has an aspect of 40 and is held to 8.
    if (hasBase || (_aspect == 0 && !composed.isNull()))
        _aspect = std::clamp(double(composed.width()) / composed.height(), 1 / WidestAspect, WidestAspect);
    _currentSprites = std::move(sprites);
    _composed = composed;
    FollowSize();
    _picture->SetImage(composed);
    // Comes last, so that listeners read the new image and size.
    emit imageChanged();
}

// Needs a parent. In a place of 1200 by 800, an aspect of 2 gives a width of 1600 and an x of
// -200.
void BackgroundLayer::FollowSize()
{
    const QSizeF place = parentItem()->size();
    setSize({place.height() * _aspect, place.height()});
    setX((place.width() - width()) / 2);
}

} // namespace Code
