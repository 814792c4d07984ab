#pragma once

#include "builder/manifests/OwnBundles.h"
#include "platform/Bundle.h"
#include "platform/Json.h"
#include "platform/Task.h"
#include "story/model/Models.h"

namespace Code {

class AssetBundlesManifestDownloader;
class BundleAddresses;
class BundleDownloads;
class SilenceWatch;
class Workplace;

// What players can have now, in the content's own catalogue.
class PublishedBundles
{
public:
    void Construct(const BundleAddresses& addresses, const Workplace& workplace, AssetBundlesManifestDownloader& lists,
        BundleDownloads& downloads, SilenceWatch& silence);

    // The story's list; nothing when it isn't published yet. Throws when the content network doesn't tell.
    Task<std::optional<StoryBundlesManifest>> GetStoryManifest(QString storyAbb, std::stop_token token)
    {
        return GetList<StoryBundlesManifest>(storyAbb + "/StoryBundlesManifest.json", token);
    }
    // Any list within the platform's folder, in the same way.
    template <class T>
    Task<std::optional<T>> GetList(QString path, std::stop_token token)
    {
        const auto json = co_await Download(path, token);
        try {
            co_return json.isNull() ? std::nullopt : Json::Read<T>(json);
        } catch (const JsonError&) {
            throw std::runtime_error(("Опубликованный список не читается: " + AddressOf(path)).toStdString());
        }
    }
    // This one and ReadFiles throw when the bundle can't be had.
    Task<Shared<Bundle>> Open(AssetBundlesData entry, std::stop_token token);
    // Also of a bundle that was made here and isn't published yet.
    Task<OwnBundles::Files> ReadFiles(AssetBundlesData entry, OwnBundles own, std::stop_token token);

private:
    Task<QByteArray> Download(QString path, std::stop_token token);
    QString AddressOf(const QString& path) const;

    const BundleAddresses* _addresses = nullptr;
    const Workplace* _workplace = nullptr;
    AssetBundlesManifestDownloader* _lists = nullptr;
    BundleDownloads* _downloads = nullptr;
    SilenceWatch* _silence = nullptr;
};

} // namespace Code
