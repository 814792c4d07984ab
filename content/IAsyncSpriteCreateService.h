#pragma once

#include "content/AssetsGroups.h"
#include "platform/Progress.h"
#include "platform/Task.h"

#include <QImage>

namespace Code {

struct FoundAsset;

// The game's pictures. What was loaded once is kept by its path until its group is cleared, or its memory is needed. A
// picture that can't be had is null, and logged; a call that was called off throws Cancelled.
//
// `shown`: the most room in which the picture appears, in pixels of the screen. It comes, and is kept, no larger than
// it takes to fill that room. An empty size asks for the whole picture.
class IAsyncSpriteCreateService
{
public:
    static constexpr QSize Icon{256, 256}; // the largest room of one

    virtual ~IAsyncSpriteCreateService() = default;
    // `url` as the content names it: "/img/bg/canal.webp". Fails only when the download was given up or called off.
    virtual Task<QImage> CreateSpriteFromUrlAsync(QString url, AssetsGroups group, std::stop_token stop = {},
        Progress progress = {}, bool isWait = true, QSize shown = {}) = 0;
    // `path` is a file on the device, as ILoadImageFromWeb and the models name it.
    virtual Task<QImage> CreateSpriteFromPath(
        QString path, AssetsGroups group, std::stop_token stop = {}, QSize shown = {}) = 0;
    // False while the file at that path is still on its way: the picture was null for that reason alone.
    virtual bool IsThere(const QString& /*path*/) const { return true; }
    // Of one that isn't there: nobody has it, so it is no use waiting for it.
    virtual bool IsMissing(const QString& /*path*/) const { return false; }
    // Whatever is made of that file is kept by this name: after a correction it is another one.
    virtual QString EditionOf(const QString& path) const { return path; }
    // Ends when a new version of the picture has come; cancelled when none can come any more.
    virtual Task<> UntilNewer(const QString& /*url*/) { return TaskSource<>().GetTask(); }
    // An asset of a bundle.
    virtual Task<QImage> CreateSpriteFromBundle(
        FoundAsset asset, AssetsGroups group, std::stop_token stop = {}, QSize shown = {}) = 0;
    virtual Task<> ClearAllSpritesInStorage() = 0;
    virtual Task<> ClearStorageExcept(std::vector<AssetsGroups> ignoredGroups) = 0;
    virtual Task<> ClearOnlyGroupsInStorage(std::vector<AssetsGroups> groups) = 0;
};

} // namespace Code
