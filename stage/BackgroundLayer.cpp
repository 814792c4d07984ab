/*
 * Makes one picture out of a pile of sprites and shows it in a layer as high as its parent.
 * ComposeSprites comes first; SetSprites then gets the sprites together with the finished picture,
 * works out the shape, and swaps or fades.
 */
#include "story/stage/BackgroundLayer.h"

#include "platform/Images.h"
#include "platform/Log.h"

namespace Code {

Task<QImage> ComposeSprites(BackgroundSprites sprites, std::stop_token stop)
{
    if (sprites.size() > BackgroundLayer::MAX_LAYERS) {
        Log::Error(QString("[CompositeActorWidget] Too many layers installed! Layers count: %1. Max: %2.")
                .arg(sprites.size())
                .arg(BackgroundLayer::MAX_LAYERS));
        sprites.resize(BackgroundLayer::MAX_LAYERS);
    }
    std::vector<QImage> pictures;
    for (const auto& sprite : sprites)
        if (!sprite.Image.isNull())
            pictures.push_back(sprite.Image);
    if (pictures.size() < 2)
        co_return pictures.empty() ? QImage() : pictures.front();
    // The first picture that exists sets the size, even where the base sprite has none.
    const QSize size = pictures.front().size();
    co_return co_await ComposeImages(size, std::move(pictures), stop);
}

void BackgroundLayer::Awake()
{
    connect(parentItem(), &QQuickItem::heightChanged, this, &BackgroundLayer::FollowHeight);
}

void BackgroundLayer::SetSprites(BackgroundSprites sprites, const QImage& composed, bool withAnimation)
{
    // Has to be worked out before _currentSprites is overwritten, as it compares the old base with
    // the new.
    const bool fades = withAnimation && !_currentSprites.empty() && !sprites.empty() &&
                       _currentSprites.front() == sprites.front() && _picture->CanMix();
    // Without its base picture the layer keeps its shape.
    if (!sprites.empty() && !sprites.front().Image.isNull())
        _aspect = double(composed.width()) / composed.height();
    else if (_aspect == 0 && !composed.isNull())
        _aspect = double(composed.width()) / composed.height();
    _currentSprites = std::move(sprites);
    FollowHeight();
    _picture->SetImage(composed, fades ? 0 : 1);
    emit imageChanged();
    // Also when nothing fades, so that an earlier fade can't go on setting the progress of the new
    // picture.
    const auto running = _fade.Restart();
    if (fades)
        Tween(0, 1, 0.5s, [this](double part) { _picture->SetProgress(part); }, QEasingCurve::Linear).Start(running);
}

// A 540 by 960 parent and a shape of 0.75 give a width of 720 and an x of -90, so both sides stick
// out evenly. Before the first picture the shape is 0, and so is the width.
void BackgroundLayer::FollowHeight()
{
    const QSizeF place = parentItem()->size();
    setSize({place.height() * _aspect, place.height()});
    setX((place.width() - width()) / 2);
}

} // namespace Code
