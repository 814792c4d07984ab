/*
 * Supplies skeletons for animated layers and the views that play them. GetSkeletonData waits for
 * the files, unless a bundle has the path, and looks the edition up in the cache; if it isn't
 * there, MakeRoom drops idle entries and Load starts reading. The cache holds the tasks
 * themselves, so callers that ask for an edition while it is being read share one reading.
 */
#include "story/stage/animated/AnimatedLayerService.h"

#include "content/bundles/SkeletonInBundle.h"
#include "platform/ContentBudget.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/skeleton/SkeletonView.h"
#include "story/stage/animated/SkeletonDataCreator.h"

namespace Code {

namespace {

// What is damaged on the device may be whole on the server. If not, the layer stays away.
Task<Shared<SkeletonData>> LoadFromFiles(IAnimationFilesLoaderService& files, QString folder)
{
    // Refers to the folder by reference, so after FetchAnew the next call reads from the new one.
    const auto load = [&]() -> Task<Shared<SkeletonData>> {
        const auto found = files.LoadAnimationFiles(folder);
        if (!found)
            return Finished<Shared<SkeletonData>>(nullptr);
        // The worker gets its own copy of what was found, as it runs on after this call has
        // returned.
        return OnWorker([found = *found] { return SkeletonDataCreator::Create(found); });
    };
    while (!folder.isEmpty()) {
        // Compared again after reading: if it has changed, the result is dropped and the same
        // folder read once more.
        const auto edition = files.EditionOf(folder);
        const auto skeleton = co_await load();
        // Its files were corrected meanwhile: this may be a part of each version.
        if (edition != files.EditionOf(folder))
            continue;
        if (skeleton)
            co_return skeleton;
        try {
            folder = co_await files.FetchAnew(folder);
        } catch (const Cancelled&) {
            // Being stopped isn't a damaged file, so it must not be logged or turned into a null
            // skeleton.
            throw;
        } catch (const std::exception& error) {
            Log::Error(QString("%1: %2").arg(folder, error.what()));
            co_return nullptr;
        }
    }
    co_return nullptr;
}

Task<Shared<SkeletonData>> LoadFromBundles(std::vector<IAssetSource*> bundles, QString path)
{
    const auto description = co_await FindInBundles(std::move(bundles), path, AssetKind::Record);
    co_return description ? co_await ReadSkeletonFromBundle(description) : nullptr;
}

} // namespace

// Bundles come first when both places have the path.
Task<Shared<SkeletonData>> AnimatedLayerService::Load(const QString& path) const
{
    return IsInBundles(_bundles, path) ? LoadFromBundles(_bundles, path)
                                       : LoadFromFiles(*_spineFilesLoaderService, path);
}

// Before the memory gets scarce, animations that nobody shows are let go of.
void AnimatedLayerService::MakeRoom()
{
    constexpr qint64 enough = 256 << 20; // for the largest
    const auto isIdle = [](const auto& entry) {
        const auto& reading = entry.second;
        // A count of 1 means that only the cache holds the skeleton. Null results have a count of
        // 0 and stay, so damaged files remain known; readings still under way stay too.
        return reading.IsDone() && !reading.IsFailed() && reading.Result().use_count() == 1;
    };
    if (ContentBudget::Animations.Left() < enough)
        std::erase_if(_cachedData, isIdle);
}

Task<Shared<SkeletonData>> AnimatedLayerService::GetSkeletonData(QString path, std::stop_token stop)
{
    if (!IsInBundles(_bundles, path)) {
        const auto waiting = _spineFilesLoaderService->Await(path, stop);
        co_await Settled(waiting);
        // Comes before the check for failure, so that a stopped caller gets an exception, not a
        // missing animation.
        ThrowIfStopped(stop);
        if (waiting.IsFailed())
            co_return nullptr;
    }
    // Asked for only after the wait, when the files are there. Corrected files have another
    // edition and so get a new entry.
    const auto edition = _spineFilesLoaderService->EditionOf(path);
    auto known = _cachedData.find(edition);
    // A null result from files is kept and not read again until the edition changes; one from a
    // bundle is tried anew.
    const bool isMissing = known == _cachedData.end() || (known->second.IsDone() && !known->second.Result());
    if (known == _cachedData.end() || (isMissing && IsInBundles(_bundles, path))) // its bundle may have come since
    {
        MakeRoom();
        // MakeRoom may have erased the entry that was found, so the iterator is set afresh.
        known = _cachedData.insert_or_assign(edition, Load(path)).first;
    }
    // The stop ends only this caller's waiting. Load gets no token, so others can still use the
    // reading.
    co_return co_await Within(known->second, stop);
}

Behaviour& AnimatedLayerService::CreateSpineAnimation(
    Shared<SkeletonData> skeletonData, const std::optional<SpineSettingsModel>& settings, QQuickItem& parent)
{
    auto* layer = new SkeletonView(&parent);
    layer->setObjectName("AnimatedLayer");
    const auto fill = [layer, &parent] { layer->setSize(parent.size()); };
    // With the view as context, the connections end when it is destroyed.
    QObject::connect(&parent, &QQuickItem::widthChanged, layer, fill);
    QObject::connect(&parent, &QQuickItem::heightChanged, layer, fill);
    fill();
    // Called through the interface, because QQuickItem keeps both functions protected.
    QQmlParserStatus& beginning = *layer; // no template makes it
    beginning.classBegin();
    beginning.componentComplete();
    // Without settings it runs in a loop at normal speed.
    layer->Show(std::move(skeletonData), !settings || settings->IsCycle, settings ? settings->GetTimeScale() : 1);
    return *layer;
}

} // namespace Code
