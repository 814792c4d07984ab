/*
 * Runs one job over and over, each time with a single address failing from a chosen request on,
 * and compares what is published with an undisturbed run. An undisturbed run yields both the list
 * of troubles and the original content. Each trouble is then met twice, once over complete files
 * and once over empty folders, and a run without trouble has to repair what remains. The tests
 * supply only the job, while the fixture's methods do the breaking and comparing.
 */
#include "tests/builder/BuilderFixture.h"
#include "tests/support/Setting.h"

#include "builder/BuildAll.h"
#include "builder/catalogues/PostersAssetsDownloader.h"
#include "content/AsyncResourceLoaderService.h"
#include "platform/Bundle.h"
#include "platform/Files.h"

#include <QRegularExpression>

#include <random>

using namespace Code;
using namespace testing;

namespace {

struct PublishedAsset
{
    // The path below the platform's folder. It serves as the bundle's identity when two states are
    // compared.
    QString Bundle;
    QByteArray Content;
};
using Assets = std::map<QString, PublishedAsset>; // by address

// From one request of a job on, whatever is asked for at the same address is refused, cut off or never answered.
struct Trouble
{
    Fault What;
    // With 2 the first two requests are answered and the third one meets the fault.
    int Before = 0; // requests there that are still answered
};

std::ostream& operator<<(std::ostream& out, const Trouble& trouble)
{
    return out << trouble.What.path.toStdString() << ", kind " << trouble.What.kind.toStdString() << ", "
               << trouble.What.status << ", after " << trouble.Before;
}

// Each request of a job in turn runs into each trouble: BUILDER_REQUESTS=10000 for all of them, in a shuffled order;
// BUILDER_REQUEST=17 BUILDER_REQUESTS=1 for one again. LAMPLIGHT_CONTENT may name a copy of the stories with tiny
// pictures.
struct BuilderRequestsTest : BuilderFixture
{
    using Work = std::function<Task<>()>;

    // All that the lists name, out of its bundles. Throws when something isn't there or is damaged.
    Assets Published() const
    {
        const auto platform = folder.filePath("lamplight/bundles/Prod/Android/");
        // A list that isn't there counts as empty, since a job broken off after DeleteAll may not
        // have come to write it. A list that is there has to be readable.
        const auto read = [&]<class T>(const QString& path, T none) {
            return QFile::exists(platform + path) ? Json::Read<T>(ReadFile(platform + path)).value() : none;
        };
        // Several lists may name the same bundle, and a set has it opened once.
        std::set<QString> bundles;
        const auto add = [&](const std::vector<AssetBundlesData>& list) {
            for (const auto& bundle : list)
                bundles.insert(bundle.Url);
        };
        for (const auto& story : read("AssetBundlesManifest.json", AssetBundlesManifest()).StoryManifestos) {
            const auto list = read(story.Url, StoryBundlesManifest());
            add(list.CommonBundles);
            for (const auto& chapter : list.ChapterBundles)
                add(chapter.AssetBundles);
        }
        for (const auto* group : {&MainMenuGroup, &OutfitsGroup, &PostersGroup})
            for (const auto& [name, entries] : read(group->Folder + '/' + group->File, CatalogueFile()))
                for (const auto& [key, entry] : entries)
                    bundles.insert(group->Folder + '/' + entry.BundleName);

        Assets assets;
        for (const auto& path : bundles) {
            const auto bundle = Bundle::Open(platform + path);
            for (const auto& address : bundle->GetAllAssetNames())
                assets[address] = {path, bundle->Read(address)};
        }
        return assets;
    }
    // Nothing is damaged, and nothing names what isn't there.
    static void ExpectWhole(const Assets& assets, const Assets& original)
    {
        // Takes what stands between a quote or ">" and the next quote or "<", which covers both
        // JSON strings and XML text.
        static const QRegularExpression name(
            "[\">](assets/assetbundles/[^\"<]+)", QRegularExpression::CaseInsensitiveOption);
        for (const auto& [address, asset] : assets) {
            ASSERT_TRUE(original.contains(address)) << address.toStdString();
            EXPECT_TRUE(asset.Content == original.at(address).Content) << address.toStdString();
            // Only texts are searched for names. Pictures and sounds are compared by their bytes
            // and no more.
            const bool isText = address.endsWith(".json") || address.endsWith(".xml") || address.endsWith(".asset");
            for (auto found = name.globalMatch(isText ? QString(asset.Content) : ""); found.hasNext();) {
                const auto named = found.next().captured(1).toLower();
                // The first address not below the name is either the asset itself or, for a
                // folder, the first one inside: "a/walk" finds "a/walk/1.webp".
                const auto place = assets.lower_bound(named); // of an animation the folder is named
                EXPECT_TRUE(place != assets.end() && place->first.startsWith(named))
                    << address.toStdString() << " names " << named.toStdString();
            }
        }
    }

    std::vector<Trouble> FindTroubles(const Work& work)
    {
        // The server's record goes on from earlier runs, so only requests from this position on
        // belong to the job.
        const auto first = server.Requests().size();
        Finish(work());
        std::map<QString, int> counts;
        for (auto i = first; i < server.Requests().size(); ++i)
            ++counts[server.Requests()[i].path];
        const Fault kinds[] = {{.status = 502}, {.status = 404}, {.kind = "badjson"}, {.kind = "half"},
            {.kind = "hangup"}, {.kind = "silence"}};
        std::vector<Trouble> troubles;
        // An address asked for 3 times gives 3 * 6 = 18 troubles, one of each kind before each of
        // its requests.
        for (const auto& [path, count] : counts)
            for (int before = 0; before < count; ++before)
                for (auto fault : kinds) {
                    fault.path = path;
                    fault.times = 0;
                    troubles.push_back({fault, before});
                }
        // The fixed seed keeps the order, so BUILDER_REQUEST=17 means the same trouble again as
        // long as the job makes the same requests.
        std::ranges::shuffle(troubles, std::mt19937(1));
        return troubles;
    }
    // False when the job tells that it has failed.
    bool Succeeds(const Work& work, const Trouble& trouble)
    {
        const auto first = server.Requests().size();
        const auto job = work();
        const auto hasBegun = [&] {
            const auto isThere = [&](const auto& request) { return request.path == trouble.What.path; };
            const auto& requests = server.Requests();
            // The job may also end without asking that often, for instance when its files are
            // already there, and the waiting has to end then too.
            return job.IsDone() || std::count_if(requests.begin() + first, requests.end(), isThere) == trouble.Before;
        };
        Finish(WaitUntil(hasBegun, {}));
        server.Fail(trouble.What);
        Finish(Settled(job));
        server.EndFaults();
        // The pause is waited out here, so each caller may start its next job at once.
        Finish(Delay(AsyncResourceLoaderService::PauseAfterGivingUp));
        return !job.IsFailed();
    }
    void DeleteAll() const
    {
        for (const char* made : {"lamplight/bundles", "lamplight/AssetBundles"})
            QDir(folder.filePath(made)).removeRecursively();
    }

    void TryEachRequest(const Work& work)
    {
        const auto troubles = FindTroubles(work);
        const auto original = Published();
        ExpectWhole(original, original);
        // Without the variables a single trouble is tried, the first of the shuffled order.
        const size_t first = Setting("BUILDER_REQUEST", 0), count = Setting("BUILDER_REQUESTS", 1);
        for (auto i = first; i < std::min(first + count, troubles.size()); ++i) {
            const auto& trouble = troubles[i];
            SCOPED_TRACE(testing::Message() << "BUILDER_REQUEST=" << i << ": " << trouble);

            // Taken anew each time, because the turn before has deleted everything and built it
            // again.
            const auto before = Published();
            // Whether the job fails doesn't matter here: in either case the published content must
            // be complete and unchanged.
            Succeeds(work, trouble);
            const auto after = Published();
            EXPECT_EQ(after.size(), original.size());
            ExpectWhole(after, original);
            // The content hasn't changed, so neither may the bundle that holds it. Another path
            // would mean another download for the players.
            for (const auto& [address, asset] : after)
                EXPECT_EQ(asset.Bundle, before.at(address).Bundle) << "nobody need fetch it again";

            // Now there is nothing older to fall back on. A failed job may leave less than the
            // original, but what it leaves must be whole, and a job that reports success must have
            // made everything.
            DeleteAll();
            const bool isMade = Succeeds(work, trouble);
            const auto made = Published();
            EXPECT_TRUE(!isMade || made.size() == original.size());
            ExpectWhole(made, original);

            // Over whatever the broken job left behind, the same work has to succeed and complete
            // the set.
            EXPECT_NO_THROW(Finish(work()));
            const auto last = Published();
            EXPECT_EQ(last.size(), original.size());
            ExpectWhole(last, original);
        }
    }
};

TEST_F(BuilderRequestsTest, WhateverFailsAStoryStaysWhole)
{
    // A coroutine lambda reads its captures from the lambda object, not from its own frame. The
    // Work made here lives until TryEachRequest returns, and so outlives the tasks it starts.
    TryEachRequest([this]() -> Task<> {
        for (const auto& story : co_await Builder().Load(true, true, {}))
            if (story.Story->id == Setting("BUILDER_STORY", 4))
                co_await Builder().Build(story, {});
    });
}

TEST_F(BuilderRequestsTest, WhateverFailsNoCardOutfitOrPosterDisappears)
{
    const bool isLong = qEnvironmentVariableIsSet("BUILDER_REQUESTS"); // otherwise the posters stand for all
    content.AnnounceStories();
    TryEachRequest([=, this]() -> Task<> {
        if (isLong)
            co_return co_await BuildAll(*tool, {0}); // no chapter
        auto& posters = tool->Get<PostersAssetsDownloader>();
        auto& catalogues = tool->Get<CatalogueBuilder>();
        const auto leftOut = co_await catalogues.Build(posters.Group(), co_await posters.GetItems({}), {});
        co_await catalogues.Publish(posters.Group(), {});
        if (!leftOut.isEmpty())
            throw std::runtime_error("left out: " + leftOut.join(", ").toStdString());
    });
}

} // namespace
