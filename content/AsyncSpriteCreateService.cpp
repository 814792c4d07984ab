#include "content/AsyncSpriteCreateService.h"

#include "platform/Images.h"

namespace Code {

namespace {

// As large as it takes to fill the room, never larger than it is.
QImage Shrunk(const QImage& image, int factor, QSize room)
{
    QSize size = (image.size() / factor).expandedTo({1, 1});
    if (!room.isEmpty())
        if (const QSize enough = image.size().scaled(room, Qt::KeepAspectRatioByExpanding);
            enough.width() < size.width())
            size = enough;
    return size == image.size() ? image : image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

bool IsEnough(QSize keptFor, QSize wanted)
{
    return keptFor.isEmpty() || (!wanted.isEmpty() && wanted.boundedTo(keptFor) == wanted);
}

} // namespace

void AsyncSpriteCreateService::Construct(
    ILoadImageFromWeb& loadImageFromWebService, CachedFiles& files, const AppSettingsConfig& appSettingsConfig)
{
    _loadImageFromWebService = &loadImageFromWebService;
    _files = &files;
    _shrink = 1 << int(appSettingsConfig.TextureResizeFactor);
}

Task<QImage> AsyncSpriteCreateService::CreateSpriteFromUrlAsync(
    QString url, AssetsGroups group, std::stop_token stop, Progress progress, bool isWait, QSize shown)
{
    QImage sprite;
    if (url.isEmpty())
        Log::Error("[AsyncSpriteCreateService] Failed to create sprite! Url: " + url);
    else
        sprite = co_await CreateSpriteFromPath(
            co_await _loadImageFromWebService->LoadImageFromUrl(url, stop, {}, isWait), group, stop, shown);
    Report(progress, 1);
    co_return sprite;
}

Task<QImage> AsyncSpriteCreateService::CreateSpriteFromPath(
    QString path, AssetsGroups group, std::stop_token stop, QSize shown)
{
    const auto known = [this, path, shown]() -> const StorageElement* {
        const auto* kept = _spritesStorage.object(path);
        return kept && IsEnough(kept->Room, shown) ? kept : nullptr;
    };
    if (const auto* kept = known())
        co_return kept->Sprite;
    try {
        const auto decode = [shrink = _shrink, shown](
                                const QByteArray& bytes) { return Shrunk(DecodeImage(bytes), shrink, shown); };
        const QImage sprite = co_await _files->Read(path, decode, stop);
        if (group != AssetsGroups::None && !known())
            _spritesStorage.insert(path, new StorageElement{group, sprite, shown}, sprite.sizeInBytes() / 1024);
        co_return sprite;
    } catch (const Cancelled&) {
    } catch (const std::exception& error) {
        Log::Error(QString("CreateSpriteFromPath Error! %1: %2").arg(path, error.what()));
    }
    co_return QImage();
}

void AsyncSpriteCreateService::Clear(const std::function<bool(AssetsGroups)>& isCleared)
{
    for (const auto& path : _spritesStorage.keys())
        if (isCleared(_spritesStorage.object(path)->Group))
            _spritesStorage.remove(path);
}

Task<> AsyncSpriteCreateService::ClearAllSpritesInStorage()
{
    _spritesStorage.clear();
    return Finished();
}

Task<> AsyncSpriteCreateService::ClearStorageExcept(std::vector<AssetsGroups> ignoredGroups)
{
    Clear([&](AssetsGroups group) { return std::ranges::count(ignoredGroups, group) == 0; });
    return Finished();
}

Task<> AsyncSpriteCreateService::ClearOnlyGroupsInStorage(std::vector<AssetsGroups> groups)
{
    Clear([&](AssetsGroups group) { return std::ranges::count(groups, group) > 0; });
    return Finished();
}

} // namespace Code
