#include "content/bundles/StoryManifests.h"

#include "content/bundles/BundleAddresses.h"
#include "content/bundles/BundleDownloads.h"
#include "platform/Log.h"

namespace Code {

void StoryManifests::Construct(BundleAddresses& addresses, BundleDownloads& downloads, BundleCache& cache)
{
    _addresses = &addresses;
    _downloads = &downloads;
    _cache = &cache;
}

Task<> StoryManifests::LoadStoriesManifest(ContextProgress progress, std::stop_token token)
{
    Report(progress, 0.1F, "stories manifest: loading");
    auto manifest =
        co_await _downloads->DownloadList<AssetBundlesManifest>(_addresses->Of("AssetBundlesManifest.json"), token);
    if (!manifest)
        co_return Report(progress, 1, "stories manifest: json is empty");
    _manifest = std::move(manifest);
    Report(progress, 1, "stories manifest: ready");
}

Task<Shared<StoryBundlesManifest>> StoryManifests::LoadStoryBundlesManifest(
    int storyId, bool isRepeatAfterFailed, Progress progress, std::stop_token token)
{
    if (!_manifest) {
        Log::Error("AssetBundleManifest not loaded!");
        Report(progress, 1);
        co_return nullptr;
    }
    const auto entry = std::ranges::find(_manifest->StoryManifestos, storyId, &StoryManifest::StoryId);
    if (entry == _manifest->StoryManifestos.end() || entry->Url.isEmpty()) {
        Log::Error(QString("Story manifest not found! StoryId: %1").arg(storyId));
        Report(progress, 1);
        co_return nullptr;
    }
    DownloadEffort effort{.IsTold = false};
    if (!isRepeatAfterFailed)
        effort.Attempts = 1;
    auto manifest = co_await _downloads->DownloadList<StoryBundlesManifest>(_addresses->Of(entry->Url), token, effort);
    if (!manifest)
        co_return nullptr;
    ForgetOldBundles(*manifest);
    co_return std::make_shared<const StoryBundlesManifest>(std::move(*manifest));
}

void StoryManifests::ForgetOldBundles(const StoryBundlesManifest& manifest) const
{
    std::set<QString> urls;
    const auto add = [&](const std::vector<AssetBundlesData>& bundles) {
        for (const auto& bundle : bundles)
            urls.insert(_addresses->Of(bundle.Url));
    };
    add(manifest.CommonBundles);
    for (const auto& chapter : manifest.ChapterBundles)
        add(chapter.AssetBundles);
    Forget(_cache->KeepOnly(std::move(urls)));
}

} // namespace Code
