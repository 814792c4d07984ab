#pragma once

#include "content/CachedFiles.h"
#include "content/IAsyncSpriteCreateService.h"
#include "content/bundles/IAssetSource.h"
#include "core/AppSettingsConfig.h"

#include <QCache>

namespace Code {

class AsyncSpriteCreateService : public IAsyncSpriteCreateService
{
public:
    void Construct(CachedFiles& files, FileCorrections& corrections, const AppSettingsConfig& appSettingsConfig,
        std::vector<IAssetSource*> bundles);

    Task<QImage> CreateSpriteFromUrlAsync(
        QString url, AssetsGroups group, std::stop_token stop, Progress progress, bool isWait, QSize shown) override;
    Task<QImage> CreateSpriteFromPath(QString path, AssetsGroups group, std::stop_token stop, QSize shown) override;
    bool IsThere(const QString& path) const override;
    bool IsMissing(const QString& path) const override;
    QString EditionOf(const QString& path) const override { return _corrections->EditionOf(path); }
    Task<> UntilNewer(const QString& url) override;
    Task<QImage> CreateSpriteFromBundle(
        FoundAsset asset, AssetsGroups group, std::stop_token stop, QSize shown) override;
    Task<> ClearAllSpritesInStorage() override;
    Task<> ClearStorageExcept(std::vector<AssetsGroups> ignoredGroups) override;
    Task<> ClearOnlyGroupsInStorage(std::vector<AssetsGroups> groups) override;

private:
    struct StorageElement
    {
        AssetsGroups Group;
        QImage Sprite;
        QSize Room; // for which it was shrunk; empty for a whole one
    };
    // In kilobytes. When it is full, the pictures that nobody has asked for the longest go; they are decoded anew when
    // needed.
    static constexpr int MostMemory = 256 * 1024;
    static constexpr qint64 EnoughRoom = 192 << 20; // for the largest while it is decoded

    // Takes the picture from the storage, if it is there. Otherwise `read` gets its bytes, and has them decoded.
    using Decoder = std::function<QImage(const QByteArray& bytes)>;
    Task<QImage> Create(
        QString key, AssetsGroups group, std::stop_token stop, QSize shown, std::function<Task<QImage>(Decoder)> read);
    const StorageElement* FindKept(const QString& key, QSize shown) const;
    Task<QImage> Decode(
        QString key, AssetsGroups group, std::stop_token stop, QSize shown, std::function<Task<QImage>(Decoder)> read);
    Task<> MakeRoom();
    void Clear(const std::function<bool(AssetsGroups)>& isCleared);

    CachedFiles* _files = nullptr;
    FileCorrections* _corrections = nullptr;
    std::vector<IAssetSource*> _bundles;
    int _shrink = 1;
    QCache<QString, StorageElement> _spritesStorage{MostMemory};
    std::map<QString, Task<QImage>> _decoding; // what will be kept
};

} // namespace Code
