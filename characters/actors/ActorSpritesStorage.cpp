#include "characters/actors/ActorSpritesStorage.h"

#include "content/IAssetBundleService.h"
#include "content/IAsyncSpriteCreateService.h"
#include "platform/Images.h"
#include "platform/Log.h"
#include "story/gameplay/IGameplayService.h"

#include <map>
#include <ranges>
#include <span>

namespace Code {

namespace {

QString KeyOf(const PersonLayers& layers, QSize room)
{
    QString key = QString::number(room.height());
    for (const auto* kind : layers.Kinds())
        for (const auto& [path, order] : *kind)
            key += QString("|%1:%2").arg(order).arg(path);
    return key;
}

// Pictures for a few heights only: one serves for all sizes near it.
QSize RoomFor(int height)
{
    int room = height > 0 ? 100 : 0;
    while (room < height)
        room *= 2;
    return {room > 0 ? 1 : 0, room};
}

// Of equal orders the first lies beneath.
std::vector<QImage> InDrawOrder(const std::vector<QImage>& sprites, const std::vector<int>& orders)
{
    std::multimap<int, QImage> sorted;
    for (size_t i = 0; i < sprites.size(); ++i)
        if (!sprites[i].isNull())
            sorted.emplace(orders[i], sprites[i]);
    const auto images = std::views::values(sorted);
    return {images.begin(), images.end()};
}

} // namespace

void ActorSpritesStorage::Construct(IGameplayService& gameplayService, IAssetBundleService& assetBundleService,
    IAsyncSpriteCreateService& asyncSpriteCreateService)
{
    _gameplayService = &gameplayService;
    _assetBundleService = &assetBundleService;
    _sprites = &asyncSpriteCreateService;
}

Task<QImage> ActorSpritesStorage::GetSpriteByPath(QString imagePath, std::stop_token stop, AssetsGroups group)
{
    if (imagePath.isEmpty())
        return Finished(QImage());
    return _gameplayService->ContentDelivery() == ContentDelivery::Server
               ? _sprites->CreateSpriteFromPath(imagePath, group, stop)
               : _assetBundleService->GetSprite(imagePath);
}

Task<QImage> ActorSpritesStorage::GetPerson(PersonLayers layers, int height, std::stop_token stop, AssetsGroups group)
{
    const QSize room = RoomFor(height);
    const QString key = KeyOf(layers, room);
    if (const auto* known = _people.object(key))
        co_return *known;

    std::vector<Task<QImage>> loading;
    std::vector<int> orders;
    for (const auto* kind : layers.Kinds())
        for (const auto& image : *kind) {
            loading.push_back(GetSpriteByPath(image.ImagePath, stop, group));
            orders.push_back(image.Order);
        }
    const auto sprites = co_await WhenAll(std::move(loading));
    ThrowIfStopped(stop);
    const auto bodies = std::span(sprites).first(layers.Body.size());
    const auto body = std::ranges::find_if_not(bodies, &QImage::isNull);
    if (body == bodies.end()) {
        Log::Error("Not found body sprites! " + key);
        co_return QImage();
    }
    QSize size = body->size();
    if (height > 0 && room.height() < size.height())
        size.scale(room, Qt::KeepAspectRatioByExpanding);
    const auto person = co_await ComposeImages(size, InDrawOrder(sprites, orders), stop);
    if (std::ranges::none_of(sprites, &QImage::isNull)) // what is missing now may be there the next time
        _people.insert(key, new QImage(person));
    co_return person;
}

} // namespace Code
