#include "characters/CharactersRelatedModelsStorage.h"
#include "tests/story/FakeGameplay.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// What the gameplay service has loaded for a story with layered people.
struct Loaded : FakeGameplay
{
    bool isComposite = true, hasAppearances = true;
    Models<CharacterModel> characters;
    Models<BodyModel> bodies;
    Models<EmotionModel> faces;
    Models<CompositeCostumeModel> costumes;
    Models<AppearanceModel> appearances;
    Models<AccessoryModel> accessories;
    Models<MakeupModel> makeup;
    Models<FavoriteWardrobeModel> favorites;

    bool IsCompositeWardrobe() const override { return isComposite; }
    bool IsAppearancesSupported() const override { return hasAppearances; }
    bool IsAccessoriesSupported() const override { return false; }
    bool IsMakeupSupported() const override { return true; }
    const Models<CharacterModel>& CharactersModels() const override { return characters; }
    const Models<BodyModel>& AllBodiesModels() const override { return bodies; }
    const Models<EmotionModel>& AllEmotionsModels() const override { return faces; }
    const Models<CompositeCostumeModel>& AllNewCostumesModels() const override { return costumes; }
    const Models<CompositeCostumeModel>& AllNewHairStylesModels() const override { return costumes; }
    const Models<AppearanceModel>& AllAppearancesModels() const override { return appearances; }
    const Models<AccessoryModel>& AllAccessoriesModels() const override { return accessories; }
    const Models<MakeupModel>& AllMakeupModels() const override { return makeup; }
    const Models<FavoriteWardrobeModel>& FavoriteWardrobeModels() const override { return favorites; }
};

template <class T>
void Add(Models<T>& models, T model)
{
    (models ? *models : models.emplace()).push_back(std::make_shared<T>(std::move(model)));
}

struct CharactersRelatedModelsTest : Test
{
    Loaded game;
    CharactersRelatedModelsStorage storage;

    CharactersRelatedModelsTest()
    {
        storage.Construct(game);
        CharacterModel hero, friend_;
        hero.Id = 11, hero.Main = true;
        friend_.Id = 12, friend_.SupportsWardrobe = true;
        Add(game.characters, hero);
        Add(game.characters, friend_);
        for (int id : {1, 3}) {
            BodyModel body;
            body.id = id, body.character = 11;
            Add(game.bodies, body);
        }
        AppearanceModel known, foreign;
        known.Id = 5, known.BodyList = {1, 2, 3}, known.FaceList = {9};
        foreign.Id = 6, foreign.BodyList = {2};
        Add(game.appearances, known);
        Add(game.appearances, foreign);
        storage.Reset();
    }
    const CompositeCharacterRelatedModels& Of(int id) { return *storage.GetCharacterRelatedModelsById(id); }
};

TEST_F(CharactersRelatedModelsTest, EachCharacterGetsItsOwn)
{
    CompositeCostumeModel dress;
    dress.Character = 12;
    Add(game.costumes, dress);
    storage.Fill();
    EXPECT_EQ(Of(11).Bodies.size(), 2);
    EXPECT_EQ(Of(11).Costumes.size(), 0);
    EXPECT_EQ(Of(12).Costumes.size(), 1);
    EXPECT_FALSE(Of(11).MakeupModels) << "the story has none";

    ASSERT_EQ(Of(11).AllAppearances->size(), 1);
    EXPECT_THAT(Of(11).AllAppearances->front()->BodyList, ElementsAre(1, 3));
    EXPECT_THAT(Of(11).AllAppearances->front()->FaceList, IsEmpty());
    EXPECT_TRUE(Of(11).WardrobeAppearances);
    EXPECT_FALSE(Of(12).WardrobeAppearances) << "only the hero is offered all";
    EXPECT_EQ(storage.GetCharacterRelatedModelsById(13), nullptr);
}

TEST_F(CharactersRelatedModelsTest, WhoHasNoBodyTakesTheFavouritesExceptTheHero)
{
    game.bodies.reset();
    for (int id : {11, 12})
        Add(game.favorites, {id, {std::make_shared<BodyModel>()}, {}});
    storage.Fill();
    EXPECT_EQ(Of(11).Bodies.size(), 0);
    EXPECT_EQ(Of(12).Bodies.size(), 1);
}

TEST_F(CharactersRelatedModelsTest, StaysEmptyWhereSomebodyIsOnePicture)
{
    game.isComposite = false;
    storage.Fill();
    EXPECT_EQ(storage.GetCharacterRelatedModelsById(11), nullptr);
}

} // namespace
