/*
 * Brings bundles from the network or the device and puts them into the BundleFiles of whoever
 * asked. Download sees to one bundle: it waits for the same one if that is on its way, looks for a
 * copy still held in memory, and else turns to BundleDownloads. Fetch and FetchAhead wrap a list
 * in a Batch, from which several FetchNext coroutines take entries by a shared index until the
 * list is used up or too many have failed. Construct has to come first, since both pointers are
 * null until then.
 */
#include "content/bundles/BundleFetcher.h"

#include "content/bundles/BundleAddresses.h"
#include "content/bundles/BundleDownloads.h"
#include "platform/Log.h"

#include <numeric>

namespace Code {

namespace {

constexpr Seconds PatienceWithPictures = 8s; // until the first byte: nobody waits for it
// AtOnce holds for one batch: two batches side by side may have six bundles on their way.
constexpr int AtOnce = 3, MostFailures = 3;

} // namespace

void BundleFetcher::Construct(BundleDownloads& downloads, BundleAddresses& addresses)
{
    _downloads = &downloads;
    _addresses = &addresses;
}

Task<Shared<Bundle>> BundleFetcher::Download(
    AssetBundlesData entry, std::stop_token token, int attempts, Progress progress)
{
    co_await _underway.UntilEnded(entry.Url, token);
    if (const auto here = _inMemory[entry.Url].lock())
        co_return here;
    DownloadEffort effort{
        .Attempts = attempts, .IsTold = false, .IsNeeded = IsText(entry), .Tell = std::move(progress)};
    if (!effort.IsNeeded)
        effort.FirstPatience = PatienceWithPictures;
    // Asked before the download, since afterwards a bundle that has just been stored would no
    // longer look new.
    const bool isNew = !IsOnDevice(entry); // else it says nothing of the room for others
    const auto bundle = co_await _underway.Begin(entry.Url, Download(entry, token, effort));
    if (bundle && isNew)
        _room.Note(bundle->Size(), !bundle->IsInMemory());
    co_return bundle;
}

Task<Shared<Bundle>> BundleFetcher::Download(AssetBundlesData entry, std::stop_token token, DownloadEffort effort)
{
    const auto bundle = co_await _downloads->DownloadAssetBundle(
        _addresses->Of(entry.Url), entry.BundleName, QString::number(entry.LastVersion), token, effort);
    // Held weakly: others can share the bundle while somebody uses it, and its memory goes with
    // the last user.
    if (bundle && bundle->IsInMemory())
        _inMemory[entry.Url] = bundle;
    co_return bundle;
}

bool BundleFetcher::IsOnDevice(const AssetBundlesData& entry) const
{
    return _downloads->IsOnDevice(_addresses->Of(entry.Url), QString::number(entry.LastVersion));
}

bool BundleFetcher::IsGivenUp(const AssetBundlesData& entry) const
{
    return _downloads->IsGivenUp(_addresses->Of(entry.Url), QString::number(entry.LastVersion));
}

// Shared by the places of one fetch. All is declared before AreTexts and Parts because their
// initial values are computed from it, in the order of declaration.
struct BundleFetcher::Batch
{
    const std::shared_ptr<BundleFiles> To;
    const BundleEntries All;
    const Progress Tell{};
    const bool IsAhead = false;
    const bool AreTexts = std::ranges::any_of(All, IsText);
    std::vector<float> Parts = std::vector<float>(All.size()); // of each, as far as it is there
    size_t Next = 0;
    int Failures = 0; // in a row
    BundleEntries Missing{};

    // One text among the entries makes the whole batch strict. Downloads already begun run on, and
    // a success among them sets Failures back to 0, so that its place continues.
    bool IsOver() const { return Next == All.size() || Failures >= (AreTexts ? 1 : MostFailures); }
    // Bundles count alike whatever their size: of four, two complete and one half there give (1 +
    // 1 + 0.5 + 0) / 4 = 0.625.
    void Note(size_t which, float part)
    {
        Parts[which] = part;
        Report(Tell, std::accumulate(Parts.begin(), Parts.end(), 0.F) / float(Parts.size()));
    }
};

Task<BundleEntries> BundleFetcher::Fetch(
    std::shared_ptr<BundleFiles> files, BundleEntries entries, Progress progress, std::stop_token token)
{
    std::erase_if(entries, [&](const AssetBundlesData& entry) { return files->Bundles.Get(entry) != nullptr; });
    return Fetch(std::shared_ptr<Batch>(new Batch{std::move(files), std::move(entries), std::move(progress)}), token);
}

Task<BundleEntries> BundleFetcher::FetchAhead(
    std::shared_ptr<BundleFiles> files, BundleEntries entries, std::stop_token token)
{
    std::erase_if(entries, [&](const AssetBundlesData& entry) { return files->Bundles.Get(entry) != nullptr; });
    return Fetch(std::shared_ptr<Batch>(new Batch{std::move(files), std::move(entries), {}, true}), token);
}

Task<BundleEntries> BundleFetcher::Fetch(std::shared_ptr<Batch> batch, std::stop_token token)
{
    std::vector<Task<>> places;
    for (int i = 0; i < AtOnce; ++i)
        places.push_back(FetchNext(batch, token));
    co_await WhenAll(std::move(places));
    // Of ten pictures, say 0, 1 and 2 fail, while 3 and 4 have been taken by the places that came
    // free first. If those fail too, the result is 5 to 9, then the five that were tried.
    BundleEntries missing(batch->All.begin() + ptrdiff_t(batch->Next), batch->All.end());
    Append(missing, batch->Missing);
    if (!missing.empty())
        Log::Error("Asset bundles are missing: " + NamesOf(missing));
    co_return missing;
}

Task<> BundleFetcher::FetchNext(std::shared_ptr<Batch> batch, std::stop_token token)
{
    const int attempts = batch->AreTexts ? DownloadEffort().Attempts : 3; // the story opens without pictures and sounds
    while (!batch->IsOver()) {
        if (batch->IsAhead && !HasRoom()) {
            // Goes round again after the wait: meanwhile another place may have taken the last
            // entry, and Next would point past the end.
            co_await WaitUntil([this] { return HasRoom(); }, token);
            continue;
        }
        // Moved on before the download suspends, so that no other place takes the same entry.
        const size_t which = batch->Next++;
        const auto& entry = batch->All[which];
        const auto tell = [=](float part) { batch->Note(which, part); };
        if (const auto bundle = co_await Download(entry, token, attempts, tell)) {
            batch->To->Bundles.Add(entry, bundle);
            batch->Failures = 0;
            Came();
            tell(1);
        } else {
            batch->Missing.push_back(entry);
            // Adds 1 or 0: a bundle that is given up counts as missing, but brings the batch no
            // nearer to its end.
            batch->Failures += !IsGivenUp(entry);
        }
    }
}

// What isn't translated is read in the original.
Task<bool> BundleFetcher::FetchTexts(
    std::shared_ptr<BundleFiles> files, BundleEntries entries, Progress progress, std::stop_token token)
{
    const auto texts = Select(entries, IsText);
    std::vector<Task<BundleEntries>> translations;
    // A batch for each translation, since one failed text ends its batch: it must stop neither the
    // originals nor other translations.
    for (const auto& translation : Select(texts, IsTranslation))
        translations.push_back(Fetch(files, {translation}, {}, token));
    const auto missing = co_await Fetch(files, Select(texts, std::not_fn(IsTranslation)), std::move(progress), token);
    if (missing.empty())
        co_await WhenAll(std::move(translations));
    co_return missing.empty();
}

} // namespace Code
