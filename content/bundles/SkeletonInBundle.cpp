/*
 * Builds a skeletal animation from a description asset that names its atlas, its JSON and its page
 * images. All are read from the same bundle and folder, on a worker, and errors end in a null
 * result.
 */
#include "content/bundles/SkeletonInBundle.h"

#include "content/IAnimationFilesLoaderService.h"
#include "platform/FrameLoop.h"
#include "platform/Images.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/skeleton/SkeletonReader.h"

#include <QFileInfo>

namespace Code {

namespace {

Shared<SkeletonData> Read(const FoundAsset& description)
{
    const auto files = Json::Read<SpineData>(description.Read()).value_or(SpineData());
    // For "a/b/x_skeletondata.asset" this is "a/b/", to which the names in the description are
    // added.
    const auto folder = QFileInfo(description.Address).path() + '/';
    const auto atlas = description.In->Read(folder + files.Atlas);
    const auto named = PagesOf(atlas);
    PagesRoom room;
    std::map<QString, QImage> pages;
    for (const auto& page : files.Images) {
        // Pages that the atlas doesn't name are not decoded.
        if (!named.contains(page))
            continue;
        if (const auto bytes = description.In->Read(folder + page, AssetKind::Picture); !bytes.isNull())
            pages.emplace(page, DecodeImage(bytes, room.For(bytes), ContentBudget::Animations));
    }
    return ReadSkeleton(description.In->Read(folder + files.Json), atlas, pages);
}

} // namespace

Task<Shared<SkeletonData>> ReadSkeletonFromBundle(FoundAsset description)
{
    try {
        co_return co_await OnWorker([description] { return Read(description); });
    } catch (const Cancelled&) {
        // A cancelled task must reach the caller as such, not as a null result with a logged
        // error.
        throw;
    } catch (const std::exception& error) {
        Log::Error(QString("%1: %2").arg(description.Address, error.what()));
        co_return nullptr;
    }
}

} // namespace Code
