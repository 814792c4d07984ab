/*
 * Tests the smaller services around a story: points granted for costumes, stat groups, items,
 * translated chapters and stat icons. Most of them get their data from a fake server or from a
 * manifest built in the test, and the asynchronous calls are waited for with the fixture's loop.
 * Errors that reach the log are collected in the fixture, so a test can tell data that was refused
 * from data that was silently accepted.
 */
#include "story/model/StatGroups.h"
#include "story/model/StatsCostumesService.h"
#include "story/model/StatsSettings.h"
#include "story/model/TranslatedChaptersService.h"
#include "story/widgets/items/ItemsServices.h"
#include "tests/story/FakeContent.h"
#include "tests/story/StoryRules.h"

using namespace Code;
using namespace testing;

namespace {

// Runs the costume service on fake saves, where slot, account and chapter places can each be
// changed between two grants.
struct StatsCostumesTest : ContentTest
{
    FakeAccount account;
    FakeChapterSaves chapterSaves;
    StatsCostumesService service;

    StatsCostumesTest()
    {
        service.Construct(slotsService, slotsService, chapterSaves, account);
        service.Initialize();
        UseSlot(1);
    }
    // Puts a new save with empty game data in place and makes its slot the active one. Grant and
    // IsGranted read the active slot, so they follow the last call of this.
    void UseSlot(int slot)
    {
        auto save = std::make_shared<SaverSystem::StoryModel>();
        save->SlotIndex = slotsService.activeSlot = slot;
        save->GameData.emplace();
        slotsService.save = save;
    }
    void Grant(int costumeId, int chapterId)
    {
        service.AddStatsForCostume({1, slotsService.activeSlot}, costumeId, chapterId, 7, 2).Result();
    }
    bool IsGranted(int costumeId)
    {
        return service.IsAlreadyHasStatsForCostume({1, slotsService.activeSlot}, costumeId).Result();
    }
};

// The repeated grant is refused with an error in the log and savedStats stays at 1. Slot 2 knows
// nothing of what slot 1 was given.
TEST_F(StatsCostumesTest, ACostumeGrantsItsPointsOnceInEachSlot)
{
    EXPECT_FALSE(IsGranted(5));
    Grant(5, 10);
    EXPECT_TRUE(IsGranted(5));
    Grant(5, 10);
    EXPECT_EQ(slotsService.savedStats, 1);
    EXPECT_THAT(errors, ElementsAre(HasSubstr("story=1 chapterId = 10 costumeId=5 characterId=7")));
    UseSlot(2);
    EXPECT_FALSE(IsGranted(5));
}

// Story, slot and costume are the same as in the grant; only the account id differs, so the id has
// to be part of what a grant is remembered by.
TEST_F(StatsCostumesTest, AnotherPlayerHasGrantsOfTheirOwn)
{
    Grant(5, 10);
    account.Id = "second";
    UseSlot(1);
    EXPECT_FALSE(IsGranted(5));
}

TEST_F(StatsCostumesTest, ARestartGivesBackWhatWasGrantedFromThatChapterOn)
{
    // Order and SavedAs disagree on purpose: chapter 10 is now third but was saved as 1, chapter
    // 11 is now first but was saved as 2. Clearing from 2 must take costume 6 and leave costume 5,
    // which shows that SavedAs decides; by Order it would be the other way round.
    for (const auto& [chapter, number, savedAs] : {std::tuple(10, 3, 1), {11, 1, 2}}) { // moved since
        chapterSaves.places[chapter].Order = number;
        chapterSaves.places[chapter].SavedAs = savedAs;
    }
    Grant(5, 10);
    Grant(6, 11);
    service.ClearDataForStory({1, 1}, 2).Result();
    EXPECT_TRUE(IsGranted(5));
    EXPECT_FALSE(IsGranted(6));
    // Clearing from 1 reaches chapter 10 as well, as the bound itself is included.
    service.ClearDataForStory({1, 1}, 1).Result();
    EXPECT_FALSE(IsGranted(5));
}

// Of the two groups of type 1 only the one with character 7 counts. Character 1 stands in a group
// of type 5 and so isn't a love. The entry without characters is reported and doesn't stop the
// others from loading.
TEST_F(ContentTest, OnlyTheFirstGroupOfAKindTellsWhoIsAFriend)
{
    Serve("Data/StatGroup/1",
        R"([{"type": 5, "characters": [1]}, {"type": 1, "characters": [7]}, {"type": 1, "characters": [8]}, {"type": 2}])");
    StatGroupsModelStorage groups;
    OpenStory open;
    groups.Construct(open, storiesDto, bundles);
    // The checks take nothing but a character id, so the loaded groups must be put into the open
    // story first.
    open.StatGroups = Wait(groups.Load(1, ContentDelivery::Server));
    EXPECT_TRUE(groups.CheckCharacterStatInFriendshipGroup(7));
    EXPECT_FALSE(groups.CheckCharacterStatInFriendshipGroup(8));
    EXPECT_FALSE(groups.CheckCharacterStatInLoveGroup(1));
    EXPECT_THAT(errors, ElementsAre(HasSubstr("Story 1 has a stat group without characters")));
}

// The three items lack a sprite, a name, or both, and all of them must come back in the order
// served. The progress has to end at exactly 1.
TEST_F(ContentTest, AnItemWithoutAPictureIsStillThere)
{
    ItemsModelsService items;
    items.Construct(storiesDto, media, bundles);
    Serve("Data/Items/1/?locale=ru", R"([{"id": 1, "name": "Tea"}, {"id": 2, "sprite": "/key"},
        {"id": 3}])");
    std::vector<float> told;
    const auto progress = [&](float value) { told.push_back(value); };
    const auto models = *Wait(items.GetItemsModels({1, 0, ContentDelivery::Server, "ru"}, progress));
    ASSERT_EQ(models.size(), 3);
    EXPECT_EQ(models[0]->Name, "Tea");
    EXPECT_EQ(models[0]->Sprite, "");
    EXPECT_EQ(models[1]->Sprite, "local/key");
    EXPECT_EQ(told.back(), 1);
    // An empty list gives a null result rather than an empty collection, so callers must check
    // before they dereference. The changed answer also shows that the same question reaches the
    // server again.
    Serve("Data/Items/1/?locale=ru", "[]");
    EXPECT_FALSE(Wait(items.GetItemsModels({1, 0, ContentDelivery::Server, "ru"}, {})));
}

TEST_F(ContentTest, BundlesTellWhichChaptersAreTranslated)
{
    // Chapter 10 has English texts and a picture whose name merely looks like Spanish texts.
    // Chapter 11 has no bundles, 12 has English texts but is disabled below, and 13 isn't among
    // the opened chapters.
    struct : FileDeliveryAssetBundles
    {
        Task<Shared<StoryBundlesManifest>> LoadStoryBundlesManifest(int, bool, Progress) override
        {
            const auto texts = [](const char* locale) {
                return AssetBundlesData{
                    .BundleName = QString("x_chapter_localized_texts_") + locale, .ContentType = "LocalizedText"};
            };
            const AssetBundlesData picture{.BundleName = "chapter_localized_texts_es", .ContentType = "Image"};
            return Finished(Shared<StoryBundlesManifest>(std::make_shared<StoryBundlesManifest>(
                StoryBundlesManifest{.ChapterBundles = {{.ChapterId = 10, .AssetBundles = {texts("en"), picture}},
                                         {.ChapterId = 11}, {.ChapterId = 12, .AssetBundles = {texts("en")}},
                                         {.ChapterId = 13, .AssetBundles = {texts("tr")}}}})));
        }
    } manifests;
    TranslatedChaptersService service;
    service.Construct(settings, manifests, localization);
    const auto opened = std::make_shared<Chapters>();
    for (const int id : {10, 11, 12})
        opened->push_back(std::make_shared<ChapterModel>(ChapterDto{.id = id, .enabled = id != 12}, nullptr));
    const auto fromFiles = [&](const char* locale) {
        return Wait(service.GetTranslatedChaptersData(1, opened, locale));
    };
    // Russian needs no bundles of its own: every enabled chapter that was opened counts, here 10
    // and 11, and the same holds once bundles are switched on.
    EXPECT_THAT(fromFiles("ru")->TranslatedChapters, ElementsAre(10, 11));
    EXPECT_FALSE(fromFiles("en")) << "files don't tell";
    settings.ContentDelivery = ContentDelivery::Bundles;
    // This question is answered at once from what has been loaded, so it is false before the first
    // load for English and true afterwards.
    EXPECT_FALSE(service.IsChapterTranslated(1, 10, "en"));
    const auto english = Wait(service.GetTranslatedChaptersData(1, opened, "en"));
    EXPECT_THAT(english->TranslatedChapters, ElementsAre(10));
    // The total counts every chapter of the manifest, 11 and 13 included, not only the opened or
    // translated ones.
    EXPECT_EQ(english->TotalChapters, 4);
    EXPECT_THAT(Wait(service.GetTranslatedChaptersData(1, opened, "ru"))->TranslatedChapters, ElementsAre(10, 11));
    // The only bundle ending in "es" is of type Image, so Spanish has no translated chapter and
    // the result is null.
    EXPECT_FALSE(Wait(service.GetTranslatedChaptersData(1, opened, "es")));
    EXPECT_TRUE(service.IsChapterTranslated(1, 10, "en"));
    // The chapter is replaced by an enabled one and the service told to forget, after which the
    // next answer takes 12 in.
    opened->back() = std::make_shared<ChapterModel>(ChapterDto{.id = 12, .enabled = true}, nullptr);
    service.ForgetAll(); // it has come out
    EXPECT_THAT(Wait(service.GetTranslatedChaptersData(1, opened, "en"))->TranslatedChapters, ElementsAre(10, 12));
}

// ForgetAll comes while the manifest is still on its way. The old answer must then be dropped and
// the manifest asked for again within the same task, so whoever waits gets the new state and not
// the one from before.
TEST_F(ContentTest, WhatWasAskedBeforeATranslationCameOutDoesNotCount)
{
    struct : FileDeliveryAssetBundles
    {
        std::vector<TaskSource<Shared<StoryBundlesManifest>>> asked;
        Task<Shared<StoryBundlesManifest>> LoadStoryBundlesManifest(int, bool, Progress) override
        {
            return asked.emplace_back().GetTask();
        }
    } manifests;
    // Finishes the latest request. The second call reaches another source than the first only
    // because the service has asked again by then.
    const auto answer = [&](const QString& bundle) {
        manifests.asked.back().Finish(std::make_shared<StoryBundlesManifest>(StoryBundlesManifest{
            .ChapterBundles = {
                {.ChapterId = 10, .AssetBundles = {{.BundleName = bundle, .ContentType = "LocalizedText"}}}}}));
    };
    settings.ContentDelivery = ContentDelivery::Bundles;
    TranslatedChaptersService service;
    service.Construct(settings, manifests, localization);
    const auto chapters = std::make_shared<Chapters>(
        Chapters{std::make_shared<ChapterModel>(ChapterDto{.id = 10, .enabled = true}, nullptr)});
    const auto english = service.GetTranslatedChaptersData(1, chapters, "en");
    service.ForgetAll();
    answer("chapter_texts_10");
    ASSERT_FALSE(english.IsDone());
    answer("chapter_localized_texts_en");
    EXPECT_THAT(Wait(english)->TranslatedChapters, ElementsAre(10));
    EXPECT_TRUE(service.IsChapterTranslated(1, 10, "en"));
}

// The widths tell the icons apart: of two icons for id 7 the first wins, with width 7, and the
// unknown id 9 gets the default of width 1.
TEST(StatsSettingsTest, AnIdWithoutAnIconGetsTheDefault)
{
    const auto icon = [](int width) { return QImage(width, 1, QImage::Format_RGB32); };
    const StatsSettings settings({{7, icon(7)}, {7, icon(8)}}, icon(1));
    EXPECT_EQ(settings.GetSprite(7).width(), 7);
    EXPECT_EQ(settings.GetSprite(9).width(), 1);
}

} // namespace
