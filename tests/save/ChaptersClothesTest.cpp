/*
 * Checks which clothes a chapter begins in and what is recorded for it. Looks supplies defaults
 * with telling ids, a played run supplies the slots, and ChaptersEquippedItemsService works
 * between them: it puts on the defaults, carries on what was worn, and keeps a record for each
 * chapter. The current costume and these records are both read back from the slots service. A
 * chapter has to be begun before its clothes are recorded.
 */
#include "characters/CharacterModel.h"
#include "characters/IDefaultLooks.h"
#include "characters/LookItems.h"
#include "save/ChaptersEquippedItemsService.h"
#include "save/ISlotsRestart.h"
#include "tests/save/SaveWorld.h"

using namespace Code;

namespace {

// A bare id is enough, as the records hold ids and nothing else of a model.
template <class Model>
Shared<Model> WithId(int id)
{
    auto model = std::make_shared<Model>();
    model->Id = id;
    return model;
}

// The hero's things have the ids 1 to 5, those of her friend 11 to 15.
struct Looks : IMainCharacterModelsService, INonMainCharactersModelsService
{
    Shared<CompositeCostumeModel> GetDefaultCompositeCostume() const override
    {
        return WithId<CompositeCostumeModel>(1);
    }
    // Story 8, whose wardrobe isn't composite, must take this 6 and not the composite costume 1.
    Shared<CostumesModel> GetDefaultCostume() const override { return WithId<CostumesModel>(6); }
    Shared<CompositeCostumeModel> GetDefaultHairStyle() const override { return WithId<CompositeCostumeModel>(2); }
    Shared<AccessoryModel> GetDefaultAccessoryOrNull() const override { return WithId<AccessoryModel>(3); }
    Shared<AppearanceModel> GetDefaultAppearance() const override { return WithId<AppearanceModel>(4); }
    Shared<MakeupModel> GetDefaultMakeup() const override { return WithId<MakeupModel>(5); }

    std::vector<Shared<CharacterModel>> GetAllWardrobeSupportingCharacters() const override
    {
        return {WithId<CharacterModel>(9)};
    }
    Shared<CompositeCostumeModel> GetDefaultCostume(int) const override { return WithId<CompositeCostumeModel>(11); }
    // Without a default hair style the record must have no entry for character 9, and the missing
    // model must do no harm.
    Shared<CompositeCostumeModel> GetDefaultHairStyle(int) const override { return nullptr; }
    Shared<AccessoryModel> GetDefaultAccessoryOrNull(int) const override { return WithId<AccessoryModel>(13); }
    Shared<AppearanceModel> GetDefaultAppearance(int) const override { return WithId<AppearanceModel>(14); }
    Shared<MakeupModel> GetDefaultMakeupOrNull(int) const override { return WithId<MakeupModel>(15); }
};

Shared<StoryModel> MakeStory(int id, bool isComposite)
{
    StoryModel story;
    story.id = id;
    story.isCompositeWardrobe = isComposite;
    story.hasChoiceAppearance = story.supportsAccessories = true;
    return std::make_shared<StoryModel>(story);
}

struct ChaptersClothesTest : testing::Test, SaveWorld
{
    // The order of the members matters: the run needs the phone from the base SaveWorld,
    // slotsService needs the run, and the constructor hands the later ones to clothes.
    GameRun& run = Play(phone);
    ISlotsService& slotsService = run.Get<ISlotsService>();
    Looks looks;
    StoriesModelsStorage catalogue;
    ChaptersEquippedItemsService clothes;

    ChaptersClothesTest()
    {
        // The catalogue is filled before clothes gets it, and the slots of story 7 are loaded
        // before a test begins a chapter. Story 8 has to be loaded by the test that uses it.
        catalogue.SetStoriesModels({MakeStory(7, true), MakeStory(8, false)});
        clothes.Construct(catalogue, slotsService, slotsService, &looks, &looks);
        Wait(slotsService.LoadSlotsAsync(7, SlotsLoadingMode::Default));
    }
    void Begin(int chapter, int story = 7)
    {
        const auto model = FakeChapters::Make(story, chapter);
        // A chapter that is registered isn't saved again, so a second Begin returns to it and
        // doesn't start it anew.
        if (!slotsService.HasRegisteredChapter({story, 1}, model->id))
            Wait(slotsService.SaveNewChapterAsync({story, 1}, model, nullptr, 0));
        Wait(clothes.PrepareForChapter({story, 1}, model));
    }
    void BeginAnew(int chapter)
    {
        // This takes back the chapter and what followed it but prepares no clothes; that is left
        // to the next Begin.
        Wait(run.Get<ISlotsRestart>().ClearToChapterData({7, 1}, FakeChapters::Make(7, chapter)));
    }
    int Costume() { return slotsService.GetSaveCostumes({7, 1}, false)->CurrentCostumeId; }
    void PutOn(int chapter, int costume)
    {
        // What the slot wears now and what the chapter has on record are kept apart, so both have
        // to be told.
        slotsService.SetCostumesData({7, 1}, {{.CurrentCostumeId = costume}});
        Wait(clothes.OnEquippedItem({7, 1}, FakeChapters::Make(7, chapter), EquippedItemType::Costume, costume, true));
    }
    ChapterEquippedItems Worn(int chapter)
    {
        return slotsService.GetChaptersEquippedItemsData({7, 1})->Data[7][chapter];
    }
};

TEST_F(ChaptersClothesTest, AStoryBeginsInWhatEverybodyWearsByDefault)
{
    Begin(1);
    EXPECT_EQ(Worn(1), (ChapterEquippedItems{.CostumeId = 1,
                           .HairStyleId = 2,
                           .AccessoryId = 3,
                           .AppearanceId = 4,
                           .CharactersCostumes = {{9, 11}},
                           .CharactersAccessories = {{9, 13}},
                           .CharactersAppearances = {{9, 14}}}));
    Wait(slotsService.LoadSlotsAsync(8, SlotsLoadingMode::Default));
    // Neither a hair style nor anything of the friend is expected here, just the hero's costume,
    // accessory and appearance.
    Begin(1, 8);
    EXPECT_EQ(slotsService.GetChaptersEquippedItemsData({8, 1})->Data[8][1],
        (ChapterEquippedItems{.CostumeId = 6, .AccessoryId = 3, .AppearanceId = 4}));
}

TEST_F(ChaptersClothesTest, AChapterBeginsInWhatWasWornLastAndAgainInWhatWasWornBeforeIt)
{
    // The chapters get the costumes 101, 102 and 103, so a result names the chapter it came from.
    for (const int chapter : {1, 2, 3}) {
        Begin(chapter);
        PutOn(chapter, 100 + chapter);
    }
    EXPECT_EQ(Worn(2).CostumeId, 102);
    Begin(2);
    EXPECT_EQ(Costume(), 103) << "it only goes on";

    // The records of chapters 2 and 3 go, and the costume returns to 101, which the remaining
    // record holds.
    BeginAnew(2);
    EXPECT_EQ(slotsService.GetChaptersEquippedItemsData({7, 1})->Data[7].size(), 1);
    EXPECT_EQ(Costume(), 101);
    Begin(1); // a look into the wardrobe
    Begin(2);
    EXPECT_EQ(Costume(), 101);
    // This belongs to chapter 2 alone: the record of chapter 1 must keep its 101, or a later
    // return to chapter 2 would begin in the wrong clothes.
    PutOn(2, 104);
    EXPECT_EQ(Worn(1).CostumeId, 101);

    // There is no record before the first chapter to return to, so the costume is 0 until Begin
    // puts on the default 1.
    BeginAnew(1);
    EXPECT_EQ(Costume(), 0);
    Begin(1);
    EXPECT_EQ(Costume(), 1);
    EXPECT_EQ(Worn(1).CostumeId, 1);
}

TEST_F(ChaptersClothesTest, WhatIsPutOnBeforeTheChapterHasBegunIsNotRecorded)
{
    // No Begin came before, so chapter 1 isn't registered: the slot gets its costume, but no
    // record may appear.
    PutOn(1, 5);
    EXPECT_TRUE(slotsService.GetChaptersEquippedItemsData({7, 1})->Data.empty());
}

} // namespace
