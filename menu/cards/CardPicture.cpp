#include "menu/cards/CardPicture.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/LoadShownPicture.h"
#include "platform/FrameLoop.h"

namespace Code {

CardPicture::Shown CardPicture::Show(Came came)
{
    Shown shown{Hold(), _came.Subscribe(came)};
    if (const auto image = _image.lock())
        came(image);
    else if (!_isAwaited && !_isMissing)
        Bring();
    return shown;
}

std::shared_ptr<const void> CardPicture::Hold()
{
    if (const auto shown = _shown.lock())
        return shown;
    const std::shared_ptr<const void> shown(
        this, [self = shared_from_this()](const void*) mutable { Forget(Hide(std::move(self))); });
    _shown = shown;
    return shown;
}

void CardPicture::SetSource(IAsyncSpriteCreateService& sprites, const QString& name, FindAddress find, QSize room)
{
    _sprites = &sprites;
    _findAddress = std::move(find);
    _room = room;
    if (std::exchange(_name, name) == name)
        return;
    _image.reset();
    Rest();
    if (!_shown.expired())
        Bring();
}

void CardPicture::Bring()
{
    _isAwaited = _findAddress != nullptr;
    if (_isAwaited)
        Forget(Follow(_coming.Restart()));
}

// Not at once: whoever comes back in a moment shall find it coming, not ask the server again.
Task<> CardPicture::Hide(std::shared_ptr<CardPicture> picture)
{
    if (FrameLoop::Exists()) // the game may have ended
        co_await DelayRealtime(0.5s);
    if (picture->_shown.expired())
        picture->Rest();
}

void CardPicture::Rest()
{
    _coming.Stop();
    _isAwaited = _isMissing = false;
}

// Also when it is there: its writer may correct it.
Task<> CardPicture::Follow(std::stop_token stop)
{
    constexpr Seconds pause = 10s;
    while (true) {
        const auto address = co_await Within(_findAddress(), stop);
        const auto newer = _sprites->UntilNewer(address.value_or(QString()));
        const bool hasPicture = address && !address->isEmpty();
        { // not kept here while this waits for a newer one
            std::shared_ptr<const QImage> image;
            if (hasPicture)
                image = std::make_shared<const QImage>(co_await LoadShownPicture(*_sprites, *address, _room, stop));
            _isAwaited = false;
            _isMissing = !image || image->isNull();
            if (!_isMissing || (address && !hasPicture)) {
                _image = image;
                _came(image);
            }
        }
        co_await (address ? Within(newer, stop) : DelayRealtime(pause, stop));
    }
}

} // namespace Code
