/*
 * Checks how the models loaded for a whole story are sorted by the character they belong to. The
 * fixture puts a hero (11), a friend (12), bodies and appearances into the open story that the
 * storage was constructed with. A test then changes that story, calls Fill and looks characters up
 * by id, so changes made after Fill would not be part of what it checks.
 */
#include "characters/CharactersRelatedModelsStorage.h"
#include "story/gameplay/OpenStory.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

// The list is created with its first item, so a kind to which nothing was added stays unset, which
// is not the same as empty.
template <class T>
void Add(Models<T>& models, T model)
{
    (models ? *models : models.emplace()).push_back(std::make_shared<T>(std::move(model)));
}

struct CharactersRelatedModelsTest : Test
{
    StoryModel story;
    OpenStory game;
    CharactersRelatedModelsStorage storage;

    CharactersRelatedModelsTest()
    {
        story.isCompositeWardrobe = story.hasChoiceAppearance = story.supportsMakeup = true;
        game.currentStoryModel = std::make_shared<StoryModel>(story);
        storage.Construct(game);
        CharacterModel hero, friend_;
        hero.Id = 11, hero.Main = true;
        friend_.Id = 12, friend_.SupportsWardrobe = true;
        Add(game.CharactersModels, hero);
        Add(game.CharactersModels, friend_);
        for (int id : {1, 3}) {
            BodyModel body;
            body.id = id, body.character = 11;
            Add(game.AllBodiesModels, body);
        }
        AppearanceModel known, foreign;
        // The hero owns bodies 1 and 3 and no faces. This appearance is therefore cut down to
        // bodies 1 and 3 without face 9, and the next one, which has only body 2, is dropped.
        known.Id = 5, known.BodyList = {1, 2, 3}, known.FaceList = {9};
        foreign.Id = 6, foreign.BodyList = {2};
        Add(game.AllAppearancesModels, known);
        Add(game.AllAppearancesModels, foreign);
        storage.Reset();
    }
    // Only for ids that have models: the lookup gives null for others, so tests of absence ask the
    // storage itself.
    const CompositeCharacterRelatedModels& Of(int id) { return *storage.GetCharacterRelatedModelsById(id); }
};

TEST_F(CharactersRelatedModelsTest, EachCharacterGetsItsOwn)
{
    CompositeCostumeModel dress;
    dress.Character = 12;
    Add(game.AllCompositeCostumesModels, dress);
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
    game.AllBodiesModels.reset();
    // Both get a favourite body, so the different counts below come from who they are and not from
    // the data.
    for (int id : {11, 12})
        Add(game.FavoriteWardrobeModels, {id, {std::make_shared<BodyModel>()}, {}});
    storage.Fill();
    EXPECT_EQ(Of(11).Bodies.size(), 0);
    EXPECT_EQ(Of(12).Bodies.size(), 1);
}

TEST_F(CharactersRelatedModelsTest, StaysEmptyWhereSomebodyIsOnePicture)
{
    story.isCompositeWardrobe = false;
    // The open story holds a copy made in the constructor, so changing the fixture's story has no
    // effect until it is handed over again.
    game.currentStoryModel = std::make_shared<StoryModel>(story);
    storage.Fill();
    EXPECT_EQ(storage.GetCharacterRelatedModelsById(11), nullptr);
}

} // namespace
