#pragma once

#include "platform/PictureSource.h"
#include "platform/Routine.h"
#include "platform/Task.h"

namespace Code {

class IAsyncSpriteCreateService;

// A picture of a story, one object for all cards of that story. It comes when somebody shows it.
class CardPicture : public PictureSource, public std::enable_shared_from_this<CardPicture>
{
public:
    Shown Show(Came came) override;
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
    static Task<> Hide(std::shared_ptr<CardPicture> picture);
    void Rest();
    Task<> Follow(std::stop_token stop);

    IAsyncSpriteCreateService* _sprites = nullptr;
    QString _name;
    FindAddress _findAddress;
    QSize _room;
    Event<std::shared_ptr<const QImage>> _came;
    std::weak_ptr<const QImage> _image;
    std::weak_ptr<const void> _shown;
    bool _isAwaited = false, _isMissing = false;
    Routine _coming;
};

} // namespace Code
