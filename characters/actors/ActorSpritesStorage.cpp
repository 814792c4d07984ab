/*
 * Makes one picture of a person out of many layers and remembers both. GetPerson looks for a
 * finished picture under its key, otherwise loads the layers in batches through LoadLayer, has
 * them composed on a worker, and reports which paths were late or are still awaited. Layers are
 * kept by edition and finished pictures by a key made of all editions, so a corrected file is
 * drawn anew. The caller can then wait with UntilAnyIsThere and ask again.
 */
#include "characters/actors/ActorSpritesStorage.h"

#include "content/IAsyncSpriteCreateService.h"
#include "platform/ContentBudget.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"

#include <map>
#include <ranges>
#include <span>

namespace Code {

namespace {

// Pictures for a few heights only: one serves for all sizes near it.
QSize RoomFor(int height)
{
    // Doubles from 100 until the height fits: 250 and 390 both give 400. Zero gives an empty size,
    // which means no limit. The width of 1 just keeps the size from being empty, since the scaling
    // in Draw expands to cover it.
    int room = height > 0 ? 100 : 0;
    while (room < height)
        room *= 2;
    return {room > 0 ? 1 : 0, room};
}

// Null without a body. Of equal orders the first layer lies beneath.
QImage Draw(
    const std::vector<PersonLayer>& layers, const std::vector<OrderedImagePath>& images, size_t bodies, QSize room)
{
    // The first `bodies` layers must be those of the body, so Kinds() has to begin with it. Layers
    // and images share their indices.
    const auto body = std::ranges::find_if(layers.begin(), layers.begin() + bodies, &PersonLayer::IsThere);
    if (body == layers.begin() + bodies)
        return {};
    QSize size = body->Whole;
    // Scales down but not up: a body lower than the room keeps its size.
    if (!room.isEmpty() && room.height() < size.height())
        size.scale(room, Qt::KeepAspectRatioByExpanding);
    std::multimap<int, PersonLayer> inOrder;
    for (size_t i = 0; i < layers.size(); ++i)
        if (layers[i].IsThere())
            inOrder.emplace(images[i].Order, layers[i]);
    const auto lowestFirst = std::views::values(inOrder);
    return ComposePerson({lowestFirst.begin(), lowestFirst.end()}, size);
}

} // namespace

Task<QImage> ActorSpritesStorage::GetSpriteByPath(QString imagePath, std::stop_token stop, QSize shown)
{
    return _sprites->CreateSpriteFromPath(std::move(imagePath), AssetsGroups::Story, std::move(stop), shown);
}

QString ActorSpritesStorage::KeyOf(const PersonLayers& look, int height) const
{
    // The room and not the height goes in, so that near heights share one picture.
    QString key = QString::number(RoomFor(height).height());
    for (const auto* kind : look.Kinds())
        for (const auto& [path, order] : *kind)
            key += QString("|%1:%2").arg(order).arg(_sprites->EditionOf(path));
    return key;
}

Task<PersonLayer> ActorSpritesStorage::LoadLayer(QString path, std::shared_ptr<qint64> room, std::stop_token stop)
{
    constexpr QSize tallest(1, 2160); // in pixels; people don't come closer as places do
    const auto edition = _sprites->EditionOf(path);
    if (const auto* known = _layers.object(edition))
        co_return *known;
    QImage whole = co_await _sprites->CreateSpriteFromPath(path, AssetsGroups::None, stop, tallest);
    if (whole.isNull()) {
        *room -= 16 << 20; // it may have waited for room
        co_return PersonLayer();
    }
    // The full picture is handed over to the worker's task, so it isn't held here as well while it
    // is trimmed.
    const auto layer = co_await OnWorker([whole = std::exchange(whole, {})] { return Trim(whole); }, stop);
    // The room is shared by all layers of one person, and those found in the cache above take
    // nothing from it. With 10 MB left, a layer of 12 MB brings it to -2 and is left out, and so
    // is what follows in the batch.
    if ((*room -= layer.Image.sizeInBytes()) < 0) {
        Log::Error("One of too many large layers is left out: " + path);
        co_return PersonLayer();
    }
    // The cache owns the new object and may drop it at once if it is too large, so the layer
    // returned is a separate copy. Costs are counted in KiB.
    _layers.insert(edition, new PersonLayer(layer), layer.Image.sizeInBytes() / 1024);
    co_return layer;
}

Task<PersonDrawing> ActorSpritesStorage::GetPerson(PersonLayers look, int height, std::stop_token stop)
{
    const QSize room = RoomFor(height);
    const QString key = KeyOf(look, height);
    if (const auto* known = _people.object(key))
        co_return PersonDrawing{*known, true, {}, {}, key};

    std::vector<OrderedImagePath> images;
    std::vector<std::pair<size_t, size_t>> turns; // the first one of each kind, then the second ones
    for (const auto* kind : look.Kinds())
        for (size_t i = 0; i < kind->size(); ++i) {
            turns.emplace_back(i, images.size());
            images.push_back((*kind)[i]);
        }
    if (constexpr size_t usual = 12; images.size() > usual)
        Log::Error(QString("Too many layers installed! Layers count: %1. Max: %2.").arg(images.size()).arg(usual));
    // Sorted by place within the kind: with three bodies and one face, the order is first body,
    // face, second body, third body. If the room runs out, extra layers are lost before a whole
    // kind is.
    std::ranges::sort(turns);
    std::vector<QString> paths;
    std::ranges::transform(images, std::back_inserter(paths), &OrderedImagePath::ImagePath);
    // Noted before loading, to recognise afterwards what arrived in the meantime.
    const auto late = FindLate(paths);
    const auto layersRoom = std::make_shared<qint64>(ContentBudget::LayersOfOne);
    std::vector<PersonLayer> layers(images.size());
    constexpr size_t atOnce = 12;
    // A batch starts only while there is room; layers not reached stay empty and count as not
    // there.
    for (size_t first = 0; first < turns.size() && *layersRoom > 0; first += atOnce) {
        const auto these = std::span(turns).subspan(first, std::min(atOnce, turns.size() - first));
        std::vector<Task<PersonLayer>> loading;
        for (const auto& [turn, i] : these)
            loading.push_back(LoadLayer(paths[i], layersRoom, stop));
        const auto loaded = co_await WhenAll(std::move(loading));
        // Back to the original index, because Draw pairs each layer with the order of its image.
        for (size_t i = 0; i < these.size(); ++i)
            layers[these[i].second] = loaded[i];
    }
    ThrowIfStopped(stop);
    const auto draw = [=, bodies = look.Body.size()] { return Draw(layers, images, bodies, room); };
    PersonDrawing person{
        co_await OnWorker(draw, stop), std::ranges::all_of(layers, &PersonLayer::IsThere), {}, {}, key};
    for (size_t i = 0; i < images.size(); ++i)
        if (!layers[i].IsThere())
            person.Late.push_back(paths[i]);
    // Keeps a path that isn't there, and one that arrived during the loading, too late for this
    // picture. One that was there from the start and still gave no layer is dropped: waiting for
    // it would end at once, again and again.
    person.Late = FindLate(person.Late, late);
    // Awaited leaves out what is known to be missing, so nobody is held back for it; Late keeps
    // it, in case it comes after all.
    std::ranges::copy_if(person.Late, std::back_inserter(person.Awaited),
        [this](const QString& path) { return !_sprites->IsMissing(path); });
    // Tested before IsComplete, which is also true for a look without any images.
    if (person.Picture.isNull())
        Log::Error("Not found body sprites! " + key);
    else if (person.IsComplete) // what is missing may be there the next time
        _people.insert(key, new QImage(person.Picture));
    co_return person;
}

bool ActorSpritesStorage::IsAwaited(const PersonLayers& look) const
{
    return std::ranges::any_of(look.Kinds(), [this](const auto* kind) {
        return std::ranges::any_of(*kind, [this](const OrderedImagePath& image) {
            return !_sprites->IsThere(image.ImagePath) && !_sprites->IsMissing(image.ImagePath);
        });
    });
}

std::vector<QString> ActorSpritesStorage::FindLate(std::vector<QString> paths, const std::vector<QString>& before) const
{
    std::erase_if(
        paths, [&](const QString& path) { return _sprites->IsThere(path) && std::ranges::count(before, path) == 0; });
    return paths;
}

Task<> ActorSpritesStorage::UntilAnyIsThere(std::vector<QString> late, std::stop_token stop)
{
    // The paths are copied into the condition, which is still checked after this call has
    // returned.
    return WaitUntil(
        [=, this] {
            return std::ranges::any_of(late, [this](const QString& path) { return _sprites->IsThere(path); });
        },
        std::move(stop));
}

} // namespace Code
