#pragma once

#include "content/IAssetBundleService.h"
#include "content/bundles/BundleEntries.h"
#include "content/bundles/BundleRecords.h"
#include "content/bundles/LoadedBundles.h"
#include "content/bundles/StoryManifests.h"
#include "content/bundles/TextTables.h"
#include "platform/FrameLoop.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "save/StorySlot.h"

namespace Code {

struct Clip;

// Bundles on their way. A reader waits for them only as long as something of them comes.
struct ComingBundles
{
    Task<> Fetching;
    std::shared_ptr<const Seconds> HeardAt; // when something of it came last
    bool IsOver(Seconds patience) const
    {
        return Fetching.IsDone() || FrameLoop::Current().RealTime() - *HeardAt >= patience;
    }
};

// The bundles of a story or a chapter: what has come, and what hasn't.
struct BundleFiles
{
    LoadedBundles Bundles{};
    std::vector<ComingBundles> First{}; // what the reader sees and hears at once, perhaps still on its way
    BundleEntries Missing{};            // those that couldn't be had yet: nobody waits for them

    bool IsMissing(const AssetBundlesData& entry) const
    {
        return std::ranges::find(Missing, entry.Url, &AssetBundlesData::Url) != Missing.end();
    }
    void Miss(const BundleEntries& entries)
    {
        Append(Missing, Select(entries, [this](const auto& entry) { return !IsMissing(entry); }));
    }
};

struct StoryBundles : BundleFiles
{
    StoryBundles(StoryEdition edition, StorySlot slot)
        : Manifest(std::move(edition.Read)), Newer(std::move(edition.Newer)), Slot(slot)
    {
    }
    Shared<StoryBundlesManifest> Manifest;
    Shared<StoryBundlesManifest> Newer; // has been published since, and isn't whole on the device yet
    StorySlot Slot;
    TextTables Texts{};
    StoryRecords Configs{};
};

struct ChapterBundles : BundleFiles
{
    explicit ChapterBundles(ChapterBundlesData data) : Data(std::move(data)) {}
    ChapterBundlesData Data;
    TextTables Texts{};
    ChapterRecords Configs{};
    std::map<QString, Task<std::shared_ptr<const Clip>>> Clips{};
};

struct OpenedBundles : OpenBundles
{
    std::shared_ptr<StoryBundles> Story;
    std::shared_ptr<ChapterBundles> Chapter;
    Routine Opening, Rest;
    void Stop() override { Opening.Stop(), Rest.Stop(); }
};

} // namespace Code
