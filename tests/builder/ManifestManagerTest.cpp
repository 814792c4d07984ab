/*
 * Checks how lists of bundles change when something is built, renamed, dropped or published by two
 * people at once. The tests make small manifests by hand, pass them through the static functions
 * of ManifestManager and compare names, versions and order. For two publishers the order of calls
 * matters: TakeOlder first puts their bundles into my list where mine were begun too early, and
 * Merge then joins that list with theirs.
 */
#include "builder/manifests/ManifestManager.h"

#include "core/AppSettingsConfig.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

AssetBundlesData Bundle(const char* name, uint32_t version = 1, uint32_t folder = 1)
{
    return {.BundleName = name,
        .LastVersion = version,
        .FolderVersion = folder,
        .Url = QString("TL/TL_1/%1/%2.bundle").arg(folder).arg(name)};
}

// Looks into the first chapter alone and throws if there is none; 0 means that the name isn't in
// it.
uint32_t VersionOf(const StoryBundlesManifest& manifest, const char* name)
{
    for (const auto& bundle : manifest.ChapterBundles.at(0).AssetBundles)
        if (bundle.BundleName == name)
            return bundle.LastVersion;
    return 0;
}

TEST(ManifestManagerTest, WhatIsMadeAgainGetsTheNextVersionAndTheRestStays)
{
    // The result is the greater of stored + 1 and made: 5 and 1 give 6, 5 and 9 give 9.
    for (const auto& [stored, made, written] : {std::tuple{5, 1, 6}, {5, 5, 6}, {5, 6, 6}, {5, 9, 9}}) {
        StoryBundlesManifest manifest;
        manifest.ChapterBundles = {{2, 102, 1, 10, {Bundle("audios", stored), Bundle("texts", 3)}}};
        // The update names only audios, so texts must keep version 3, and the special value for
        // slides must leave the stored 10 in place.
        ManifestManager::UpdateStoryBundlesManifest(manifest, {},
            ChapterBundlesData{2, 102, 0, ManifestManager::PreloadSlidesAsBefore, {Bundle("audios", made, 4)}});
        EXPECT_EQ(VersionOf(manifest, "audios"), written);
        EXPECT_EQ(VersionOf(manifest, "texts"), 3);
        EXPECT_EQ(manifest.ChapterBundles[0].PreloadSlides, 10);
    }
}

TEST(ManifestManagerTest, ChaptersComeInTheirOrder)
{
    StoryBundlesManifest manifest;
    // Chapter 2 comes after 3, so plain appending would give 1, 3, 2.
    for (const int order : {1, 3, 2})
        ManifestManager::UpdateStoryBundlesManifest(
            manifest, {}, ChapterBundlesData{order, 100 + order, 0, 5, {Bundle("texts")}});
    std::vector<int> orders;
    for (const auto& chapter : manifest.ChapterBundles)
        orders.push_back(chapter.ChapterOrder);
    EXPECT_THAT(orders, ElementsAre(1, 2, 3));
}

TEST(ManifestManagerTest, ARenamedCostumeHasOneBundle)
{
    const auto costume = [](const char* name, uint32_t version, uint32_t folder) {
        auto bundle = Bundle(name, version, folder);
        bundle.BundleId = 7;
        return bundle;
    };
    StoryBundlesManifest published, mine;
    published.CommonBundles = mine.CommonBundles = {costume("coat_7", 5, 5), Bundle("texts")};
    // The common id 7 makes fur_7 the successor of coat_7, although its version is 1 against 5. It
    // takes the same place in the list, and Merge must not bring coat_7 back from the published
    // one.
    ManifestManager::UpdateStoryBundlesManifest(mine, {costume("fur_7", 1, 6)}, {});
    for (const auto& list : {mine, ManifestManager::Merge(published, mine)}) {
        ASSERT_EQ(list.CommonBundles.size(), 2);
        EXPECT_EQ(list.CommonBundles[0].BundleName, "fur_7");
        EXPECT_EQ(list.CommonBundles[0].Url, "TL/TL_1/6/fur_7.bundle");
    }
}

TEST(ManifestManagerTest, WhatNoListNamesAnyMoreGoesAndPicturesComeAsSlidesNameThem)
{
    // Film and texts stay though no list names them; icons_2 goes because none of its pictures is
    // named. A slides list also sets the order: it names icons_3 before icons, so they come first
    // in that order. With replicas.xml nothing is dropped.
    const auto follow = [](const char* list) {
        auto film = Bundle("film"), texts = Bundle("texts");
        film.ContentType = NameOf(ContentType::VideoClip);
        texts.ContentType = NameOf(ContentType::Text);
        std::vector bundles{film, texts, Bundle("icons"), Bundle("icons_2"), Bundle("icons_3")};
        ManifestManager::FollowLists(
            bundles, {{"a.json", "assets/tl/icons/1.png"}, {list, "assets/tl/icons_3/1.png assets/tl/icons/2.png"}});
        QStringList names;
        for (const auto& bundle : bundles)
            names += bundle.BundleName;
        return names.join(' ');
    };
    EXPECT_EQ(follow("slides_config.json"), "icons_3 icons film texts");
    EXPECT_EQ(follow("characters_config.json"), "film texts icons icons_3");
    EXPECT_EQ(follow("replicas.xml"), "film texts icons icons_2 icons_3") << "of a translation";
}

// Whatever the versions say.
TEST(ManifestManagerTest, WhatWasBegunBeforeAnothersHadEndedGivesWay)
{
    const auto text = [](const char* name, ContentType content, uint32_t version) {
        auto bundle = Bundle(name, version, version);
        bundle.ContentType = NameOf(content);
        return bundle;
    };
    const auto russian = [&](uint32_t version) { return text("texts", ContentType::Text, version); };
    const auto english = [&](uint32_t version) { return text("texts_en", ContentType::LocalizedText, version); };
    StoryBundlesManifest theirs, mine;
    theirs.ChapterBundles = {{1, 101, 0, 7, {Bundle("audios", 4, 4), russian(2), english(2)}}};
    mine.ChapterBundles = {
        {1, 101, 0, 5, {Bundle("audios", 9, 9), russian(1), english(9)}}, {2, 102, 0, 5, {Bundle("x")}}};
    // Readings are found by a bundle's address, so the folder numbers in these addresses have to
    // match those of the manifests above.
    Readings whenPublished;
    whenPublished.Entries = {{"TL/TL_1/4/audios.bundle", {1, 2, 1}}, {"TL/TL_1/2/texts.bundle", {5, 6, 5}},
        {"TL/TL_1/2/texts_en.bundle", {1, 2, 1}}};
    // My bundle stays when the third number of its reading isn't below the second of theirs. For
    // texts, 6 against 6 stays and 5 against 6 gives way. A translation is also held against their
    // Russian texts: 3 would do against its own 2, but not against 6. An empty reading gives way.
    const auto merge = [&](const Reading& audios, const Reading& texts, const Reading& translation) {
        Readings whenMade;
        whenMade.Entries = {{"TL/TL_1/9/audios.bundle", audios}, {"TL/TL_1/1/texts.bundle", texts},
            {"TL/TL_1/9/texts_en.bundle", translation}};
        auto newer = mine;
        ManifestManager::TakeOlder(newer, whenMade, theirs, whenPublished);
        const auto merged = ManifestManager::Merge(theirs, newer);
        EXPECT_EQ(merged.ChapterBundles.size(), 2);
        // The number of slides goes with the texts: 5 with mine, 7 with theirs.
        EXPECT_EQ(merged.ChapterBundles[0].PreloadSlides, VersionOf(merged, "texts") == 1 ? 5 : 7);
        return std::tuple(VersionOf(merged, "audios"), VersionOf(merged, "texts"), VersionOf(merged, "texts_en"));
    };
    EXPECT_EQ(merge({7, 8, 7}, {7, 8, 7}, {7, 8, 7}), std::tuple(9, 1, 9));
    EXPECT_EQ(merge({3, 4, 3}, {3, 4, 3}, {3, 4, 3}), std::tuple(9, 2, 2)) << "texts belong together";
    EXPECT_EQ(merge({1, 8, 1}, {7, 8, 5}, {7, 8, 7}), std::tuple(4, 2, 9)) << "built at the same time; copied";
    EXPECT_EQ(merge({}, {7, 8, 6}, {}), std::tuple(4, 1, 2)) << "built on what players have";
}

} // namespace
