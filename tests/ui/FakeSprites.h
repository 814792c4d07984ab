/*
 * Gives out pictures without network or storage. The URL and bundle variants pass their address on
 * to CreateSpriteFromPath, and its task is already finished.
 */
#pragma once

#include "content/IAsyncSpriteCreateService.h"
#include "content/bundles/FoundAsset.h"

namespace Code {

// Every path has the same small picture, except the empty one.
struct FakeSprites : IAsyncSpriteCreateService
{
    Task<QImage> CreateSpriteFromUrlAsync(
        QString url, AssetsGroups group, std::stop_token, Progress, bool, QSize) override
    {
        return CreateSpriteFromPath(url, group, {}, {});
    }
    Task<QImage> CreateSpriteFromPath(QString path, AssetsGroups, std::stop_token, QSize) override
    {
        QImage picture(4, 4, QImage::Format_RGB32);
        // A new QImage has undefined pixels until it is filled.
        picture.fill(Qt::red);
        // An empty path ends in a null picture, not in a failed task, so callers meet a success
        // without an image.
        return Finished(path.isEmpty() ? QImage() : picture);
    }
    Task<QImage> CreateSpriteFromBundle(FoundAsset asset, AssetsGroups group, std::stop_token, QSize) override
    {
        return CreateSpriteFromPath(asset.Address, group, {}, {});
    }
    Task<> ClearAllSpritesInStorage() override { return Finished(); }
    Task<> ClearStorageExcept(std::vector<AssetsGroups>) override { return Finished(); }
    Task<> ClearOnlyGroupsInStorage(std::vector<AssetsGroups>) override { return Finished(); }
};

} // namespace Code
