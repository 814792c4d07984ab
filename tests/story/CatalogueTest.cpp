/*
 * Fills the catalogue of stories, seasons and chapters from canned JSON answers and checks what
 * becomes of each record. A test lays out answers with Serve, starts a fill and waits for it, then
 * compares the models, the progress lines and the logged errors. Chapters are filled for the
 * stories already in the catalogue, so stories come first. Settings and saved slots are plain
 * fields that a test changes between calls. Other tests ask for the records directly, to see how a
 * translation is laid over the Russian original or when seasons are requested.
 */
#include "tests/story/FakeContent.h"

using namespace Code;
using namespace testing;

namespace {

// Keeps the order of the models, so the ElementsAre checks on its result are checks of the order
// too.
std::vector<int> IdsOf(const auto& models)
{
    std::vector<int> ids;
    for (const auto& model : models)
        ids.push_back(model->id);
    return ids;
}

struct CatalogueTest : ContentTest
{
    // One line for each progress step, as "percent text". The cast cuts the fraction off: one of
    // three stories is 33.33 and becomes "33", two are "66".
    std::vector<std::string> told;
    ContextProgress progress = [this](const ProgressContext& now) {
        told.push_back(std::to_string(int(now.Value * 100)) + " " + now.Info.toStdString());
    };
    // Serves the answer and waits for the fill to end. A fill that fails throws from here, which
    // the tests of bad answers rely on.
    void FillStories(const char* records)
    {
        Serve("Data/Stories?locale=ru", records);
        Wait(stories.FillStoriesModels(nullptr, progress, {}));
    }
    // Story 5 with chapters 51 to 54: the third isn't released.
    void FillChapters()
    {
        // Story 4 has no entry among the chapters, and 9 has an empty one but is no story of the
        // catalogue.
        FillStories(R"([{"id": 4, "enabled": true}, {"id": 5, "enabled": true}])");
        Serve("Data/ChaptersAll/?locale=ru", R"({"5": [
            {"id": 51, "order": 1, "enabled": true, "season_id": 7}, {"id": 52, "order": 2, "enabled": true},
            {"id": 53, "order": 3}, {"id": 54, "order": 4, "enabled": true}], "9": []})");
        Serve("Data/SeasonsAll/?locale=ru", R"({"5": [{"id": 7, "order": 2}], "6": null})");
        // Drops the lines of the story fill, so that only those of the chapters are left to
        // compare.
        told.clear();
        Wait(chapters.FillChaptersModels(stories.StoriesModels(), progress));
    }
};

TEST_F(CatalogueTest, LeavesHiddenStoriesOutAndTellsOfEach)
{
    const auto records = R"([{"id": 5, "enabled": true, "status": 9, "stats": []}, {"id": 7},
        {"id": 9, "enabled": true, "stats": [{"id": 1, "name": "", "file": "/heart"}]}])";
    FillStories(records);
    EXPECT_THAT(IdsOf(stories.StoriesModels()), ElementsAre(5, 9));
    EXPECT_THAT(stories.GetStoriesIdsIncludeClosed(), ElementsAre(5, 7, 9));
    // A skipped story counts as a step as well, so the progress still ends at 100.
    EXPECT_THAT(told, ElementsAre("33 story [5] loaded", "66 story [7] skipped", "100 story [9] loaded"));
    EXPECT_EQ(stories.GetStoryModelById(5)->status, StoryStatusEnum(9));
    // An empty list in the record still gives a stats value, not a missing one.
    EXPECT_TRUE(stories.GetStoryModelById(5)->stats);
    EXPECT_EQ(stories.GetStoryModelById(9)->stats->at(0).ImagePath, "local/heart");
    // The same answer is filled once more under the new setting, and the closed story 7 now stands
    // in its place between the others.
    settings.ShowHiddenStories = true;
    FillStories(records);
    EXPECT_THAT(IdsOf(stories.StoriesModels()), ElementsAre(5, 7, 9));
}

TEST_F(CatalogueTest, AStoryThatCantBeReadCostsOnlyItself)
{
    // Two of the four are bad: 7 has a word where its stat needs a whole number, and 8 isn't a
    // record at all.
    FillStories(R"([{"id": 5, "enabled": true}, {"id": 7, "enabled": true, "stats": [{"order": "first"}]}, 8,
        {"id": 9, "enabled": true}])");
    EXPECT_THAT(IdsOf(stories.StoriesModels()), ElementsAre(5, 9));
    // Both are told of in a single error, with indexes counted from 0: [1] is story 7 and [2] is
    // the bare number.
    EXPECT_THAT(errors, ElementsAre(AllOf(HasSubstr("2 of a list"),
                            HasSubstr(R"([1].stats[0].order: not a whole number in {"id":7)"), HasSubstr("[2]"))));
}

TEST_F(CatalogueTest, KeepsTheOldCatalogueWhenNothingComes)
{
    FillStories(R"([{"id": 5, "enabled": true}])");
    int changes = 0;
    // Subscribed after the first good fill, so only the failing ones below could raise the count.
    const auto listening = stories.ChangedData.Subscribe([&] { ++changes; });
    EXPECT_ANY_THROW(FillStories(""));
    // Unlike in the test above, no readable record is left here, so the fill fails as a whole
    // instead of giving an empty catalogue.
    EXPECT_ANY_THROW(FillStories(R"([{"id": "five"}])"));
    std::stop_source stop;
    stop.request_stop();
    EXPECT_ANY_THROW(Wait(stories.FillStoriesModels(nullptr, progress, stop.get_token())));
    EXPECT_EQ(changes, 0);
    EXPECT_THAT(IdsOf(stories.StoriesModels()), ElementsAre(5));

    FillChapters();
    requests.Answers.clear();
    EXPECT_ANY_THROW(Wait(chapters.FillChaptersModels(stories.StoriesModels(), {})));
    EXPECT_EQ(chapters.GetChaptersCount(5), 3);
}

TEST_F(CatalogueTest, WarnsOfTheNetworkOnlyWhileItFills)
{
    Serve("Data/Stories?locale=ru", R"([{"id": 5, "enabled": true}])");
    // Not waited for yet, so the loss of the network below falls within the fill.
    const auto filling = stories.FillStoriesModels(nullptr, {}, {});
    network.isOnline = false;
    network.OnlineModeChanged();
    Wait(filling);
    // Still offline, but the fill is over: a listener left behind would add a second warning.
    network.OnlineModeChanged();
    EXPECT_THAT(network.warnings, ElementsAre(true));
}

TEST_F(CatalogueTest, KnowsTheChaptersOfEachStory)
{
    FillChapters();
    // Only story 5 is told of, and its closed chapter 53 is in the 4.
    EXPECT_THAT(told, ElementsAre("100 story [5], 4 chapters downloaded"));
    EXPECT_EQ(chapters.GetStoryChapters(5)->front()->season->Order, 2);
    EXPECT_EQ(chapters.GetStoryChapters(5)->back()->season, nullptr);
    EXPECT_EQ(chapters.GetStoryChapters(9), nullptr);
    EXPECT_THAT(IdsOf(*chapters.GetEnabledStoryChapters(5)), ElementsAre(51, 52, 54));
    EXPECT_EQ(chapters.GetChaptersCount(5), 3);
    // The previous chapter is 53 although it's closed, while the count above leaves it out.
    EXPECT_EQ(chapters.GetPreviousChapterId(5, 54), 53);
    EXPECT_EQ(chapters.GetPreviousChapterId(5, 51), std::nullopt);
    settings.ShowHiddenChapters = true;
    FillChapters();
    // The pointers are compared: with hidden chapters shown, both calls give the very same list.
    EXPECT_EQ(chapters.GetEnabledStoryChapters(5), chapters.GetStoryChapters(5));
    EXPECT_EQ(chapters.GetChaptersCount(5), 4);
}

// The saved chapter is played until it is done, then the one behind it. With 52 done and 53 closed
// the slot stays at 52 and doesn't jump to 54; with hidden chapters shown it gets 53. An unknown
// saved chapter, 0, leads to the first, and the last one leads to itself. The setting is changed
// without a new fill, so it is read at the call.
TEST_F(CatalogueTest, FindsTheChapterThatASlotPlaysNext)
{
    FillChapters();
    struct Case
    {
        int saved;
        bool isDone;
        bool showHidden;
        int next;
    };
    for (const auto& [saved, isDone, showHidden, next] : {Case{0, false, false, 51}, {51, false, false, 51},
             {51, true, false, 52}, {52, true, false, 52}, {52, true, true, 53}, {54, true, true, 54}})
    {
        slotsService.chapters[5] = {saved};
        slotsService.done = isDone ? std::set{saved} : std::set<int>();
        settings.ShowHiddenChapters = showHidden;
        EXPECT_EQ(chapters.GetNextChapter({5, 1})->id, next) << saved << isDone << showHidden;
    }
    settings.ShowHiddenChapters = false;
    // The last case has left 54 saved and done: the closed 53 before it is left out.
    EXPECT_THAT(IdsOf(chapters.GetReachedChapters({5, 1})), ElementsAre(51, 52, 54));
    slotsService.chapters[5] = {53};
    EXPECT_THAT(IdsOf(chapters.GetReachedChapters({5, 1})), ElementsAre(51, 52)) << "a closed one would stay closed";
    // No chapter was saved for story 4, and -1 stands for that.
    EXPECT_EQ(chapters.GetCurrentChapterId({4, 1}), -1);
}

TEST_F(CatalogueTest, BehindAClosedChapterTheNextOpenOneIsTheNextByNumber)
{
    FillStories(R"([{"id": 5, "enabled": true}])");
    // Listed backwards on purpose: all[3] is 51, all[1] is 53 and all[0] is 54. A search by
    // position would come upon 54 first; by number, behind 51 and the closed 52, it is 53.
    Serve("Data/ChaptersAll/?locale=ru", R"({"5": [
        {"id": 54, "order": 4, "enabled": true}, {"id": 53, "order": 3, "enabled": true}, {"id": 52, "order": 2},
        {"id": 51, "order": 1, "enabled": true}]})");
    Wait(chapters.FillChaptersModels(stories.StoriesModels(), {}));
    slotsService.chapters[5] = {51};
    const auto& all = *chapters.GetStoryChapters(5);
    EXPECT_EQ(chapters.GetFollowingOpenChapter({5, 1}, *all[3])->id, 53);
    // 51 and 53 both have the number 1, and 54 has only 2. The answer is true only if 51 is
    // compared with 53, the next open one.
    chapters.Learn(*all[3], {{1, {}}});
    chapters.Learn(*all[1], {{1, {}}});
    chapters.Learn(*all[0], {{2, {}}});
    EXPECT_TRUE(chapters.DoesShareNumbers({5, 1}, *all[3])) << "what saves note of it";
}

TEST_F(CatalogueTest, ARepeatedChapterAndAMissingSeasonAreLoggedAndTheRestIsThere)
{
    FillStories(R"([{"id": 5, "enabled": true}])");
    Serve("Data/SeasonsAll/?locale=ru", R"({"5": null})");
    Serve("Data/ChaptersAll/?locale=ru", R"({"5": [{"id": 51, "name": "one", "enabled": true, "season_id": 7},
        {"id": 51, "name": "two", "enabled": true}]})");
    Wait(chapters.FillChaptersModels(stories.StoriesModels(), {}));
    // Of two chapters with the same id the first one stays.
    EXPECT_EQ(chapters.FilteredChapterModels().at(5).at(51)->name, "one");
    EXPECT_THAT(
        errors, ElementsAre(HasSubstr("Chapter 51: there is no season 7"), HasSubstr("Story 5 has two chapters 51")));
}

// It is a day old: the studio has written on since.
TEST_F(CatalogueTest, ATranslationBringsOnlyWhatBelongsToItsLanguage)
{
    Serve("Data/Stories?locale=ru", R"([
        {"id": 5, "enabled": true, "name": "имя", "description": "о чём", "card_tags": ["раз", "два"],
            "title_banner": "/ru", "banner": "/new", "main_tags": ["три"],
            "stats": [{"id": 3, "name": "ум", "order": 1}, {"id": 2, "name": "пыл", "order": 2}, {"id": 1}]},
        {"id": 6, "enabled": true, "name": "новая"}])");
    Serve("Data/Stories?locale=en", R"([
        {"id": 9, "enabled": true, "name": "withdrawn"},
        {"id": 5, "enabled": false, "name": "name", "description": " ", "card_tags": ["one", ""], "main_tags": [],
            "title_banner": "/en", "banner": "/old",
            "stats": [{"id": 2, "name": "zeal", "order": 9}, {"id": 4, "name": "gone"}]}])");
    // The Russian list decides which stories there are: 9 is only in the translation and is
    // dropped, 6 is only in the original and keeps its name.
    const auto all = Wait(storiesDto.GetStoriesDto({}, "en", {}));
    ASSERT_EQ(all->size(), 2);
    const auto& story = all->front();
    // Blank or empty texts and lists don't replace the original, and tags are matched by position:
    // "one" comes in, but "два" stays where the translation has "". The banner is the original's,
    // the title banner the translation's.
    EXPECT_THAT(std::vector({story.name, story.description, story.card_tags[0], story.card_tags[1], story.main_tags[0],
                    story.title_banner, story.banner, all->back().name}),
        ElementsAre("name", "о чём", "one", "два", "три", "/en", "/new", "новая"));
    EXPECT_TRUE(story.enabled);
    // Stats are matched by id, not by position: the translated 2 stands first in its list but
    // names the second stat here, whose order stays 2 and not 9. Stat 4 isn't in the original and
    // is left out.
    EXPECT_THAT(*story.stats,
        ElementsAre(Field(&StatDto::name, "ум"), AllOf(Field(&StatDto::name, "zeal"), Field(&StatDto::order, 2)), _));
}

TEST_F(CatalogueTest, ATranslationThatCantBeHadHoldsNothingUp)
{
    Serve("Data/Seasons/5?locale=ru", R"([{"id": 7, "name": "Осень"}])");
    const auto nameInEnglish = [this] { return Wait(storiesDto.GetSeasonsDto(5, "en", {}))->front().name; };
    EXPECT_EQ(nameInEnglish(), "Осень") << "there is none";
    requests.Answers["Data/Seasons/5?locale=en"] = {{404}, {404}, {404}};
    EXPECT_EQ(nameInEnglish(), "Осень") << "it is refused";
    Serve("Data/Seasons/5?locale=en", "<html>");
    EXPECT_EQ(nameInEnglish(), "Осень") << "it can't be read";
    // The failures before aren't remembered: a translation that can be read is taken at the next
    // call.
    Serve("Data/Seasons/5?locale=en", R"([{"id": 7, "name": "Autumn"}])");
    EXPECT_EQ(nameInEnglish(), "Autumn");
}

TEST_F(CatalogueTest, AChapterWithoutATranslatedNameHasTheOriginals)
{
    Serve("Data/ChaptersAll/?locale=ru", R"({"5": [{"id": 51, "name": "раз"}, {"id": 52, "name": "два"}]})");
    Serve("Data/ChaptersAll/?locale=en",
        R"({"5": [{"id": 51, "name": "one", "enabled": true}, {"id": 52, "name": "", "enabled": true}]})");
    const auto all = Wait(chaptersModels.GetAllChaptersModels("en", ContentDelivery::Server, {}));
    EXPECT_EQ(all->at(5)->at(0)->name, "one");
    EXPECT_EQ(all->at(5)->at(1)->name, "два");
}

TEST_F(CatalogueTest, AStorysSeasonsAreAskedForOnlyWhenTheMenuLacksOne)
{
    Serve("Data/SeasonsAll/?locale=ru", R"({"5": [{"id": 7}]})");
    Serve("Data/ChaptersAll/?locale=ru", R"({"5": [{"id": 51, "season_id": 7}]})");
    // Makes season 7 known, so the next call for story 5 has no need to ask for it.
    Wait(chaptersModels.GetAllChaptersModels("ru", ContentDelivery::Server, {}));
    const auto lastSeason = [this] {
        return Wait(chaptersModels.GetChaptersModels(5, "ru", ContentDelivery::Server, {}))->back()->season->Id;
    };
    Serve("Data/Chapters/5?locale=ru", R"([{"id": 51, "season_id": 7}])");
    EXPECT_EQ(lastSeason(), 7);
    const QString question = "GET Data/Seasons/5?locale=ru";
    // Has to be checked before season 8 comes up, since the requests asked pile up in the same
    // list.
    EXPECT_THAT(requests.Asked, Not(Contains(question)));
    Serve("Data/Chapters/5?locale=ru", R"([{"id": 51, "season_id": 7}, {"id": 52, "season_id": 8}])");
    Serve("Data/Seasons/5?locale=ru", R"([{"id": 7}, {"id": 8}])");
    EXPECT_EQ(lastSeason(), 8);
    EXPECT_THAT(requests.Asked, Contains(question));
}

TEST_F(CatalogueTest, AStoryWhoseCardHasntComeHasItsSeasonsFromTheServer)
{
    Serve("Data/SeasonsAll/?locale=ru", R"({"5": [{"id": 7}]})");
    Serve("Data/ChaptersAll/?locale=ru", R"({"5": [{"id": 51, "season_id": 7}]})");
    // Delivery is by bundles, yet season 7 is taken from the served list and nothing is logged.
    const auto known = Wait(chaptersModels.GetAllChaptersModels("ru", ContentDelivery::Bundles, {}));
    EXPECT_EQ(known->at(5)->front()->season->Id, 7);
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(CatalogueTest, CardsFromBundlesReplaceWhatTheRecordSays)
{
    // Stands in for the cards: 5 has one, 6 is known but null, and 4 isn't known at all.
    // GetStoryConfig makes a card for whatever story it is asked for, so 6 can still get its own
    // later.
    struct : FileDeliveryMenuBundles
    {
        Task<std::optional<StoryCardConfigs>> GetKnownConfigs() override
        {
            return Finished(std::optional(StoryCardConfigs{{5, GetStoryConfig(5).Result()}, {6, nullptr}}));
        }
        Task<Shared<StoryCardConfig>> GetStoryConfig(int storyId) override
        {
            auto config = std::make_shared<StoryCardConfig>();
            config->Id = storyId;
            config->Name = "from the card";
            // English is there twice: the first name counts, and it also serves for Spanish, which
            // has none.
            config->StatsData.emplace().push_back(
                {.Id = 1, .AssetAddress = {}, .LocalizedNames = {{"en", "Courage"}, {"en", "Twice"}}});
            // A group that holds another group and a layer. The inner group has a child of its
            // own, one level deeper than what is taken over.
            config->LayersData = {{.DataType = 1, .Nodes = {{.DataType = 1, .Nodes = {{}}}, {.DataType = 3}}}};
            return Finished(Shared<StoryCardConfig>(config));
        }
    } cards;
    storiesModels.Construct(storiesDto, cards, media, media);
    settings.ContentDelivery = ContentDelivery::Bundles;
    FillStories(R"([{"id": 3, "enabled": false}, {"id": 4, "enabled": true},
        {"id": 5, "enabled": true, "name": "record", "status": 3},
        {"id": 6, "enabled": true, "name": "record"}])");
    ASSERT_THAT(IdsOf(stories.StoriesModels()), ElementsAre(5, 6));
    EXPECT_EQ(stories.StoriesModels()[1]->name, "record") << "its card hasn't come yet";
    // Asking for the whole story brings the card, and the catalogue's own entry has the new name
    // afterwards too.
    EXPECT_EQ(Wait(stories.GetWhole(stories.StoriesModels()[1], {}))->name, "from the card");
    EXPECT_EQ(stories.StoriesModels()[1]->name, "from the card");
    const auto& story = *stories.StoriesModels()[0];
    EXPECT_EQ(story.name, "from the card");
    // The card replaces the name, but the status 3 still comes from the record.
    EXPECT_EQ(story.status, StoryStatusEnum::Finish);
    EXPECT_EQ(story.stats->at(0).GetName("en"), "Courage");
    EXPECT_EQ(story.stats->at(0).GetName("es"), "Courage");
    ASSERT_EQ(story.wardrobeBackgroundNodes.size(), 1);
    EXPECT_EQ(story.wardrobeBackgroundNodes[0].Layers.size(), 1);
    EXPECT_TRUE(story.wardrobeBackgroundNodes[0].Subgroups[0].Subgroups.empty()) << "only two levels";
    // Only 4 is an error. Story 3 is closed and needs no card, and the null for 6 just means that
    // it keeps its record for now.
    EXPECT_THAT(errors, ElementsAre(HasSubstr("StoryCardConfig for story: 4 is null")));
}

} // namespace
