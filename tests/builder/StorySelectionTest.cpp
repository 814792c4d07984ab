/*
 * Checks which bundles a StorySelection settles on when some of the wanted ones can't be read. A
 * case gives the published and the wanted list as a few version numbers, and predicates tell what
 * opens with which versions. The test plays the reader: it turns the present selection into a
 * StoryProof, hands that to Correct() and repeats this until there is nothing left to correct.
 * Then it compares the choice, the reports and IsInVain().
 */
#include "builder/manifests/StorySelection.h"
#include "core/AppSettingsConfig.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// Stands for bundles that aren't there: Made() turns it into an empty list, and VersionOf() turns
// an empty list back into it.
constexpr uint32_t None = 0;

std::vector<AssetBundlesData> Made(uint32_t version)
{
    return version == None ? std::vector<AssetBundlesData>()
                           : std::vector<AssetBundlesData>{{.BundleName = "texts", .LastVersion = version}};
}

uint32_t VersionOf(const std::vector<AssetBundlesData>& bundles)
{
    return bundles.empty() ? None : bundles.front().LastVersion;
}

// Versions of the common bundles, of two chapters, and of the first one's translation.
struct Versions
{
    uint32_t Common = None, First = None, Second = None, Translation = None;

    StoryBundlesManifest List() const
    {
        StoryBundlesManifest list{.StoryId = 1, .CommonBundles = Made(Common)};
        for (int id = 1; const auto version : {First, Second}) {
            if (version != None)
                list.ChapterBundles.push_back({.ChapterOrder = id, .ChapterId = id, .AssetBundles = Made(version)});
            // The id counts on even if a chapter is left out, so the second one is chapter 2
            // without the first, too.
            ++id;
        }
        // The translation goes behind the texts of the first chapter listed, so a Translation
        // needs a First. Of() relies on that place and takes the last of several bundles for the
        // translation.
        if (Translation != None)
            list.ChapterBundles.front().AssetBundles.push_back({.BundleName = "chapter_localized_texts_en",
                .ContentType = NameOf(ContentType::LocalizedText),
                .LastVersion = Translation});
        return list;
    }
    static Versions Of(const StoryBundlesManifest& list)
    {
        Versions versions{VersionOf(list.CommonBundles)};
        for (const auto& chapter : list.ChapterBundles) {
            (chapter.ChapterId == 1 ? versions.First : versions.Second) = VersionOf(chapter.AssetBundles);
            if (chapter.AssetBundles.size() > 1)
                versions.Translation = chapter.AssetBundles.back().LastVersion;
        }
        return versions;
    }
    bool operator==(const Versions&) const = default;
};

struct Case
{
    const char* What;
    Versions Published, Wanted;
    // They are asked about the list of each round, so an answer can depend on what has been chosen
    // so far.
    std::function<bool(const Versions&)> OpensStory, OpensFirst, OpensSecond;
    Versions Chosen;
    bool IsInVain = false;
    bool OpensTranslation = true;
};

bool Always(const Versions&)
{
    return true;
}
bool Never(const Versions&)
{
    return false;
}

TEST(StorySelectionTest, PlayersKeepWhatTheyCanReadAndGetWhatElseCanBeRead)
{
    // As the predicate of the second chapter it refuses {2, 2, 1}, although that chapter itself is
    // unchanged. Only the old common bundles help, hence {1, 2, 1}.
    const auto needsOldCommon = [](const Versions& list) { return list.Common == 1; };
    const auto isOld = [](const Versions& list) { return list.First == 1; };
    // The numbers are the common bundles, chapter 1, chapter 2 and the translation. In the second
    // case isOld refuses chapter 1 at version 2, so it stays at 1 while the rest moves on: {2, 1,
    // 2}. A chapter that opens with neither list holds nothing back. A new translation that can't
    // be read is just left out, but one that players have takes its chapter back with it: {2, 1,
    // 1, 1}.
    const std::vector<Case> cases{{"all is well", {1, 1, 1}, {2, 2, 1}, Always, Always, Always, {2, 2, 1}},
        {"a chapter can't be read", {1, 1, 1}, {2, 2, 2}, Always, isOld, Always, {2, 1, 2}},
        {"the new common bundles spoil what players have", {1, 1, 1}, {2, 2, 1}, Always, Always, needsOldCommon,
            {1, 2, 1}},
        {"nobody could read it before, either", {1, 1, 1}, {2, 2, 1}, Always, Always, Never, {2, 2, 1}},
        {"nothing opens with the new common bundles", {1, 1, 1}, {2, 2, 1}, needsOldCommon, Always, Always, {1, 2, 1}},
        {"nothing opens", {}, {1, 1, 1}, Never, Always, Always, {}, true},
        {"of a new story one chapter can be read", {}, {1, 1, 1}, Always, Never, Always, {1, None, 1}},
        {"of a new story none can be read", {}, {1, 1, None}, Always, Never, Always, {1}, true},
        {"with its translation", {1, 1, 1, 1}, {2, 2, 1, 2}, Always, Always, Always, {2, 2, 1, 2}},
        {"a new translation can't be read", {1, 1, 1}, {2, 2, 1, 2}, Always, Always, Always, {2, 2, 1}, false, false},
        {"one that players have can't be read any more", {1, 1, 1, 1}, {2, 2, 1, 2}, Always, Always, Always,
            {2, 1, 1, 1}, false, false},
        {"one that players have is missing", {1, 1, 1, 1}, {2, 2, 1}, Always, Always, Always, {2, 1, 1, 1}}};
    for (const auto& one : cases) {
        SCOPED_TRACE(one.What);
        StorySelection selection(one.Published.List(), one.Wanted.List());
        const auto read = [&] {
            const auto list = Versions::Of(selection.List());
            StoryProof proof;
            // If the story itself doesn't open, nothing can be said about its chapters, so the
            // proof ends with the common flaw.
            if (!one.OpensStory(list)) {
                proof.Common = {{"something"}};
                return proof;
            }
            proof.Chapters[1].Flaws = one.OpensFirst(list) ? Flaws() : Flaws{{"something"}};
            proof.Chapters[2].Flaws = one.OpensSecond(list) ? Flaws() : Flaws{{"something"}};
            // Only the wanted translation is flawed; with the published one, or with none, the
            // chapter passes.
            if (!one.OpensTranslation && list.Translation == one.Wanted.Translation)
                proof.Chapters[1].Translations["en"] = {{"something"}};
            return proof;
        };
        int rounds = 0;
        // As long as Correct() returns true, the selection has to be read again. The limit makes a
        // selection that swings back and forth fail instead of hanging the test.
        while (selection.Correct(read()) && rounds < 10)
            ++rounds;
        EXPECT_LT(rounds, 10);
        EXPECT_TRUE(Versions::Of(selection.List()) == one.Chosen);
        EXPECT_EQ(selection.IsInVain(), one.IsInVain);
        // All that was wanted may be chosen and there is still something to report: with Never for
        // chapter 2, {2, 2, 1} goes out, but that chapter doesn't open.
        EXPECT_EQ(selection.Report().isEmpty(), one.Chosen == one.Wanted && one.OpensSecond(one.Chosen));
    }
}

TEST(StorySelectionTest, WhatAHiddenChapterLacksIsToldApart)
{
    // Once for a story that isn't published yet, and once for one that is, but without chapter 2.
    for (const auto& published : {Versions(), Versions{1, 1}}) {
        // The last argument lists the hidden chapters. What chapter 2 lacks therefore goes to
        // ReportOfHidden(), and Report() stays empty.
        StorySelection selection(published.List(), Versions{1, 1, 1}.List(), {2});
        StoryProof proof;
        proof.Chapters[2].Flaws = {{"no slides"}};
        EXPECT_TRUE(selection.Correct(proof));
        // The flawed chapter has been taken out, so a proof without flaws leaves nothing to
        // correct.
        EXPECT_FALSE(selection.Correct({}));
        EXPECT_EQ(Versions::Of(selection.List()), (Versions{1, 1, None}));
        EXPECT_THAT(selection.Report(), IsEmpty());
        EXPECT_THAT(selection.ReportOfHidden(), SizeIs(1));
        EXPECT_FALSE(selection.IsInVain());
    }
}

} // namespace
