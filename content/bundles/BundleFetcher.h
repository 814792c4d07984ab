#pragma once

#include "content/RoomSeen.h"
#include "content/Underway.h"
#include "content/bundles/StoryBundles.h"
#include "platform/Event.h"
#include "platform/Progress.h"

namespace Code {

class BundleAddresses;
class BundleDownloads;

// Fetches bundles, three at a time, each to be found as soon as it has come.
class BundleFetcher
{
public:
    void Construct(BundleDownloads& downloads, BundleAddresses& addresses);

    Event<> Came; // one of those that were fetched

    // Nothing is fetched twice: whoever wants a bundle that is already on its way waits for that.
    Task<Shared<Bundle>> Download(AssetBundlesData entry, std::stop_token token, int attempts, Progress progress = {});
    // Returns the bundles that couldn't be had. After three failures in a row, or one for texts, it gives up, so that
    // nobody waits for each of the others to fail. Those that it hasn't tried stand first.
    Task<BundleEntries> Fetch(
        std::shared_ptr<BundleFiles> files, BundleEntries entries, Progress progress, std::stop_token token);
    // The same for what the reader comes to later: it begins when the device has room.
    Task<BundleEntries> FetchAhead(std::shared_ptr<BundleFiles> files, BundleEntries entries, std::stop_token token);
    // False when texts of the original are missing. Translations may be.
    Task<bool> FetchTexts(
        std::shared_ptr<BundleFiles> files, BundleEntries entries, Progress progress, std::stop_token token);
    // Whether the device has room for further bundles.
    bool HasRoom() const { return _room.IsThere(); }
    // Another chapter opens: others may go for it.
    void TryRoomAgain() { _room = {}; }
    bool IsOnDevice(const AssetBundlesData& entry) const;
    // Whether the bundle isn't asked for any more in this run of the game.
    bool IsGivenUp(const AssetBundlesData& entry) const;

private:
    struct Batch;
    Task<BundleEntries> Fetch(std::shared_ptr<Batch> batch, std::stop_token token);
    Task<> FetchNext(std::shared_ptr<Batch> batch, std::stop_token token);
    Task<Shared<Bundle>> Download(AssetBundlesData entry, std::stop_token token, DownloadEffort effort);

    BundleDownloads* _downloads = nullptr;
    BundleAddresses* _addresses = nullptr;
    Underway _underway;
    std::map<QString, std::weak_ptr<const Bundle>> _inMemory; // by address; the device had no room for them
    RoomSeen _room;
};

} // namespace Code
