#include "menu/cards/CardPicture.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/LoadShownPicture.h"
#include "platform/FrameLoop.h"

namespace Code {

CardPicture::Shown CardPicture::Show(std::function<void()> changed)
{
    const auto picture = Hold();
    return {picture, _changed.Subscribe(std::move(changed))};
}

std::shared_ptr<const void> CardPicture::Hold()
{
    if (const auto shown = _shown.lock())
        return shown;
    const std::shared_ptr<const void> shown(
        this, [self = shared_from_this()](const void*) mutable { Forget(Hide(std::move(self))); });
    _shown = shown;
    if (!std::exchange(_isFollowed, true))
        Bring();
    return shown;
}

void CardPicture::SetSource(IAsyncSpriteCreateService& sprites, const QString& address, QSize room)
{
    _sprites = &sprites;
    _room = room;
    if (std::exchange(_address, address) != address && _isFollowed)
        Bring();
}

void CardPicture::Bring()
{
    const auto stop = _coming.Restart();
    _isAwaited = !_address.isEmpty();
    if (_isAwaited)
        return Forget(Follow(_address, stop));
    _image = {};
    _changed();
}

// Also when it is there: its writer may correct it.
Task<> CardPicture::Follow(QString address, std::stop_token stop)
{
    while (true) {
        const auto newer = _sprites->UntilNewer(address);
        const QImage image = co_await LoadShownPicture(*_sprites, address, _room, stop);
        _isAwaited = false;
        if (!image.isNull()) {
            _image = image;
            _changed();
        }
        co_await Within(newer, stop);
    }
}

// Not at once: a list that is made anew shows the same stories again.
Task<> CardPicture::Hide(std::shared_ptr<CardPicture> picture)
{
    co_await DelayRealtime(0.5s);
    if (!picture->_shown.expired())
        co_return;
    picture->_coming.Stop();
    picture->_isFollowed = picture->_isAwaited = false;
    picture->_image = {};
}

} // namespace Code
