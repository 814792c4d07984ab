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

void CardPicture::SetSource(IAsyncSpriteCreateService& sprites, const QString& name, FindAddress find, QSize room)
{
    _sprites = &sprites;
    _findAddress = std::move(find);
    _room = room;
    if (std::exchange(_name, name) != name && _isFollowed)
        Bring();
}

void CardPicture::Bring()
{
    _isAwaited = _findAddress != nullptr;
    if (_isAwaited)
        Forget(Follow(_coming.Restart()));
}

// Also when it is there: its writer may correct it.
Task<> CardPicture::Follow(std::stop_token stop)
{
    constexpr Seconds pause = 10s;
    while (true) {
        const auto address = co_await Within(_findAddress(), stop);
        const auto newer = _sprites->UntilNewer(address.value_or(QString()));
        const bool hasPicture = address && !address->isEmpty();
        const QImage image = hasPicture ? co_await LoadShownPicture(*_sprites, *address, _room, stop) : QImage();
        _isAwaited = false;
        if (!image.isNull() || (address && !hasPicture)) {
            _image = image;
            _changed();
        }
        co_await (address ? Within(newer, stop) : DelayRealtime(pause, stop));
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
