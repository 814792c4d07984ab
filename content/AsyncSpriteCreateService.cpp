/*
 * Turns files of the content server and assets of bundles into decoded pictures, and keeps them in
 * a cache that is bounded by memory. A url is fetched to a local path first. Files and bundle
 * assets then meet in Create, which takes a kept picture, joins a decoding of the same key that is
 * under way, or starts Decode. The two sources differ only in the `read` function, which carries
 * the bytes to the decoder. Construct has to come before any request, since it sets the pointers
 * that they use.
 */
#include "content/AsyncSpriteCreateService.h"

#include "platform/Images.h"

namespace Code {

namespace {

// The size to which a picture is decoded: `factor` times smaller than in its file, and no larger than it takes to fill
// `room`.
QSize Shrunk(QSize whole, int factor, QSize room)
{
    // At factor 4 a picture of 1 by 1 would round to 0 by 0, so one pixel is the least.
    const QSize size = (whole / factor).expandedTo({1, 1});
    // At factor 2 a picture of 2000 by 1000 gives 1000 by 500. A room of 400 by 400 is filled by
    // 800 by 400, which is smaller and wins; one of 600 by 600 would take 1200 by 600, so 1000 by
    // 500 stays.
    const QSize enough = room.isEmpty() ? size : whole.scaled(room, Qt::KeepAspectRatioByExpanding);
    return enough.width() < size.width() ? enough : size;
}

// A whole picture serves everybody. One kept for 400 by 300 serves 200 by 300, but neither 500 by
// 100 nor a request for the whole, which comes with an empty size.
bool IsEnough(QSize keptFor, QSize wanted)
{
    return keptFor.isEmpty() || (!wanted.isEmpty() && wanted.boundedTo(keptFor) == wanted);
}

} // namespace

void AsyncSpriteCreateService::Construct(CachedFiles& files, FileCorrections& corrections,
    const AppSettingsConfig& appSettingsConfig, std::vector<IAssetSource*> bundles)
{
    _corrections = &corrections;
    _files = &files;
    _bundles = std::move(bundles);
    // The setting is an exponent: 2 gives 1 << 2 = 4, a quarter of the width and of the height.
    _shrink = 1 << int(appSettingsConfig.TextureResizeFactor);
}

Task<QImage> AsyncSpriteCreateService::CreateSpriteFromUrlAsync(
    QString url, AssetsGroups group, std::stop_token stop, Progress progress, bool isWait, QSize shown)
{
    QImage sprite;
    if (url.isEmpty())
        Log::Error("Failed to create sprite! Url: " + url);
    else
        sprite = co_await CreateSpriteFromPath(
            IsInBundles(_bundles, url) ? url : co_await _files->Fetch(url, stop, isWait), group, stop, shown);
    // Also for an empty url or a null picture, so that whoever adds up the progress isn't left
    // waiting for this one.
    Report(progress, 1);
    co_return sprite;
}

Task<QImage> AsyncSpriteCreateService::CreateSpriteFromPath(
    QString path, AssetsGroups group, std::stop_token stop, QSize shown)
{
    // Fetch gives an empty path when nothing was downloaded; that ends here as a null picture.
    if (path.isEmpty())
        co_return QImage();
    if (IsInBundles(_bundles, path)) {
        const auto asset = co_await FindInBundles(_bundles, path, AssetKind::Picture);
        ThrowIfStopped(stop);
        co_return asset ? co_await CreateSpriteFromBundle(asset, group, stop, shown) : QImage();
    }
    // The picture is kept under its edition, but read from the path. Once the corrections give
    // another edition, the picture kept under the old key is no longer found.
    co_return co_await Create(EditionOf(path), group, stop, shown,
        [files = _files, path, stop](const Decoder& decode) { return files->Read(path, decode, stop); });
}

bool AsyncSpriteCreateService::IsThere(const QString& path) const
{
    return IsInBundles(_bundles, path)
               ? std::ranges::any_of(_bundles, [&](const auto* bundles) { return bundles->IsHere(path); })
               : _files->IsThere(path);
}

bool AsyncSpriteCreateService::IsMissing(const QString& path) const
{
    // While a single source still expects the picture, it doesn't count as missing.
    return IsInBundles(_bundles, path)
               ? std::ranges::none_of(_bundles, [&](const auto* bundles) { return bundles->IsComing(path); })
               : _files->IsMissing(path);
}

Task<> AsyncSpriteCreateService::UntilNewer(const QString& url)
{
    // PathOf does more than name the path: a file that isn't known yet is expected from then on.
    if (!IsInBundles(_bundles, url))
        return _corrections->UntilCorrected(_files->PathOf(url));
    const auto bundles = std::ranges::find_if(_bundles, [&](const auto* one) { return one->IsComing(url); });
    return bundles == _bundles.end() ? IAsyncSpriteCreateService::UntilNewer(url) : (*bundles)->UntilNewer(url);
}

Task<QImage> AsyncSpriteCreateService::CreateSpriteFromBundle(
    FoundAsset asset, AssetsGroups group, std::stop_token stop, QSize shown)
{
    // The asset is captured by value because the bytes are read later on a worker, and a second
    // time when memory was short.
    return Create(asset.Key(), group, stop, shown,
        [asset, stop](const Decoder& decode) { return OnWorker([=] { return decode(asset.Read()); }, stop); });
}

Task<QImage> AsyncSpriteCreateService::Create(
    QString key, AssetsGroups group, std::stop_token stop, QSize shown, std::function<Task<QImage>(Decoder)> read)
{
    ThrowIfStopped(stop);
    if (const auto* kept = FindKept(key, shown))
        co_return kept->Sprite;
    // Without a group the picture isn't kept, so nobody could share it: it is decoded for this
    // caller alone.
    if (group == AssetsGroups::None)
        co_return co_await Decode(key, group, stop, shown, read);
    // Who preloads a picture and who shows it may ask at the same time. Where there is no room for it, none waits
    // longer.
    for (auto other = _decoding.find(key); other != _decoding.end() && !other->second.IsDone();
        other = _decoding.find(key))
    {
        // A copy, since the entry may be erased or replaced during the wait.
        const auto picture = other->second;
        // The caller's own stop ends only this wait. The decoding itself runs with the stop of
        // whoever began it.
        co_await Within(Settled(picture), stop);
        if (const auto* kept = FindKept(key, shown))
            co_return kept->Sprite;
        // Decode has already logged an error that would come again, so nobody tries once more. If
        // the other one was stopped instead, its task has failed, and the loop goes on to let this
        // caller decode for itself.
        if (!picture.IsFailed() && picture.Result().isNull())
            co_return QImage();
    }
    const auto picture = _decoding.insert_or_assign(key, Decode(key, group, stop, shown, read)).first->second;
    // Settled doesn't throw, so the erasing below is reached after a failure too; Result then
    // passes the failure on.
    co_await Settled(picture);
    _decoding.erase(key);
    co_return picture.Result();
}

// The element belongs to the cache and may be deleted by the next insertion or clearing. Copy the
// picture from it before waiting for anything.
const AsyncSpriteCreateService::StorageElement* AsyncSpriteCreateService::FindKept(
    const QString& key, QSize shown) const
{
    const auto* kept = _spritesStorage.object(key);
    return kept && IsEnough(kept->Room, shown) ? kept : nullptr;
}

Task<QImage> AsyncSpriteCreateService::Decode(
    QString key, AssetsGroups group, std::stop_token stop, QSize shown, std::function<Task<QImage>(Decoder)> read)
{
    // It is set on a worker and read here, and the decoder that holds it is copied, hence a shared
    // atomic.
    const auto isFull = std::make_shared<std::atomic<bool>>(false);
    const Decoder decode = [isFull, shrink = _shrink, shown, seen = AsLargeAsSeen()](const QByteArray& bytes) {
        try {
            return DecodeImage(bytes, [&](QSize whole) { return Shrunk(seen(whole), shrink, shown); });
        } catch (const NoRoomError&) { // the file isn't to blame
            *isFull = true;
            return QImage();
        }
    };
    try {
        QImage sprite = co_await read(decode);
        // The flag is reset for the second attempt. If memory is short again, the picture stays
        // null and becomes the error below.
        if (isFull->exchange(false)) {
            co_await MakeRoom();
            sprite = co_await read(decode);
        }
        if (sprite.isNull())
            throw ImageError("there are too many large pictures");
        // Somebody else may have kept one that is large enough in the meantime. The cost is in
        // kilobytes: 1024 by 1024 pixels of 4 bytes cost 4096. The cache owns the element and
        // deletes it at once if it exceeds the whole limit; `sprite` shares the pixels and remains
        // valid.
        if (group != AssetsGroups::None && !FindKept(key, shown))
            _spritesStorage.insert(key, new StorageElement{group, sprite, shown}, sprite.sizeInBytes() / 1024);
        co_return sprite;
    } catch (const Cancelled&) {
    } catch (const std::exception& error) {
        Log::Error(QString("CreateSpriteFromPath Error! %1: %2").arg(key, error.what()));
    }
    // A stop has to reach the caller as an exception, since a null picture means that decoding
    // failed.
    ThrowIfStopped(stop);
    co_return QImage();
}

// Lets go of all kept pictures. Then it waits a little: others that are being put together need memory for their
// layers only for a moment.
Task<> AsyncSpriteCreateService::MakeRoom()
{
    // After this time the wait ends even if memory is still short, and Decode makes its second
    // attempt anyway.
    constexpr Seconds patience = 2s;
    _spritesStorage.clear();
    const auto end = FrameLoop::Current().RealTime() + patience;
    return WaitUntil(
        [end] { return ContentBudget::Pictures.Left() > EnoughRoom || FrameLoop::Current().RealTime() > end; }, {});
}

void AsyncSpriteCreateService::Clear(const std::function<bool(AssetsGroups)>& isCleared)
{
    // keys() returns a list of its own, so entries can be removed during the loop.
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
    // An empty list spares nothing, so everything goes.
    Clear([&](AssetsGroups group) { return std::ranges::count(ignoredGroups, group) == 0; });
    return Finished();
}

Task<> AsyncSpriteCreateService::ClearOnlyGroupsInStorage(std::vector<AssetsGroups> groups)
{
    Clear([&](AssetsGroups group) { return std::ranges::count(groups, group) > 0; });
    return Finished();
}

} // namespace Code
