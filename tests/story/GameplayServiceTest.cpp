/*
 * Opens stories through the real gameplay service and its helpers, with only the server's answers,
 * slots, account and pictures faked. The fixture wires the services together, serves a story of
 * three chapters and initializes it; each test then sets what is saved, calls LoadStory and looks
 * at the open story they all share. Several tests hold a task back or step the loop by hand, to
 * see what a load does when it is interrupted halfway.
 */
#include "story/gameplay/GameplayService.h"
#include "characters/CharactersRelatedModelsStorage.h"
#include "characters/LookModelsService.h"
#include "core/AppSignals.h"
#include "platform/WaitUntilIdle.h"
#include "save/LocalStoryProgressService.h"
#include "story/gameplay/ChapterAhead.h"
#include "story/gameplay/ChapterFiles.h"
#include "story/gameplay/ChapterLoading.h"
#include "story/gameplay/ChapterPictures.h"
#include "story/gameplay/ChapterRegistration.h"
#include "story/gameplay/ChapterSignals.h"
#include "story/gameplay/LoadedStories.h"
#include "story/gameplay/ReadersChapter.h"
#include "story/gameplay/RelationController.h"
#include "story/gameplay/StoryBanners.h"
#include "story/gameplay/StoryHero.h"
#include "story/gameplay/StoryLoadingScreen.h"
#include "story/gameplay/StoryModelsLoader.h"
#include "story/gameplay/StoryTranslation.h"
#include "story/model/CatalogueLoader.h"
#include "story/model/ChapterContents.h"
#include "story/model/StatGroups.h"
#include "story/widgets/items/ItemsServices.h"
#include "tests/story/FakeContent.h"
#include "tests/ui/FakeSprites.h"

using namespace Code;
using namespace testing;

namespace {

// Gives one character with the id 7. With exists off that character is still there, but nobody is
// the main one.
struct Hero : ICharactersModelService
{
    bool exists = true;
    Task<Models<CharacterModel>> GetCharactersModels(StoryContent, Progress) override
    {
        auto hero = std::make_shared<CharacterModel>();
        hero->Id = 7;
        hero->Name = "Вера";
        hero->Main = exists;
        return Finished(Models<CharacterModel>(std::vector<Shared<CharacterModel>>{hero}));
    }
};

// A picture from the server always fails with an exception, while one from a path comes back as a
// null image.
struct NoSprites : FakeSprites
{
    Task<QImage> CreateSpriteFromUrlAsync(QString, AssetsGroups, std::stop_token, Progress, bool, QSize) override
    {
        throw std::runtime_error("404");
    }
    Task<QImage> CreateSpriteFromPath(QString, AssetsGroups, std::stop_token, QSize) override
    {
        return Finished(QImage());
    }
};

// Members are built from top to bottom and destroyed from bottom to top, so gameplay goes before
// the services it was given.
struct GameplayServiceTest : ContentTest
{
    FileDeliveryAssetBundles noBundles;
    Hero hero;
    NoSprites sprites;
    FakeAccount account;
    SignalBus signalBus;
    LookDtoService looksDto;
    LookModelsService looks;
    ItemsModelsService items;
    CharactersRelatedModelsStorage characters;
    StatGroupsModelStorage statGroups;
    OpenStory open;
    StoryModelsLoader modelsLoader;
    StoryBanners banners;
    ChapterAhead ahead;
    ChapterFiles files;
    CatalogueLoader catalogue;
    ChapterContents contents;
    LocalStoryProgressService localProgress;
    RelationController relations;
    LoadedStories loaded;
    StoryHero storyHero;
    StoryTranslation translation;
    ChapterPictures pictures;
    ReadersChapter readersChapter;
    StoryLoadingScreen loadingScreen;
    ChapterRegistration registration;
    ChapterLoading loading;
    GameplayService gameplay;

    // Only wires the services and serves the answers; slots.chapters stays empty, so a test that
    // sets nothing opens the first chapter.
    GameplayServiceTest()
    {
        looksDto.Construct(addresses, requests);
        looks.Construct(looksDto, media, noBundles, nullptr);
        items.Construct(storiesDto, media, noBundles);
        characters.Construct(open);
        statGroups.Construct(open, storiesDto, noBundles);
        modelsLoader.Construct(looks, hero, items, characters, statGroups, noBundles, localization);
        ahead.Construct(settings, localization, storiesDto, storiesDto, looksDto, storiesDto, storiesDto);
        files.Construct(open, slotsService, media, nullptr, nullptr);
        banners.Construct(sprites, menuBundles, settings, localization);
        contents.Construct(settings, addresses, requests, chapters, slotsService, localization, nullptr);
        loaded.Construct(open, characters, noBundles, slotsService, localProgress, relations, nullptr, nullptr);
        storyHero.Construct(open, noBundles, localization);
        translation.Construct(
            open, loaded, storyHero, modelsLoader, chaptersModels, slidesModels, stories, settings, localization);
        pictures.Construct(banners, noBundles, sprites);
        readersChapter.Construct(
            open, contents, catalogue, chapters, chaptersModels, slotsService, noBundles, settings, localization);
        loadingScreen.Construct(banners, localization, requests, network, network, signalBus, nullptr);
        registration.Construct(open, slotsService, slotsService, account, relations);
        loading.Construct(slidesModels, modelsLoader, pictures, files, sprites, media, noBundles, settings,
            loadingScreen, registration);
        gameplay.Construct(open, loaded, readersChapter, ahead, loadingScreen, loading, registration, translation,
            storyHero, slotsService, slotsService, signalBus, nullptr, nullptr);
        gameplay.Initialize();
        // Chapters 51, 52 and 53; the last isn't released.
        Serve("Data/Seasons/5?locale=ru", R"([{"id": 7, "order": 2}])");
        // Only 51 belongs to a season, 52 has a background that can't be fetched, and 53 lacks the
        // enabled flag.
        Serve("Data/Chapters/5?locale=ru", R"([
            {"id": 51, "order": 1, "enabled": true, "name": "Bal", "season_id": 7, "order_in_season": 3},
            {"id": 52, "order": 2, "enabled": true, "background": "/lost"}, {"id": 53, "order": 3}])");
        // The same three slides for each chapter, each leading to the next, so the last one is 3
        // everywhere.
        for (const int id : {51, 52, 53})
            Serve(QString("Data/Slides/%1?locale=ru").arg(id),
                R"([{"id": 1, "childs": [{"id": 2}]}, {"id": 2, "childs": [{"id": 3}]}, {"id": 3}])");
        Serve("Data/Stories?locale=ru", R"([{"id": 5, "enabled": true, "new_wardrobe": true}])");
        // The stories have to be there before InitStory, which is given the model of story 5.
        Wait(stories.FillStoriesModels(nullptr, {}, {}));
        // Drops what was reported while the stories were filled, so the tests see only errors from
        // InitStory on.
        errors.clear();
        // Slot 1 is the one FakeSlots calls active; in another slot no chapter would count as
        // done.
        Wait(gameplay.InitStory(stories.GetStoryModelById(5), {5, 1}));
        slotsService.numbers = {{51, 1}, {52, 2}, {53, 3}};
    }
    // True if the story was opened. A load that was cancelled or whose task failed throws from
    // Wait instead.
    bool Load(bool isWardrobe = false) { return Wait(gameplay.LoadStory({isWardrobe})); }
};

// A chapter that is done leads on to the next one, provided that one is released or hidden ones
// are shown, and provided the load isn't for the wardrobe.
TEST_F(GameplayServiceTest, OpensTheChapterThatComesNext)
{
    struct Case
    {
        int saved;
        bool isDone;
        bool showHidden;
        bool moveOn;
        int previous, current, next;
    };
    // With 51 done, 52 opens, and nothing follows as 53 is hidden. With 52 done it stays at 52,
    // unless hidden chapters are shown: then 53 opens, with 52 before it. The first chapter has
    // itself as the previous one. In the last row 51 is done, but the wardrobe stays with it.
    for (const auto& [saved, isDone, showHidden, moveOn, previous, current, next] :
        {Case{0, false, false, true, 51, 51, 52}, {51, true, false, true, 51, 52, 0},
            {52, false, false, true, 51, 52, 0}, {52, true, false, true, 51, 52, 0}, {52, true, true, true, 52, 53, 0},
            {51, true, true, false, 51, 51, 52}})
    {
        // In the first case the saved chapter is 0, which GetLastChapter also gives when nothing
        // is saved.
        slotsService.chapters[5] = {saved};
        slotsService.done = isDone ? std::set{saved} : std::set<int>();
        settings.ShowHiddenChapters = showHidden;
        ASSERT_TRUE(Load(!moveOn));
        EXPECT_EQ(open.previousChapter->id, previous) << saved << isDone << showHidden;
        EXPECT_EQ(open.currentChapterId, current) << saved << isDone << showHidden;
        // No next chapter is written as 0 in the table.
        EXPECT_EQ(open.nextChapter ? open.nextChapter->id : 0, next) << saved << isDone << showHidden;
    }
}

TEST_F(GameplayServiceTest, IsReadyWithTitleCardHeroAndWithoutMissingPictures)
{
    ASSERT_TRUE(Load());
    // The card ends with the chapter's order in its season, 3, and its name. The season's own
    // order is 2.
    EXPECT_TRUE(open.FirstSlideText.FullText.endsWith(" 3\nBal"));
    EXPECT_EQ(open.FirstSlideText.SeasonOrder, 2);
    EXPECT_EQ(open.DefaultHeroName, "Вера");
    EXPECT_EQ(open.LastSlideId(), 3);
    // Chapter 52 isn't done, so it is opened itself. Its background fails to load, which must cost
    // only the picture and not the whole load.
    slotsService.chapters[5] = {52};
    EXPECT_TRUE(Load());
    EXPECT_TRUE(open.PreviousBackground.isNull());
    // Without a main character the load gives false and reports an error that names the chapter;
    // it doesn't throw.
    hero.exists = false;
    EXPECT_FALSE(Load());
    EXPECT_THAT(errors.back(), HasSubstr("Couldn't find a main character on slides for chapter 52!"));
}

// Other errors may be reported here; only those that speak of bundles count.
TEST_F(GameplayServiceTest, AStoryOfFilesAsksForNoBundles)
{
    gameplay.ShowLoadingScreen(std::make_shared<ChapterModel>(ChapterDto{.id = 51}, nullptr));
    EXPECT_TRUE(Load());
    EXPECT_THAT(errors, Not(Contains(HasSubstr("Bundles"))));
}

// The name is taken from the slides in the player's language, since the character's own model says
// "Вера" in both.
TEST_F(GameplayServiceTest, TheHeroIsCalledAsInThePlayersLanguage)
{
    localization.ChangeLocale({"en", {}});
    // Goes over a copy, as the loop adds to the answers. It has to run before the slides below are
    // served, or the Russian ones would be put over the English ones.
    for (const auto& [address, answers] : std::map(requests.Answers))
        requests.Answers[QString(address).replace("locale=ru", "locale=en")] = answers;
    // Slide 1 names somebody else and slide 2 has only dots for the hero, so neither may give the
    // name. It has to come from slide 3, where %1 is filled in for each language.
    const char* slides = R"([{"id": 1, "character": {"id": 8, "name": "Osip"}},
        {"id": 2, "character": {"id": 7, "name": "..."}}, {"id": 3, "character": {"id": 7, "name": "%1"}}])";
    Serve("Data/Slides/51?locale=ru", QString(slides).arg("Вера").toUtf8());
    Serve("Data/Slides/51?locale=en", QString(slides).arg("Vera").toUtf8());
    ASSERT_TRUE(Load());
    EXPECT_EQ(open.DefaultHeroName, "Vera");
    // An empty name is kept as it is and doesn't fall back to the default one.
    storyHero.UpdateHeroName("");
    EXPECT_EQ(open.HeroName, "");
    storyHero.UpdateHeroName("Ada");
    EXPECT_EQ(open.HeroName, "Ada");
}

TEST_F(GameplayServiceTest, ANewChapterIsOpenOnlyWhenItIsRegistered)
{
    // Left unfinished, this holds the load at the registration of the chapter.
    TaskSource<ChapterSaveResult> registered;
    int previous = 0;
    slotsService.onNewChapter = [&](int, auto, auto before) {
        previous = before->id;
        return registered.GetTask();
    };
    slotsService.chapters[5] = {51};
    slotsService.done = {51};
    const auto loading = gameplay.LoadStory({});
    // Enough turns for everything else to finish. A load that didn't wait for the registration
    // would be done by then.
    for (int i = 0; i < 50; ++i) {
        WaitUntilIdle();
        loop.Step();
    }
    EXPECT_FALSE(loading.IsDone());
    // A registration that couldn't be sent still opens the chapter.
    registered.Finish(ChapterSaveResult::Unsent);
    EXPECT_TRUE(Wait(loading));
    EXPECT_EQ(previous, 51);
    // The saves are unchanged, so 51 leads to 52 and a registration once more. If the reader has
    // read on elsewhere, the load gives false.
    slotsService.onNewChapter = [](int, auto, auto) { return Finished(ChapterSaveResult::ReadOnElsewhere); };
    EXPECT_FALSE(Load());
}

TEST_F(GameplayServiceTest, WhatIsCalledOffWhileAnotherChapterIsRegisteredReadsNoPoints)
{
    TaskSource<> registered;
    slotsService.registered = registered.GetTask();
    const auto loading = gameplay.LoadStory({});
    // The signal comes while the load still waits for the other registration. Only when that
    // finishes can the load go on, and it must then notice that it was called off before it asks
    // for the points.
    signalBus.Fire(LoadingCalledOffSignal());
    registered.Finish();
    EXPECT_THROW(Wait(loading), Cancelled);
    EXPECT_FALSE(slotsService.areRelationsRead);
}

TEST_F(GameplayServiceTest, ThePointsOfItsOwnStoryMustBeThere)
{
    TaskSource<> loaded;
    // The failure names story 5, the one being opened, so the load must pass it on instead of
    // opening without points.
    loaded.Fail(RelationsNotLoaded({5}));
    slotsService.relationsLoaded = loaded.GetTask();
    EXPECT_THROW(Load(), RelationsNotLoaded);
}

TEST_F(GameplayServiceTest, ANewLoadEndsTheOneBeforeWhereverThatIs)
{
    Serve("Data/Slides/51?locale=ru", R"([{"id": 1, "background": "/a"}, {"id": 2, "background": "/b"}])");
    // Each round lets the first load run one step longer before the second starts, so it is
    // interrupted at every step it has. With frames at 0 the second follows at once. The loop ends
    // when the first load gets done before anyone interrupts it.
    for (int frames = 0;; ++frames) {
        const auto first = gameplay.LoadStory({});
        for (int i = 0; i < frames; ++i) {
            WaitUntilIdle();
            loop.Step();
        }
        if (first.IsDone())
            break;
        EXPECT_TRUE(Load()) << frames;
        EXPECT_THROW(Wait(first), Cancelled) << frames;
        // Both slides of the second load, with nothing lost or doubled by the first.
        EXPECT_EQ(open.slides->size(), 2) << frames;
    }
}

TEST_F(GameplayServiceTest, ARequiredUpdateEndsTheLoad)
{
    const auto loading = gameplay.LoadStory({});
    signalBus.Fire(NeedUpdateSignal());
    EXPECT_THROW(Wait(loading), Cancelled);
    // An ended load must not go on watching the connection, or it would warn here. Afterwards a
    // new load works as usual.
    network.OnlineModeChanged();
    EXPECT_THAT(network.warnings, IsEmpty());
    EXPECT_TRUE(Load());
}

TEST_F(GameplayServiceTest, FindsTheLastChapters)
{
    ASSERT_TRUE(Load());
    // The last chapter of the story counts even if it isn't released.
    EXPECT_EQ(GetLastChapter(open.chapters)->id, 53);
    // 51 is the only chapter with season 7, so it ends that season. While the season isn't
    // finished it has no last chapter, and the answer is null. Each call is given a fresh copy, so
    // the change in between reaches only the second.
    SeasonModel season({.id = 7, .is_finished = true});
    EXPECT_EQ(GetLastChapterOfSeason(open.chapters, std::make_shared<SeasonModel>(season))->id, 51);
    season.IsFinished = false;
    EXPECT_EQ(GetLastChapterOfSeason(open.chapters, std::make_shared<SeasonModel>(season)), nullptr);
}

} // namespace
