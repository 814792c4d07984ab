#include "content/AsyncSpriteCreateService.h"

#include "platform/Images.h"

namespace Code {

namespace {

QImage Shrunk(const QImage& image, int factor)
{
    if (factor == 1)
        return image;
    const QSize size(std::max(1, image.width() / factor), std::max(1, image.height() / factor));
    return image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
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
    QString url, AssetsGroups group, std::stop_token stop, Progress progress, bool isWait)
{
    QImage sprite;
    if (url.isEmpty())
        Log::Error("[AsyncSpriteCreateService] Failed to create sprite! Url: " + url);
    else
        sprite = co_await CreateSpriteFromPath(
            co_await _loadImageFromWebService->LoadImageFromUrl(url, stop, {}, isWait), group, stop);
    Report(progress, 1);
    co_return sprite;
}

Task<QImage> AsyncSpriteCreateService::CreateSpriteFromPath(QString path, AssetsGroups group, std::stop_token stop)
{
    if (const auto* known = _spritesStorage.object(path))
        co_return known->Sprite;
    try {
        const auto decode = [shrink = _shrink](const QByteArray& bytes) { return Shrunk(DecodeImage(bytes), shrink); };
        const QImage sprite = co_await _files->Read(path, decode, stop);
        if (group != AssetsGroups::None && !_spritesStorage.contains(path))
            _spritesStorage.insert(path, new StorageElement{group, sprite}, sprite.sizeInBytes() / 1024);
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
