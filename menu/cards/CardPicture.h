#pragma once

#include "platform/Event.h"
#include "platform/Routine.h"
#include "platform/Task.h"

#include <QImage>

namespace Code {

class IAsyncSpriteCreateService;

// A picture of a story, one object for all cards of that story. It is in memory only while somebody shows it.
class CardPicture : public std::enable_shared_from_this<CardPicture>
{
public:
    // To be kept by whoever shows the picture.
    struct Shown
    {
        std::shared_ptr<const void> Picture{};
        Subscription Changes{};
    };
    // It may be there at once; `changed` tells of what comes later.
    Shown Show(std::function<void()> changed = [] {});
    const QImage& Image() const { return _image; } // null until it has come
    // It is shown, and has neither come yet nor turned out to be missing.
    bool IsAwaited() const { return _isAwaited; }

    // Tells its address on the content server, or in the bundles; nothing when that isn't known yet.
    using FindAddress = std::function<Task<std::optional<QString>>()>;
    // `name` tells which picture it is: in another language it may be another one. Until that has come the last one
    // stays.
    void SetSource(IAsyncSpriteCreateService& sprites, const QString& name, FindAddress find, QSize room);

private:
    std::shared_ptr<const void> Hold();
    void Bring();
    Task<> Follow(std::stop_token stop);
    static Task<> Hide(std::shared_ptr<CardPicture> picture);

    IAsyncSpriteCreateService* _sprites = nullptr;
    QString _name;
    FindAddress _findAddress;
    QSize _room;
    QImage _image;
    Event<> _changed;
    std::weak_ptr<const void> _shown;
    bool _isFollowed = false, _isAwaited = false;
    Routine _coming;
};

} // namespace Code
