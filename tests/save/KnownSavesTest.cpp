/*
 * Checks what a device asks of the server, and what it sends, when it already has copies of the
 * saves. The constructor begins slots 1 and 2 of story 7 and slot 1 of story 8 on the phone, names
 * each hero Anna, ends the game and clears the list of calls, so a test counts none of these.
 * HeroName tells what a device shows and SavedName what the server holds; several tests let the
 * tablet change the server in between and compare the two.
 */
#include "tests/save/SaveWorld.h"

using namespace Code;
using namespace testing;

namespace {

// A player has begun two stories, the first one in two slots. What the device knows of them isn't asked again, and
// never taken for what the server has now.
struct KnownSavesTest : Test, SaveWorld
{
    KnownSavesTest()
    {
        server.PlayerOf("vera").stories[7].ownSlots = 2;
        auto& run = Play(phone);
        for (const StorySlot slot : {StorySlot{7, 1}, {7, 2}, {8, 1}}) {
            Wait(Slots(run).LoadSlotsAsync(slot.StoryId, SlotsLoadingMode::Default));
            Wait(Slots(run).SelectSlotModelView(slot, true));
            Wait(Slots(run).SaveNewChapterAsync(slot, FakeChapters::Make(slot.StoryId, 1), nullptr, 0));
            Wait(Slots(run).SaveHeroNameAsync(slot, "Anna"));
        }
        Pass(10s);
        Kill(phone);
        server.calls.clear();
    }
    static ISlotsService& Slots(GameRun& run) { return run.Get<ISlotsService>(); }
    // As a story is opened to read on in it.
    void Open(GameRun& run, StorySlot slot)
    {
        Wait(Slots(run).PrepareSlot(slot));
        Wait(Slots(run).AddRelationProgressAsync({slot}, {}));
        Wait(Slots(run).SaveStoryAndGameData(slot));
        Wait(Slots(run).LoadUserStoryGameDataAsync(slot));
    }
    // Matches parts of the text, so "load_" counts load_story and load_chapter alike, and "/save"
    // also counts save_story.
    long Count(const QString& call) const
    {
        return std::ranges::count_if(server.calls, [&](const auto& one) { return one.contains(call); });
    }
    QString HeroName(GameRun& run, StorySlot slot)
    {
        const auto save = Slots(run).GetSlotViewModels(slot.StoryId).at(slot.Index)->StoryModel;
        // "unknown" stands for a slot without a save, unlike "", which is a save whose hero has no
        // name.
        return save ? save->GameData->heroName : "unknown";
    }
    QString SavedName(StorySlot slot)
    {
        const auto& save = server.PlayerOf("vera").stories[slot.StoryId].saved[slot.Index].story;
        return Json::Read<StoryGameData>(save["gameData"].Text())->heroName;
    }
};

TEST_F(KnownSavesTest, AStartWithNothingNewAsksForNoSave)
{
    auto& run = Play(phone);
    Pass(1min);
    EXPECT_EQ(Count("load_"), 0);
    EXPECT_EQ(Count("user/save"), 0);
    EXPECT_EQ(HeroName(run, {7, 1}), "Anna");
    EXPECT_EQ(Slots(run).GetChapterPlace({7, 2}, 701).Order, 1);
}

TEST_F(KnownSavesTest, TheMenuWaitsForNoSaveAndWhatWasReadElsewhereComesBehindIt)
{
    auto& other = Play(tablet); // which knows nothing
    std::vector<int> learned;
    const auto learning = Slots(other).StoryLearned.Subscribe([&](int story) { learned.push_back(story); });
    Pass(10s);
    EXPECT_THAT(learned, UnorderedElementsAre(7, 8));
    // One for each slot that was begun: two of story 7 and one of story 8.
    EXPECT_EQ(Count("load_story"), 3);
    Open(other, {8, 1});
    Wait(Slots(other).SaveLastChapterAsync({8, 1}, FakeChapters::Make(8, 1), 9));
    Pass(10s);

    server.calls.clear();
    server.fate = [](const RequestData& call) { return call.Url.contains("load_") ? Fate::Lost : Fate::Answered; };
    Start(phone);
    LogIn(phone, "vera");
    Wait(OpenMenu(*phone.run, stories), 1s);
    // The list of progress isn't among the lost calls, so the phone knows that the chapter is
    // done, while its copy of the save says otherwise until the loads are answered.
    EXPECT_TRUE(Slots(*phone.run).IsChapterDone({8, 1}, 801));
    EXPECT_FALSE(Slots(*phone.run).GetChapterPlace({8, 1}, 801).IsDone);
    server.fate = [](const auto&) { return Fate::Answered; };
    Pass(10s);
    EXPECT_TRUE(Slots(*phone.run).GetChapterPlace({8, 1}, 801).IsDone);
    EXPECT_EQ(Count("load_story/7"), 0);
}

// Who goes while the server answers leaves nothing to whoever comes.
TEST_F(KnownSavesTest, NobodyIsShownWhatAnotherPlayerHasBegun)
{
    auto& run = Play(phone);
    Pass(10s);
    server.wayBack = 4s;
    Forget(OrLogged(run.Get<ISaverService>().UpdateSaveData()));
    Pass(1s);
    run.LogOut();
    LogIn(phone, "olga");
    // The answer for vera needs 4s and 1s has passed, so it is due 3s into this wait, when olga is
    // already logged in.
    Pass(5s);
    Wait(OpenMenu(run, stories));
    EXPECT_EQ(Slots(run).GetLastChapter({7, 1}), 0);
}

// Names and clothes change without the list of all slots.
TEST_F(KnownSavesTest, AChangeToAKnownSaveIsMadeToWhatTheServerHasByNow)
{
    auto& other = Play(tablet);
    Open(other, {7, 1});
    Wait(Slots(other).SaveHeroNameAsync({7, 1}, "Maria"));
    Pass(10s);
    auto& run = Play(phone);
    EXPECT_EQ(HeroName(run, {7, 1}), "Anna");
    // The phone's copy still says Anna, so sending that copy whole along with the makeup would
    // undo Maria.
    Slots(run).SetMakeupData({7, 1}, {.CurrentId = 4});
    Wait(Slots(run).SaveStoryAndGameData({7, 1}));
    EXPECT_EQ(SavedName({7, 1}), "Maria");
    EXPECT_EQ(HeroName(run, {7, 1}), "Maria");
}

TEST_F(KnownSavesTest, AStoryOpensWithWhatTheServerHasAndAsksForEachThingOnce)
{
    auto& other = Play(tablet);
    Open(other, {7, 2});
    Wait(Slots(other).SaveHeroNameAsync({7, 2}, "Maria"));
    Pass(10s);
    auto& run = Play(phone);
    server.calls.clear();
    // Not awaited, so the page and the opening both want slot 2 at the same time. Two load_story
    // calls then mean one for each slot of the story.
    const auto page = Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::Default);
    Open(run, {7, 2});
    EXPECT_EQ(HeroName(run, {7, 2}), "Maria");
    Wait(page);
    EXPECT_EQ(Count("load_story"), 2);
    EXPECT_EQ(Count("load_chapter"), 2);
    EXPECT_EQ(Count("user/get") + Count("stories_progress"), 0) << "the menu has just asked";
    // Open goes through SaveStoryAndGameData, but with nothing changed no save is sent.
    EXPECT_EQ(Count("/save"), 0);
}

TEST_F(KnownSavesTest, WhoReadsWaitsForNoQuestionThatNobodyWaitsFor)
{
    server.wayBack = 1s;
    auto& run = Play(tablet);
    Pass(500ms); // the first question of the others is on its way
    const auto begun = loop.RealTime();
    Wait(Slots(run).PrepareSlot({7, 2}));
    // Standing behind the running question would take its last 0.5s and then 1s for another
    // answer, which makes 1.5s and not less.
    EXPECT_LT(loop.RealTime() - begun, 1.5s);
}

TEST_F(KnownSavesTest, ASlotThatWasGivenUpElsewhereDoesntComeBack)
{
    auto& run = Play(phone);
    // Removed on the server directly. The phone still has its copy and must not send it back as
    // something unsaved.
    server.PlayerOf("vera").stories[7].saved.erase(2);
    Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::ClearCache));
    Pass(1min);
    EXPECT_FALSE(server.PlayerOf("vera").stories[7].saved.contains(2));
    EXPECT_EQ(HeroName(run, {7, 2}), "");
}

// The page shows the device's copies, which can be chosen while the server still tells what it has.
TEST_F(KnownSavesTest, ASlotThatIsChosenAtOnceHasWhatWasChangedElsewhere)
{
    // Answers take 2s, so at 0s and 1s the choice is made before the page's first answer, and at
    // 3s after it.
    for (const auto delay : {0s, 1s, 3s}) {
        SCOPED_TRACE(delay.count());
        auto& other = Play(tablet);
        Open(other, {7, 1});
        Wait(Slots(other).SaveHeroNameAsync({7, 1}, "Olga"));
        // Leaves slot 2 active on the server, so the phone's choice of slot 1 has something to
        // change.
        Wait(Slots(other).SelectSlotModelView({7, 2}, true));
        Pass(10s);
        Kill(tablet);
        auto& run = Play(phone);
        Pass(10s);
        server.wayBack = 2s;
        const auto page = Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::Default);
        Pass(delay);
        const auto choice = Slots(run).SelectSlotModelView({7, 1}, true);
        Pass(1min);
        server.wayBack = 0s;
        EXPECT_TRUE(page.IsDone() && choice.IsDone());
        EXPECT_EQ(SavedName({7, 1}), "Olga");
        EXPECT_EQ(SavedName({7, 2}), "Anna");
        EXPECT_EQ(HeroName(run, {7, 1}), "Olga");
        EXPECT_EQ(Slots(run).GetActiveSlot(7).Index, 1);
        EXPECT_EQ(server.PlayerOf("vera").stories[7].activeSlot, 1);
        Kill(phone);
    }
}

TEST_F(KnownSavesTest, NoListIsNeverAnEmptyOne)
{
    for (const auto fate : {Fate::Null, Fate::Empty}) {
        // This start gets a proper list. Only the next one gets the Null or Empty one, and has to
        // go on with the chapters known before.
        Play(phone);
        Kill(phone);
        server.fate = [=](const RequestData& call) {
            return call.Url.contains("stories_progress") ? fate : Fate::Answered;
        };
        auto& run = Play(phone);
        EXPECT_EQ(Slots(run).GetLastChapter({7, 2}), 701);
        EXPECT_EQ(Slots(run).GetLastChapter({8, 1}), 801);
        server.fate = [](const auto&) { return Fate::Answered; };
        Open(run, {7, 2});
        EXPECT_EQ(HeroName(run, {7, 2}), "Anna");
        Kill(phone);
    }
}

} // namespace
