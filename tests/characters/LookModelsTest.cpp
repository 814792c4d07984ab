/*
 * Checks the way from the server's JSON records, or bundled ones, to the models of hair, makeup,
 * faces, bodies, costumes and characters. Requests are answered by what a test serves,
 * LookDtoService turns the answers into records, and LookModelsService and CharactersModelService
 * make models with resolved picture paths. Hair styles and makeup have to be preloaded before
 * their models are asked for, while the other kinds are fetched on demand. Outfits, bundles and
 * animations are fakes whose contents a test sets or can foretell.
 */
#include "characters/CharactersModelService.h"
#include "characters/LayerModelsResolvingService.h"
#include "characters/LookDtoService.h"
#include "characters/LookModelsService.h"
#include "content/IAnimationFilesLoaderService.h"
#include "tests/story/FakeContent.h"
#include "tests/support/FakeOutfits.h"

using namespace Code;
using namespace testing;

namespace {

// Gives the same records for whatever story is asked, and none until a test sets them.
struct Bundles : FileDeliveryAssetBundles
{
    LookRecords<HairStylesDto> hairStyles;
    LookRecords<HairStylesDto> GetHairStylesDto(int) const override { return hairStyles; }
};

// Finishes at once and touches no files. The prefix "unpacked" in a path shows that a layer went
// through this service and not through the media one, whose paths begin with "local".
struct Animations : IAnimationFilesLoaderService
{
    Task<QString> DownloadAnimationFiles(QString src, std::stop_token, Progress) override
    {
        return Finished(FolderOf(src));
    }
    QString FolderOf(const QString& src) override { return "unpacked" + src; }
    Task<> Await(QString, std::stop_token) override { return Finished(); }
    Task<QString> FetchAnew(QString) override { return Finished(QString()); }
    std::optional<SpineData> LoadAnimationFiles(const QString&) const override { return {}; }
};

struct LookModelsTest : ContentTest
{
    static constexpr auto Server = ContentDelivery::Server;
    const StoryContent Content{1, 101, Server, "ru"};
    FakeOutfits outfits;
    Bundles lookBundles;
    Animations animations;
    LookDtoService looksDto;
    LookModelsService looks;
    LayerModelsResolvingService layers;
    CharactersModelService characters;
    // Collects each progress value, so a test can tell a single final report of 1 from several or
    // none.
    std::vector<float> told;
    Progress progress = [this](float value) { told.push_back(value); };

    LookModelsTest()
    {
        looksDto.Construct(addresses, requests);
        looks.Construct(looksDto, media, lookBundles, &outfits);
        looks.Initialize();
        layers.Construct(media, animations);
        characters.Construct(looksDto, media, lookBundles, layers);
    }
    // Hair styles and makeup are read from what was preloaded. Serve has to come before this call,
    // since the records are fetched here and not when the models are made.
    void Preload()
    {
        Wait(looks.PreloadHairStylesDto(Content));
        Wait(looks.PreloadMakeupDto(Content));
    }
    // The chapter is 0 because hair styles are addressed by the story alone. The delivery decides
    // whether the records come from the server or from the bundles.
    auto HairStyles(ContentDelivery delivery = Server, std::stop_token stop = {})
    {
        return Wait(looks.GetHairStylesModels({1, 0, delivery, "ru", stop}, progress));
    }
};

using Images = std::vector<OrderedImagePath>;

TEST_F(LookModelsTest, AsksForEachKindByItsAddress)
{
    // The story and the chapter have different numbers, so an address built from the wrong one is
    // noticed: bodies and emotions go by chapter 7 and carry no locale, the rest go by story 42.
    const StoryContent content{42, 7, Server, "ru"};
    requests.Otherwise = {200, R"([{"name": "one"}])"};
    Wait(looksDto.GetMakeupDto(content));
    Wait(looksDto.GetHairStylesDto(content));
    Wait(looksDto.GetEmotionsDto(content));
    Wait(looksDto.GetBodiesDto(content));
    Wait(looksDto.GetAppearancesDto(content));
    Wait(looksDto.GetAccessoriesDto(content));
    Wait(looksDto.GetCostumesDto(content));
    Wait(looksDto.GetCompositeCostumesDto(content));
    Wait(looksDto.GetCharactersDto(content));
    EXPECT_THAT(requests.Asked,
        ElementsAre("GET Data/Makeups/42?locale=ru", "GET Data/Hairstyles/42?locale=ru",
            "GET Data/Emotions?chapterId=7", "GET Data/Bodies?chapterId=7", "GET Data/Appearance/42/?locale=ru",
            "GET Data/Accessories/42?locale=ru", "GET Data/Costumes/42?locale=ru", "GET Data/outfits/42?locale=ru",
            "GET Data/Characters/42/?locale=ru"));
}

TEST_F(LookModelsTest, LayersKeepTheirOrderAndThoseWithoutAnAddressAreLeftOut)
{
    // A list of sprites wins over the single "sprite", so "/no" is not used. Its order is kept and
    // not sorted by depth, and a missing z counts as 0. With an empty list the single sprite is
    // taken, at depth 600 for hair. The null record is skipped and reported by its index.
    Serve("Hairstyles", R"([{"id": 1, "name": "Bob", "price": 5, "character": 11, "characterId": 3, "main": true,
            "conditions": [{"charId": 2, "operation": ">", "points": 1}],
            "sprites": [{"sprite": "/back", "z": 50}, {"sprite": "", "z": 60}, {"sprite": "/front"}], "sprite": "/no"},
        null, {"id": 2, "sprites": [], "sprite": "/one"}])");
    Preload();
    const auto models = HairStyles();
    ASSERT_EQ(models->size(), 2);
    const auto& bob = *models->front();
    EXPECT_EQ(bob.images, (Images{{"local/back", 50}, {"local/front", 0}}));
    EXPECT_EQ(bob.Conditions.size(), 1);
    EXPECT_EQ(bob.CharacterId, 0) << "only whole costumes bring points";
    EXPECT_EQ(models->back()->images, (Images{{"local/one", 600}}));
    EXPECT_THAT(told, ElementsAre(1));
    EXPECT_THAT(errors, Contains("[LookModelsService] HairStyle data is null. The serial number in the array: 1"));
}

TEST_F(LookModelsTest, NobodyPaysForWhatHasNoPicture)
{
    // Hair 1 has a price but only an empty address, so it is dropped. Hair 2 has no picture either
    // but is free, and stays as a way to wear nothing.
    Serve("Hairstyles", R"([{"id": 1, "price": 12, "sprites": [{"sprite": ""}]}, {"id": 2, "sprites": []},
        {"id": 3, "price": 12, "sprite": "/one"}])");
    Serve("Costumes",
        R"([{"id": 1, "price": 12, "sprites": []}, {"id": 2, "price": 12, "sprites": [{"sprite": "/c"}]}])");
    Preload();
    EXPECT_THAT(*HairStyles(),
        ElementsAre(Pointee(Field(&CompositeCostumeModel::Id, 2)), Pointee(Field(&CompositeCostumeModel::Id, 3))));
    EXPECT_THAT(*Wait(looks.GetCostumesModels(Content, {})), ElementsAre(Pointee(Field(&CostumesModel::Id, 2))));
}

TEST_F(LookModelsTest, WithoutRecordsOrWhenCalledOffThereAreNoModels)
{
    // Nothing was preloaded yet, which is reported once and gives no list at all rather than an
    // empty one.
    EXPECT_EQ(HairStyles(), std::nullopt);
    EXPECT_THAT(errors, ElementsAre("[LookModelsService] HairStylesDto array is null."));
    Serve("Hairstyles", R"([{"id": 1, "sprite": "/one"}])");
    Serve("Appearance", "[]");
    Preload();
    std::stop_source stop;
    stop.request_stop();
    // The records are there by now, so only the requested stop can be the reason for getting
    // nothing.
    EXPECT_EQ(HairStyles(Server, stop.get_token()), std::nullopt);
    // This content was not called off; here it is the empty array from the server that gives no
    // list.
    EXPECT_EQ(Wait(looks.GetAppearancesModels(Content, {})), std::nullopt);
}

TEST_F(LookModelsTest, TheServerSaysWhatBundledItemsCost)
{
    HairStylesDto first, second;
    first.id = 1, first.price = 7, first.sprite = "Bob";
    second.id = 2, second.price = 8, second.sprite = "Bun";
    lookBundles.hairStyles = std::make_shared<std::vector<HairStylesDto>>(std::vector{first, second});
    // No prices were preloaded, so the bundled price of 7 stands.
    const auto unpriced = HairStyles(ContentDelivery::Bundles);
    ASSERT_TRUE(unpriced) << "nobody goes bare for want of a price list";
    EXPECT_EQ(unpriced->front()->Price, 7);

    // The list of errors is compared as a whole below, so it must hold only what the second load
    // reports.
    errors.clear();
    Serve("Hairstyles", R"([{"id": 1, "price": 0}])");
    Preload();
    const auto models = HairStyles(ContentDelivery::Bundles);
    // A price of 0 from the server is a real price and replaces 7. Item 2 is unknown to the
    // server, so it keeps its bundled 8 and is reported.
    EXPECT_EQ(models->front()->Price, 0);
    EXPECT_EQ(models->front()->images, (Images{{"Bob", 600}}));
    EXPECT_EQ(models->back()->Price, 8);
    EXPECT_THAT(errors, ElementsAre("[LookModelsService] Failed to get costume data from server. Id: 2"));
}

TEST_F(LookModelsTest, ItemsOfOutfitsAreMarked)
{
    Serve("Makeups", R"([{"id": 5, "currency": 4, "conditions": [{"charId": 2}]}, {"id": 6}, {"id": 7}, {"id": 8}])");
    Preload();
    // The story id has to match that of Content. The outfit is one of the shop's unless the caller
    // changes its kind afterwards.
    const auto outfit = [](int id, int makeupId, bool isHidden) {
        CharacterOutfitModel model;
        model.Id = id, model.StoryId = 1, model.MakeupId = makeupId;
        model.IsShopEntity = true, model.IsVisibleInShop = !isHidden;
        return model;
    };
    FakeOutfits::Add(outfits.shop, outfit(90, 5, false));
    FakeOutfits::Add(outfits.shop, outfit(91, 6, true));
    // The same hidden state, but for a pack instead of a shop entry, so both kinds are covered.
    auto packed = outfit(94, 7, true);
    packed.IsShopEntity = false, packed.IsPackEntity = true;
    FakeOutfits::Add(outfits.shop, packed);
    FakeOutfits::Add(outfits.box, outfit(92, 5, false));
    FakeOutfits::Add(outfits.purchased, outfit(93, 5, false));
    const auto models = *Wait(looks.GetMakeupModels(Content, {}));
    // Makeup 5 belongs to three outfits: 90 in the shop, 92 on the wheel and 93 already bought.
    // All three ids are kept, but only one can be the mark.
    EXPECT_EQ(models[0]->Outfit.Id, 92) << "the wheel's mark wins";
    EXPECT_EQ(models[0]->Outfit.Source, WardrobeOutfitSource::Wheel);
    EXPECT_THAT(models[0]->OutfitIds, UnorderedElementsAre(90, 92, 93));
    EXPECT_FALSE(models[1]->Outfit.IsOutfit) << "the shop hides it";
    EXPECT_FALSE(models[2]->Outfit.IsOutfit) << "the shop hides its pack";
    EXPECT_EQ(models[0]->Currency, WardrobeCurrency::Star);
    EXPECT_THAT(models[0]->Conditions, IsEmpty());

    // While the story is open.
    FakeOutfits::Add(outfits.shop, outfit(95, 8, false));
    // Outfit 95 was added after the models had been handed out. The same objects are looked at
    // again, so the mark must be set in place and not on new models.
    outfits.OutfitsUpdated();
    EXPECT_EQ(models[3]->Outfit.Id, 95);
    outfits.shop.clear();
    outfits.OutfitsUpdated();
    EXPECT_EQ(models[3]->Outfit.Id, 95) << "it isn't given away";
}

TEST_F(LookModelsTest, WhoIsAbsentLooksAsInTheFirstChapterThatHasAllOfThem)
{
    // Somebody is found in a chapter only with both a main body and a main face there. In chapter
    // 7 that is 13 alone, since 12 has no face; 12 is found in chapter 6. The result is in the
    // order of finding, so 13 comes first although 12 was asked for first.
    Serve("Bodies?chapterId=7",
        R"([{"id": 1, "character": 12, "main": true}, {"id": 2, "character": 13, "main": true}])");
    Serve("Emotions?chapterId=7", R"([{"id": 3, "character": 13, "main": true, "sprite": "/calm"}])");
    Serve("Bodies?chapterId=6",
        R"([{"id": 4, "character": 12, "sprite": "/no"}, {"id": 5, "character": 12, "main": true, "sprite": "/lev"}])");
    Serve("Emotions?chapterId=6", R"([{"id": 6, "character": 12, "main": true}])");
    const auto favorites = *Wait(looks.GetFavoriteWardrobeModels(Content, {12, 13}, {7, 6, 5}));
    ASSERT_EQ(favorites.size(), 2);
    EXPECT_EQ(favorites[0]->CharacterId, 13);
    EXPECT_EQ(favorites[0]->EmotionModels.front()->images, (Images{{"local/calm", 400}}));
    EXPECT_EQ(favorites[1]->CharacterId, 12);
    // Body 4 belongs to the same character and chapter but isn't main, so it is left out.
    ASSERT_EQ(favorites[1]->BodyModels.size(), 1);
    EXPECT_EQ(favorites[1]->BodyModels.front()->images, (Images{{"local/lev", 100}}));
    EXPECT_THAT(requests.Asked, Not(Contains("GET Data/Bodies?chapterId=5"))) << "everybody was found";
}

TEST_F(LookModelsTest, FacesBodiesAndWholeCostumesHaveTheirOwnRules)
{
    // A makeup of null means that none is named and must stay apart from 0, which is a value of
    // its own. Without a z the single sprite gets the depth of its kind: 400 for faces, 100 for
    // bodies.
    Serve("Emotions",
        R"([{"id": 1, "sprite": "/face", "makeup": null}, {"id": 2, "makeup": 0, "sprites": [{"sprite": "/f"}]}])");
    Serve("Bodies", R"([{"id": 1, "sprite": "/body", "body_variant": 3}])");
    Serve("Costumes", R"([{"id": 1, "characterId": 3, "characterPoints": 2,
        "sprites": [{"emotion": 4, "sprite": "/happy"}]}, {"id": 2}])");
    Serve("Appearance",
        R"([{"id": 1, "has_stat": true, "stat_value": 5}, {"id": 2, "has_stat": false, "stat_name": "x"}])");
    const auto faces = *Wait(looks.GetEmotionsModels(Content, {}));
    EXPECT_EQ(faces[0]->images, (Images{{"local/face", 400}}));
    EXPECT_EQ(faces[0]->makeupId, std::nullopt);
    EXPECT_EQ(faces[1]->makeupId, 0);
    const auto bodies = *Wait(looks.GetBodiesModels(Content, {}));
    EXPECT_EQ(bodies[0]->images, (Images{{"local/body", 100}}));
    EXPECT_EQ(bodies[0]->variant, 3);
    const auto costumes = *Wait(looks.GetCostumesModels(Content, {}));
    // Costume 2 is free and still dropped, unlike a free hair style without pictures.
    ASSERT_EQ(costumes.size(), 1) << "one without pictures is none";
    EXPECT_EQ(costumes[0]->sprites[0].imagePath, "local/happy");
    EXPECT_EQ(costumes[0]->CharacterPoints, 2);
    const auto appearances = *Wait(looks.GetAppearancesModels(Content, {}));
    // Whether there is a stat depends on has_stat: the second record names one but has the flag
    // off, and gets none.
    EXPECT_EQ(appearances[0]->Stat->Value, 5);
    EXPECT_FALSE(appearances[1]->Stat);
}

TEST_F(LookModelsTest, CharactersComeWithTheirOverlays)
{
    // The keys of the conditions and overlays are item ids written as strings and become numbers.
    // A key with an empty list, such as "12", is kept.
    Serve("Characters", R"([{"id": 11, "name": "Vera", "main": true, "icon_path": "/vera", "top_boundary": 0.83,
        "wardrobe_appearances": [{"appearance": 3, "character_relation": {"character_id": 4, "points": 1}}],
        "torso_root_conditions": {"12": []},
        "hair_node": {"7": [{"name": "rain", "type": 1, "nodes": [
            {"name": "wet", "type": 3, "layer_type": 1, "image": "/wet", "z": 5},
            {"name": "none", "type": 3, "layer_type": 1, "image": ""},
            {"name": "drops", "type": 3, "layer_type": 2, "image": "/drops.zip"}]}]}}])");
    const auto models = *Wait(characters.GetCharactersModels(Content, progress));
    const auto& vera = *models.front();
    EXPECT_EQ(vera.IconPath, "local/vera");
    EXPECT_EQ(vera.WardrobeAppearances.front().CharacterRelation.CharacterId, 4);
    EXPECT_TRUE(vera.TorsoRootConditions.contains(12));
    const auto& overlays = vera.HairGroup.at(7).front().Layers;
    // A picture goes through the media service, an animation archive through the loader. The layer
    // without an address stays in the list unresolved, so the layers after it keep their places.
    EXPECT_EQ(overlays[0]->ResolvedPath, "local/wet");
    EXPECT_FALSE(overlays[1]->IsResolved());
    EXPECT_EQ(overlays[2]->ResolvedPath, "unpacked/drops.zip");
    EXPECT_THAT(told, ElementsAre(1));
}

} // namespace
