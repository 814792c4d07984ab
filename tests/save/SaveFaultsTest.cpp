/*
 * Plays whole runs of the game on a phone and a tablet against a server in the same process, and
 * compares what the server and the next run hold after trouble. A test usually reads something,
 * sets a fate for the server's calls or retells its answers, goes on playing, and then lets all be
 * well and time pass. Both devices share that server and one clock, which Pass and Wait move on.
 * The fixture's helpers either act through a run or look straight into the server's data, so a
 * wrong save can't hide behind what the game has in memory.
 */
#include "save/ChapterSaves.h"
#include "save/SaveLanes.h"
#include "tests/save/SaveWorld.h"
#include "tests/support/FullDisk.h"

using namespace Code;
using namespace testing;

namespace {

// Each of these once cost a player something.
struct SaveFaultsTest : Test, SaveWorld
{
    static ISlotsService& Slots(GameRun& run) { return run.Get<ISlotsService>(); }

    // The game starts and opens a story.
    GameRun& Read(Device& device, int story = 7, const QString& player = "vera")
    {
        auto& run = Play(device, player);
        // HeroName and the tests look into the view models that this load fills, so it is waited
        // for before the run is handed out.
        Wait(Slots(run).LoadSlotsAsync(story, SlotsLoadingMode::Default));
        return run;
    }
    // Starts without the menu: nothing of the slots is in memory.
    GameRun& Wake(Device& device)
    {
        auto& run = Start(device);
        LogIn(device, "vera");
        // This reads the player's global data but loads no slots, so a later write to a slot has
        // to fetch that slot first.
        Wait(run.Get<ISaverService>().UpdateSaveData());
        return run;
    }
    // As Anna in the first one, as Maria in the second.
    GameRun& ReadInTwoSlots()
    {
        auto& run = Read(phone);
        Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
        Name(run, "Anna");
        // The slot is granted on the server behind the game's back. The load after it has to clear
        // the cache, or the game could go by the slots it already knows.
        server.PlayerOf("vera").stories[7].ownSlots = 2;
        Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::ClearCache));
        Name(run, "Maria", 2);
        return run;
    }
    // To go on reading.
    void Open(GameRun& run)
    {
        // The points are loaded after the slot and before the save, and each step is waited for,
        // so what is saved rests on what was read.
        Wait(Slots(run).PrepareSlot({7, 1}));
        Wait(Slots(run).AddRelationProgressAsync({{7, 1}}, {}));
        Wait(Slots(run).SaveStoryAndGameData({7, 1}));
    }
    void Name(GameRun& run, const QString& name, int slot = 1) { Wait(Slots(run).SaveHeroNameAsync({7, slot}, name)); }
    QString HeroName(GameRun& run, int slot = 1)
    {
        // The models are kept by the number of the slot, counted from 1, not by position.
        // StoryModel is empty for a slot that couldn't be read, so this is for slots that were.
        return Slots(run).GetSlotViewModels(7).at(slot)->StoryModel->GameData->heroName;
    }

    // What the server has.
    QString whose = "vera";
    // A reference into the server's own data: some tests spoil or put back a save through it.
    Devserver::Slot& Saved(int slot = 1) { return server.PlayerOf(whose).stories[7].saved[slot]; }
    // The game data lies in the save as a text which is JSON itself, so it is parsed a second time
    // here.
    StoryGameData SavedData(int slot = 1) { return *Json::Read<StoryGameData>(Saved(slot).story["gameData"].Text()); }
    int SavedPoints(int chapterId)
    {
        // Character 5 is the one to whom Earn gives points. A chapter without an entry for them
        // counts as 0, but a chapter that the server doesn't have makes at() throw. The ids join
        // story and order: Make(7, 1) is 701, Make(8, 1) is 801.
        const auto data = Json::Read<ChapterGameData>(Saved().chapters.at(chapterId)["gameData"].Text());
        return data->RelationProgress->contains(5) ? data->RelationProgress->at(5).Points : 0;
    }
    UserGameData SavedGlobals() { return *Json::Read<UserGameData>(server.PlayerOf(whose).gameData); }

    // All calls whose address contains the word meet that fate.
    void Let(const QString& word, Fate fate, int times = 1'000'000)
    {
        // The count lives in the lambda's own copy, hence mutable. It is looked at after the word,
        // so other calls don't use it up: with times = 1 the first call that matches meets the
        // fate and the next one is answered.
        server.fate = [=](const RequestData& call) mutable {
            return call.Url.contains(word) && times-- > 0 ? fate : Fate::Answered;
        };
    }
    // The server holds one fate function at a time, so this replaces whatever was set before.
    void LetAllBeWell() { Let("", Fate::Answered); }
    long Count(const QString& call) const
    {
        // Compares the beginning of the call, while Let finds its word anywhere in the address.
        // Calls pile up until a test clears them.
        return std::ranges::count_if(server.calls, [&](const auto& one) { return one.startsWith(call); });
    }
    static Task<> Earn(GameRun& run, int slide)
    {
        const auto chapter = FakeChapters::Make(7, 1);
        // Each call adds one point, also at a slide that gave one before. The points on the server
        // therefore tell how many calls have counted: after slides 4 and 8 there are 2, and a 1
        // means that one was lost or written over.
        co_await Slots(run).ApplyRelationOperationToCharacterAsync(
            {7, 1}, chapter, slide, 5, "Friend", 1, RelationOperation::Add, false, nullptr);
        co_await Slots(run).SaveCurrentChapterAsync({7, 1}, chapter, slide);
    }
    void ReadOnTabletDuringABreak(GameRun& run)
    {
        // The server gets well while the phone is in the background. So the tablet's point at
        // slide 8 is saved first, and whatever the phone still had under way meets a good server
        // after the break, with 20 seconds to do harm.
        run.GoToBackground();
        LetAllBeWell();
        auto& other = Read(tablet);
        Wait(Slots(other).AddRelationProgressAsync({{7, 1}}, {}));
        Wait(Earn(other, 8));
        run.ComeBack();
        Pass(20s);
    }
};

TEST_F(SaveFaultsTest, ARefreshNeverEmptiesTheWardrobe)
{
    auto& run = Read(phone);
    Slots(run).SetCostumesData({7, 1}, {{.CurrentCostumeId = 3}});
    Wait(Slots(run).SaveStoryAndGameData({7, 1}));

    // The answer is still on its way while the player goes on dressing.
    Let("user/get", Fate::Late);
    const auto refresh = run.Get<ISaverService>().UpdateSaveData();
    Pass(5s);
    EXPECT_EQ(Slots(run).GetSaveCostumes({7, 1}, false)->CurrentCostumeId, 3);
    // Set between the question and its answer, so the answer can't know of it. Taking the answer
    // over as a whole would lose makeup 4 before the save has sent it.
    Slots(run).SetMakeupData({7, 1}, {.CurrentId = 4});
    const auto saving = run.Get<ISaverService>().SaveGameData();
    Wait(refresh);
    EXPECT_EQ(Slots(run).GetSaveMakeup({7, 1}, false)->CurrentId, 4) << "wasn't saved yet when the answer came";
    Wait(saving);
    EXPECT_EQ(SavedGlobals().savedCostumes[7]->CurrentCostumeId, 3);
    EXPECT_EQ(SavedGlobals().savedMakeup[7]->CurrentId, 4);
}

TEST_F(SaveFaultsTest, NothingIsWrittenOverBeforeItHasBeenRead)
{
    Slots(Read(phone)).SetCostumesData({7, 1}, {{.CurrentCostumeId = 3}});
    Wait(phone.run->Get<ISaverService>().SaveGameData());
    // The tablet is started without loading anything, so the save of the flags is the first that
    // touches the global data. They are written as one piece: without reading them first, the
    // phone's costume would be gone.
    auto& run = Start(tablet);
    LogIn(tablet, "vera");
    Wait(run.Get<ISaverService>().SaveStoryFlagsData(7, {.ChoosesHintsEnabled = false}));
    EXPECT_EQ(SavedGlobals().savedCostumes[7]->CurrentCostumeId, 3);
    EXPECT_FALSE(SavedGlobals().storyFlags[7]->ChoosesHintsEnabled);
}

TEST_F(SaveFaultsTest, AStoryOfWhichNothingIsHeardIsNoNewOne)
{
    Play(phone);
    Name(Read(tablet), "Anna");
    // The phone looked at its menu before the story was begun. Even the default load has to ask
    // the server here, not take the story for a new one.
    Wait(Slots(*phone.run).LoadSlotsAsync(7, SlotsLoadingMode::Default));
    EXPECT_EQ(HeroName(*phone.run), "Anna") << "begun on the tablet after the phone had looked";

    for (const auto fate : {Fate::Garbled, Fate::Refused}) {
        Let("stories_progress", fate);
        // An answer that can't be understood is an error and not an empty story: the load throws,
        // the slot in memory stays open and the server's name is untouched.
        EXPECT_ANY_THROW(Wait(Slots(*phone.run).LoadSlotsAsync(7, SlotsLoadingMode::ClearCache)));
        EXPECT_EQ(Slots(*phone.run).GetOpenSlotsCount(7), 1);
        EXPECT_EQ(SavedData().heroName, "Anna");
    }
}

TEST_F(SaveFaultsTest, AnEmptyAnswerEmptiesNothing)
{
    auto& run = Read(phone);
    Name(run, "Anna");
    Slots(run).SetCostumesData({7, 1}, {{.CurrentCostumeId = 3}});
    Wait(Slots(run).SaveStoryAndGameData({7, 1}));
    // One empty answer, then the server is well again. If the load took it for a story without a
    // save, a fresh slot could go out over the name.
    Let("stories_progress", Fate::Empty, 1);
    Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::ClearCache));
    EXPECT_EQ(SavedData().heroName, "Anna");

    Let("user/get", Fate::Empty, 1);
    Wait(run.Get<ISaverService>().UpdateSaveData());
    // This save sends the global data as a whole, so it would bring to light a costume that the
    // empty answer had taken from memory.
    Wait(run.Get<ISaverService>().SaveStoryFlagsData(7, {.ChoosesHintsEnabled = false}));
    EXPECT_EQ(SavedGlobals().savedCostumes[7]->CurrentCostumeId, 3);
}

TEST_F(SaveFaultsTest, OneWrongAnswerTakesNothingFromAReader)
{
    // Five calls with three fates each. The slash keeps "load_chapter/" from matching
    // load_chapter_by_id, so the two ways of reading a chapter are spoilt separately.
    for (const auto* const call : {"stories_progress", "user/get", "load_story", "load_chapter/", "load_chapter_by_id"})
        for (const auto fate : {Fate::Garbled, Fate::Empty, Fate::Null}) {
            // A player for each pair, so that no case starts from the saves of the one before.
            const auto player = QString("%1 %2").arg(call).arg(int(fate));
            SCOPED_TRACE(player.toStdString());
            auto& run = Read(phone, 7, player);
            Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
            Name(run, "Anna");
            Wait(Earn(run, 8));
            Pass(10s);
            Kill(phone);
            Kill(tablet); // it has nothing of its own to go by
            Let(call, fate, 1);
            auto& next = Read(tablet, 7, player);
            Wait(Slots(next).AddRelationProgressAsync({{7, 1}}, {}));
            EXPECT_EQ(HeroName(next), "Anna");
            // Slide 8 and one point come from the single Earn on the phone. The tablet can know
            // them from the server alone, though one of its answers was wrong.
            EXPECT_EQ(Slots(next).GetLastSavedSlide({7, 1}, 701), 8);
            EXPECT_EQ(next.Get<IRelationController>().GetRelationsWithCharacter(701, 5), 1);
            Pass(10s);
            // Once more, now with the story open and in memory: the wrong answer may meet the save
            // itself, which still has to be taken.
            Let(call, fate, 1);
            const auto last = FakeChapters::Make(7, 1);
            EXPECT_EQ(Wait(Slots(next).SaveLastChapterAsync({7, 1}, last, 9)), ChapterSaveResult::Taken);
        }
}

// Says which answer is spoilt and what is put into it. Spoil carries it out.
struct WrongAnswer
{
    const char* call;
    const char* member; // of the answer, or of its game data; none: of all there is nothing else
    Json::Value value;
};

// Googletest finds this by its signature when it prints the type. The text also becomes part of
// the player's name, so two entries that print alike would share one player's saves.
void PrintTo(const WrongAnswer& answer, std::ostream* to)
{
    *to << answer.call << ' ' << answer.member << ' ' << Json::Write(answer.value).toStdString();
}

// Replaces the whole answer, one member of it, or one member within its game data, depending on
// how deep the name goes.
QByteArray Spoil(const QByteArray& answer, const QString& member, const Json::Value& value)
{
    if (member.isEmpty())
        return Json::Write(value);
    auto all = Json::Read<Json::Value>(answer).value_or(nullptr);
    // Unreadable text has become null above, and an answer without content has no members to
    // spoil, so both go on as they came.
    if (all.IsNull())
        return answer;
    // The point at the end matters: plain "gameData" replaces the whole text here, while
    // "gameData.heroName" goes on to the part below.
    if (!member.startsWith("gameData."))
        return Json::Write(all.Set(member, value));
    // The inner JSON is opened, changed and put back as text, the way the game expects it.
    // section('.', 1) keeps what follows the first point, so "gameData.heroName" becomes
    // "heroName". The inner text has to be readable for this.
    auto data = *Json::Read<Json::Value>(all["gameData"].Text());
    data.Set(member.section('.', 1), value);
    return Json::Write(all.Set("gameData", QString(Json::Write(data))));
}

// For a minute. Then the server has what it had, and what was read, put on and switched meanwhile.
TEST_F(SaveFaultsTest, AServerThatAnswersWronglyForAWhileCostsNobodyASave)
{
    // The wrong chapter ids are of different kinds: 0 and -1 are no chapters, 801 belongs to
    // another story, and 702 is of the right story but not the chapter that is read.
    const WrongAnswer answers[] = {
        {"user/get", "", nullptr},
        {"user/get", "", Json::Value::Object()},
        {"user/get", "gameData", ""},
        {"user/get", "gameData", "{}"},
        {"user/get", "gameData.savedCostumes", nullptr},
        {"load_story", "", nullptr},
        {"load_story", "gameData", "{}"},
        {"load_story", "gameData", "null"},
        {"load_story", "gameData.heroName", nullptr},
        {"load_chapter/", "", nullptr},
        {"load_chapter/", "chapterID", 0},
        {"load_chapter/", "chapterID", -1},
        {"load_chapter/", "chapterID", 801},
        {"load_chapter/", "chapterID", 702},
        {"load_chapter/", "gameData", ""},
        {"load_chapter/", "gameData", "{}"},
        {"load_chapter/", "gameData", R"({"RelationProgress":{}})"},
        {"load_chapter_by_id", "", nullptr},
        {"load_chapter_by_id", "gameData", "{}"},
        {"stories_progress", "", *Json::Read<Json::Value>(QByteArray(R"({"slots":{}})"))},
    };
    // In the order in which a player comes to them. The order counts: up to Story the slot has yet
    // to be opened, which is asked with <= below.
    enum Moment
    {
        Start,
        Menu,
        Story,
        Chapter,
        Return
    };
    const auto chapter = FakeChapters::Make(7, 1);
    for (const auto& answer : answers)
        for (const int moment : {Start, Menu, Story, Chapter, Return}) {
            // Twenty answers at five moments make a hundred players, each beginning with nothing.
            whose = QString("%1 at %2").arg(QString::fromStdString(testing::PrintToString(answer))).arg(moment);
            SCOPED_TRACE(whose.toStdString());
            Kill(phone), Kill(tablet);
            // A pointer, because the run is another one after the restart in the case Start.
            auto* run = &Read(phone, 7, whose);
            Wait(Slots(*run).SaveNewChapterAsync({7, 1}, chapter, nullptr, 0));
            Name(*run, "Anna");
            // Story 8 isn't opened here. Its costume shows whether the saves of other stories
            // outlive a wrong answer about the global data.
            Slots(*run).SetCostumesData({8, 1}, {{.IncludedCostumes = {{{801, {3}}}}}});
            Slots(*run).SetMakeupData({7, 1}, {.CurrentId = 4});
            Wait(Slots(*run).SaveStoryAndGameData({7, 1}));
            Wait(Earn(*run, 4));
            Pass(15s);

            // What the moment needs is done before the answers turn wrong, and the rest after it.
            // So the start, or the return from the break, meets wrong answers from its first call
            // on.
            if (moment == Start)
                Kill(phone);
            if (moment == Return)
                run->GoToBackground();
            // The server does what it is asked and keeps its data. What it tells is all that
            // changes.
            server.retold = [&](const RequestData& call, const QByteArray& told) {
                return call.Url.contains(answer.call) ? Spoil(told, answer.member, answer.value) : told;
            };
            if (moment == Start)
                run = &Play(phone, whose);
            if (moment == Return)
                run->ComeBack();
            if (moment == Menu)
                Wait(OpenMenu(*run, stories));
            // At Chapter and Return the story is open already, and reading goes on with what is in
            // memory.
            if (moment <= Story)
                Open(*run);
            Wait(Earn(*run, 8));
            Wait(run->Get<ISaverService>().SaveStoryFlagsData(7, {.ChoosesHintsEnabled = false}));
            // Put on while the answers are wrong. Makeup 4 was saved before, so together they show
            // that neither the old nor the new is lost.
            Slots(*run).SetAppearancesData({7, 1}, {.CurrentId = 5});
            Wait(Slots(*run).SaveStoryAndGameData({7, 1}));
            // One minute with wrong answers and one with right ones, in which whatever was held
            // back can go out.
            Pass(1min);
            server.retold = [](const auto&, auto told) { return told; };
            Pass(1min);

            // One point from slide 4 before the trouble and one from slide 8 during it.
            EXPECT_EQ(SavedPoints(701), 2);
            EXPECT_EQ(SavedData().heroName, "Anna");
            EXPECT_EQ(SavedData().currentMakeupId, 4);
            EXPECT_EQ(SavedData().currentAppearanceId, 5);
            EXPECT_TRUE(SavedGlobals().savedCostumes.contains(8));
            EXPECT_FALSE(SavedGlobals().storyFlags[7]->ChoosesHintsEnabled);
            // The server's state has to be recognised as this game's own: a reading from elsewhere
            // would give another result than Taken.
            EXPECT_EQ(Wait(Slots(*run).SaveCurrentChapterAsync({7, 1}, chapter, 9)), ChapterSaveResult::Taken);
        }
}

TEST_F(SaveFaultsTest, NorDoesOneThatTellsOfAChapterWhichWasReadBefore)
{
    const auto first = FakeChapters::Make(7, 1), second = FakeChapters::Make(7, 2);
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, first, nullptr, 0));
    Wait(Earn(run, 4));
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, second, first, 0));
    Wait(Slots(run).SaveCurrentChapterAsync({7, 1}, second, 5));
    Kill(phone);
    // Whatever chapter is asked for, the server tells of the first one, though the second has been
    // begun. Taken at its word, it would set the reader back.
    server.retold = [this](const RequestData& call, const QByteArray& told) {
        return call.Url.contains("load_chapter/") ? Json::Write(Saved().chapters.at(701)) : told;
    };
    auto& next = Read(phone);
    Open(next);
    // Slide 5 of the second chapter is still known to the phone itself.
    EXPECT_EQ(Slots(next).GetLastSavedSlide({7, 1}, 702), 5);
    // Not waited for, since it may not come through while the answers are wrong. What counts is
    // where it lands in the end: in 702, with slide 8.
    Forget(Slots(next).SaveCurrentChapterAsync({7, 1}, second, 8));
    Pass(1min);
    server.retold = [](const auto&, auto told) { return told; };
    Pass(1min);
    EXPECT_EQ(Json::Read<ChapterGameData>(Saved().chapters.at(702)["gameData"].Text())->LastSlideId, 8);
}

TEST_F(SaveFaultsTest, NorIsADevicesOlderCopyWrittenOverWhatAnotherHasSavedSince)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Name(run, "Anna");
    Wait(run.Get<ISaverService>().SaveStoryFlagsData(7, {.ChoosesHintsEnabled = false}));
    Wait(Earn(run, 4));
    Kill(phone);
    // The phone's copy stays at one point and the first name, while the tablet goes on to three
    // points and another name.
    auto& other = Read(tablet);
    Open(other);
    Name(other, "Maria");
    Slots(other).SetCostumesData({7, 1}, {{.IncludedCostumes = {{{701, {3}}}}}});
    Wait(Slots(other).SaveStoryAndGameData({7, 1}));
    Wait(Earn(other, 8)), Wait(Earn(other, 12));
    Pass(15s);

    // Now the server tells nothing of all this: no chapter, and saves with empty game data. The
    // phone has its older copy to go by and has to keep from sending it as the newest.
    server.retold = [](const RequestData& call, const QByteArray& told) {
        const bool isSave = call.Url.contains("user/get") || call.Url.contains("load_story");
        return call.Url.contains("load_chapter/") ? "null" : isSave ? Spoil(told, "gameData", "{}") : told;
    };
    auto& next = Read(phone);
    Open(next);
    Slots(next).SetMakeupData({7, 1}, {.CurrentId = 4, .Purchased = {{4}}});
    Wait(Slots(next).SaveStoryAndGameData({7, 1}));
    Wait(Earn(next, 8));
    Pass(1min);
    server.retold = [](const auto&, auto told) { return told; };
    Pass(1min);
    // Three from the tablet's line: 1 + 2. The phone's own count, 1 + 1 after its Earn, would have
    // been 2 and has to give way.
    EXPECT_EQ(SavedPoints(701), 3);
    EXPECT_EQ(SavedData().heroName, "Maria");
    EXPECT_EQ(SavedData().currentMakeupId, 0) << "it was put on in a reading that is void";
    // What was bought counts in whichever reading it was, while what was put on belongs to the
    // reading that is given up.
    EXPECT_THAT(*SavedGlobals().savedMakeup[7]->Purchased, ElementsAre(4));
    EXPECT_TRUE(SavedGlobals().savedCostumes.contains(7));
    EXPECT_TRUE(SavedGlobals().savedMakeup.contains(7));
}

TEST_F(SaveFaultsTest, WhatIsPutOnWhileTheServerTalksNonsenseIsSentOnceItDoesntAnyMore)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Wait(Slots(run).SaveStoryAndGameData({7, 1}));
    Pass(15s);
    Let("load_story", Fate::Empty);
    // Nothing else is saved after this, so makeup 4 reaches the server only if the game itself
    // tries again once the answers are good.
    Slots(run).SetMakeupData({7, 1}, {.CurrentId = 4});
    Wait(Settled(Slots(run).SaveStoryAndGameData({7, 1})));
    LetAllBeWell();
    Pass(1min);
    EXPECT_EQ(SavedData().currentMakeupId, 4);
}

TEST_F(SaveFaultsTest, WhoBeginsAnewOnAnotherDeviceStandsWhereTheyAreThere)
{
    using Ids = std::vector<int>; // of chapters, as the studio orders them that day
    // First what the phone reads, then what the tablet reads after a restart. In the last case 703
    // comes before 702, so the highest id isn't the last chapter there.
    const std::pair<Ids, Ids> cases[] = {
        {{701, 702, 703}, {701}}, {{701, 702, 703}, {701, 702}}, {{701, 702}, {702}}, {{701, 702, 703}, {703, 702}}};
    const auto read = [this](GameRun& run, const Ids& ids) {
        Shared<ChapterModel> before;
        for (const int id : ids) {
            // The order is the place in the list and not taken from the id: in {703, 702} the
            // first gets order 1 and 702 gets order 2.
            const int order = before ? before->order + 1 : 1;
            const auto chapter =
                std::make_shared<ChapterModel>(ChapterDto{.id = id, .order = order, .enabled = true}, nullptr);
            // Hands over the chapter before and remembers this one for the next round. The first
            // chapter gets null, as nothing precedes it.
            Wait(Slots(run).SaveNewChapterAsync({7, 1}, chapter, std::exchange(before, chapter), 0));
            Wait(Slots(run).SaveCurrentChapterAsync({7, 1}, chapter, order));
        }
    };
    for (const auto& [here, there] : cases) {
        whose = QString("%1 %2 %3").arg(here.size()).arg(there.size()).arg(there.back());
        SCOPED_TRACE(whose.toStdString());
        Kill(phone), Kill(tablet);
        auto& run = Read(phone, 7, whose);
        read(run, here);
        Pass(10s);
        auto& other = Read(tablet, 7, whose);
        // After this the phone's longer list is out of date, though it holds more chapters than
        // the tablet's new one.
        Wait(other.Get<IResetProgressService>().ResetStoryProgress({7, 1}));
        read(other, there);
        Pass(10s);
        Open(run);
        // For {701, 702, 703} here and {701} there this is 701: the later beginning wins over the
        // further reading.
        EXPECT_EQ(Slots(run).GetLastChapter({7, 1}), there.back());
    }
}

TEST_F(SaveFaultsTest, WhatOnePlayerLeftWaitsForThemAndIsNobodyElses)
{
    auto& run = Read(phone);
    Let("", Fate::Lost);
    const auto naming = Slots(run).SaveHeroNameAsync({7, 1}, "Vera's");
    // Stays on the device, and the name can't get out either, so both have to wait there for their
    // owner.
    Slots(run).SaveSlide({7, 1}, 701, 3, {});
    run.LogOut();
    phone.run->queue.isAsleep = true; // the network is gone for good
    Kill(phone);
    LetAllBeWell();

    Read(phone, 7, "olga");
    EXPECT_EQ(HeroName(*phone.run), "");
    // -1 stands for no saved slide. The next player on the same device sees nothing of what was
    // left.
    EXPECT_EQ(Slots(*phone.run).GetLastSavedSlide({7, 1}, 701), -1);
    phone.run->LogOut();
    EXPECT_TRUE(Slots(*phone.run).GetSlotViewModels(7).empty());

    LogIn(phone, "vera");
    Wait(OpenMenu(*phone.run, stories));
    // After the owner's return the name is there before the server has it. The second that passes
    // below is for sending it.
    EXPECT_EQ(HeroName(*phone.run), "Vera's");
    EXPECT_EQ(Slots(*phone.run).GetLastSavedSlide({7, 1}, 701), 3);
    Pass(1s);
    EXPECT_EQ(SavedData().heroName, "Vera's");
}

TEST_F(SaveFaultsTest, WhoComesDuringAnothersPurchaseBuysTheirOwn)
{
    for (const auto* player : {"vera", "olga"})
        server.PlayerOf(player).balance.donuts = 100;
    auto& run = Read(phone);
    run.currency.donuts = 100;
    // Once only: the first purchase uses it up, and the second player's is answered in time.
    Let("buy_save_slot", Fate::Late, 1);
    const auto verasPurchase = Slots(run).BuySlotAsync(7, 30);
    Pass(1s);

    run.LogOut();
    LogIn(phone, "olga");
    Wait(OpenMenu(run, stories));
    Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::Default));
    // The purchase that is still open belongs to the player who left. It must neither be handed to
    // this one as theirs nor keep them waiting.
    EXPECT_EQ(Wait(Slots(run).BuySlotAsync(7, 30), 20s), SlotPurchaseResult::HardCurrencyPurchase);
    Wait(Slots(run).SelectSlotModelView({7, 2}, true));
    Name(run, "Olga's", 2);
    Pass(1min); // Vera's answer comes
    // Each has paid once: 100 - 30 = 70. The late answer changes nothing in the slot of whoever
    // plays now.
    for (const auto* player : {"vera", "olga"})
        EXPECT_EQ(server.PlayerOf(player).balance.donuts, 70) << player;
    EXPECT_EQ(HeroName(run, 2), "Olga's");
}

TEST_F(SaveFaultsTest, ASlotOfWhichTheServerDoesntTellYetIsNotPaidAgain)
{
    auto& run = Read(phone);
    server.PlayerOf("vera").balance.donuts = run.currency.donuts = 200;
    // Keeps the first list of slots it sees and tells that one again and again, so the slot that
    // is bought stays invisible. mutable lets the lambda keep it between calls.
    server.retold = [older = QByteArray()](const RequestData& call, const QByteArray& told) mutable {
        if (!call.Url.contains("stories_progress"))
            return told;
        return older.isEmpty() ? older = told : older;
    };
    // The first tap pays, 200 - 30 = 170. As the slot doesn't appear, the game can't know how it
    // went, and the further taps have to ask and not pay again.
    for (int taps = 0; taps < 3; ++taps)
        EXPECT_EQ(Wait(Slots(run).BuySlotAsync(7, 30)), SlotPurchaseResult::Unknown);
    EXPECT_EQ(server.PlayerOf("vera").balance.donuts, 170);
    server.retold = [](const auto&, auto told) { return told; };
    EXPECT_EQ(Wait(Slots(run).BuySlotAsync(7, 30)), SlotPurchaseResult::None) << "it is there";
    EXPECT_EQ(server.PlayerOf("vera").balance.donuts, 170);
}

TEST_F(SaveFaultsTest, ADeletedProfileLeavesNothingOnTheDevice)
{
    Slots(Read(phone)).SaveSlide({7, 1}, 701, 3, {});
    // Captured by reference below, so changing this variable later changes the fate without a new
    // function.
    auto answer = Fate::Garbled;
    // All but the deletion gets lost, so the name and the slide exist on the device alone.
    server.fate = [&](const RequestData& call) { return call.Url.contains("delete") ? answer : Fate::Lost; };
    const auto naming = Slots(*phone.run).SaveHeroNameAsync({7, 1}, "Anna");
    EXPECT_THROW(Wait(phone.run->Get<ISaverService>().DeleteProfile()), SaveError);
    EXPECT_EQ(Slots(*phone.run).GetLastSavedSlide({7, 1}, 701), 3) << "a provider's page isn't the server's yes";
    // An empty answer counts as the server's consent to a deletion, a garbled one doesn't. Only
    // after the consent may the local copy go.
    answer = Fate::Empty;
    Wait(phone.run->Get<ISaverService>().DeleteProfile());
    phone.run->LogOut();
    Kill(phone);
    LetAllBeWell();
    Read(phone);
    // Neither the slide nor the name that was still waiting to be sent has come back.
    EXPECT_EQ(HeroName(*phone.run), "");
    EXPECT_EQ(Slots(*phone.run).GetLastSavedSlide({7, 1}, 701), -1);
}

TEST_F(SaveFaultsTest, AllWhoHoldASlotHoldTheSameOne)
{
    Read(phone);
    Let("", Fate::Lost);
    const auto naming = Slots(*phone.run).SaveHeroNameAsync({7, 1}, "Anna");
    Kill(phone);
    LetAllBeWell();
    auto& run = Read(phone);
    EXPECT_EQ(HeroName(run), "Anna");
    // Taken before the name changes. The check below sees the new name through it, so saving has
    // to change the shared object in place: a fresh one would leave this holder with the old name.
    const auto save = Wait(Slots(run).LoadUserStoryGameDataAsync({7, 1})).Value();
    Name(run, "Maria");
    EXPECT_EQ(save->GameData->heroName, "Maria");
    EXPECT_EQ(SavedData().heroName, "Maria");
}

TEST_F(SaveFaultsTest, ClothesOfAnUnreadSlotDontReplaceTheSlot)
{
    Name(Read(phone), "Anna");
    Kill(phone);
    auto& run = Wake(phone);
    // The slot isn't in memory after Wake. It has to be read before the clothes are put into it,
    // or the save would carry the clothes and no name.
    Wait(Slots(run).SaveChaptersEquippedItemsData({7, 1}, {{{7, {{1, {.CostumeId = 9}}}}}}));
    EXPECT_EQ(SavedData().heroName, "Anna");
    EXPECT_EQ(SavedData().chaptersEquippedItems->Data[7][1].CostumeId, 9);
}

TEST_F(SaveFaultsTest, PointsThatArentInMemoryArentNothing)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Wait(Earn(run, 4));
    Kill(phone);
    auto& next = Wake(phone);
    Let("load_chapter_by_id", Fate::Refused);
    // The points can't be fetched, so the save has to fail. Going on with an empty set would write
    // 0 over the point on the server.
    EXPECT_THROW(Wait(Slots(next).SaveCurrentChapterAsync({7, 1}, FakeChapters::Make(7, 1), 5)), SaveError);
    EXPECT_EQ(SavedPoints(701), 1);
    LetAllBeWell();
    // The same save succeeds once the chapter can be read, and brings the point along.
    EXPECT_EQ(Wait(Slots(next).SaveCurrentChapterAsync({7, 1}, FakeChapters::Make(7, 1), 5)), ChapterSaveResult::Taken);
    EXPECT_EQ(SavedPoints(701), 1);
}

TEST_F(SaveFaultsTest, ANewSlotBeginsWithoutThePointsOfTheOld)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Wait(Earn(run, 4));
    // Another device was cut off while its player chose the second slot.
    server.PlayerOf("vera").stories[7].ownSlots = server.PlayerOf("vera").stories[7].activeSlot = 2;
    Wait(OpenMenu(run, stories));
    Wait(Slots(run).AddRelationProgressAsync({Slots(run).GetActiveSlot(7)}, {}));
    // The controller is asked by chapter and character, not by slot. So the points of the first
    // slot would show up here if loading the second didn't remove them.
    EXPECT_EQ(run.Get<IRelationController>().GetRelationsWithCharacter(701, 5), 0);
}

TEST_F(SaveFaultsTest, NoOlderSaveLandsOverANewer)
{
    auto& run = Read(phone);
    // Three losses for the older name to run into, so the newer one is asked for while the older
    // is still being tried.
    Let("save_story", Fate::Lost, 3);
    const auto first = Slots(run).SaveHeroNameAsync({7, 1}, "Anna");
    Pass(100ms);
    const auto second = Slots(run).SaveHeroNameAsync({7, 1}, "Maria");
    Wait(first), Wait(second);
    Pass(10s);
    EXPECT_EQ(SavedData().heroName, "Maria");

    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    // Asked for back to back. One second has to be enough for both points.
    const auto earned = Earn(run, 4), more = Earn(run, 8);
    Pass(1s);
    EXPECT_EQ(SavedPoints(701), 2) << "the second doesn't wait for the pause after the first";
}

// The answer to it was lost, and then the game ended.
TEST_F(SaveFaultsTest, AnOlderSaveThatCameAfterAllIsntTakenForAnotherDevices)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Pass(10s);
    // The server takes the save, but the game doesn't hear of it.
    Let("save_chapter", Fate::AnswerLost);
    const auto older = Earn(run, 4);
    // Goes on in small steps up to the moment at which the server has the first point, so the
    // second is asked for while the answer to the first is missing.
    while (SavedPoints(701) == 0)
        Pass(10ms);
    const auto newer = Earn(run, 8);
    EXPECT_EQ(SavedPoints(701), 1) << "the older one";

    Kill(phone);
    LetAllBeWell();
    auto& next = Read(phone);
    Wait(Slots(next).AddRelationProgressAsync({{7, 1}}, {}));
    // The device has slide 8 and the server still slide 4. The game must know the server's state
    // as its own older save and go on from the device, which brings the points to 2.
    EXPECT_EQ(Slots(next).GetLastSavedSlide({7, 1}, 701), 8);
    EXPECT_EQ(SavedPoints(701), 2);
}

TEST_F(SaveFaultsTest, WhatWasStillOnItsWayBeforeABreakIsntSentOverWhatWasReadElsewhere)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    // From here on nothing of the phone gets through: not the point, the name or the clothes.
    Let("", Fate::Lost);
    const auto earned = Earn(run, 4);
    const auto naming = Slots(run).SaveHeroNameAsync({7, 1}, "Anna");
    Slots(run).SetCostumesData({7, 1}, {{.IncludedCostumes = {{{1, {3}}}}}});
    Slots(run).SetMakeupData({7, 1}, {.Purchased = {{4}}});
    const auto dressing = run.Get<ISaverService>().SaveGameData();
    Pass(2s);
    run.GoToBackground();

    LetAllBeWell();
    auto& other = Read(tablet);
    Wait(Slots(other).AddRelationProgressAsync({{7, 1}}, {}));
    // The tablet starts without the phone's lost point and earns two of its own.
    Wait(Earn(other, 4)), Wait(Earn(other, 8));
    Slots(other).SetCostumesData({7, 1}, {{.CurrentCostumeId = 5, .IncludedCostumes = {{{1, {5}}}}}});
    Slots(other).SetMakeupData({7, 1}, {.Purchased = {{6}}});
    Wait(Slots(other).SaveStoryAndGameData({7, 1}));

    run.ComeBack();
    Pass(10s);
    // The tablet's two stand. The phone's chapter would have brought them back to 1.
    EXPECT_EQ(SavedPoints(701), 2);
    EXPECT_EQ(SavedData().heroName, "") << "as the other device has left it";
    EXPECT_EQ(SavedData().currentCostumeId, 5);
    // Collections are joined, {3} from the phone and {5} from the tablet, while the costume that
    // is worn comes from the tablet alone.
    EXPECT_THAT(SavedGlobals().savedCostumes[7]->IncludedCostumes->at(1), UnorderedElementsAre(3, 5));
    EXPECT_THAT(*SavedGlobals().savedMakeup[7]->Purchased, UnorderedElementsAre(4, 6));
}

TEST_F(SaveFaultsTest, NorIsWhatWaitedForItsTurnBeforeTheBreak)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Let("", Fate::Lost);
    // Here the name is asked for before the point, the other way round than in the test above, so
    // the chapter's save stands behind another one when the break begins.
    const auto naming = Slots(run).SaveHeroNameAsync({7, 1}, "Anna");
    const auto earned = Earn(run, 4);
    Pass(2s);
    run.GoToBackground();

    LetAllBeWell();
    auto& other = Read(tablet);
    Wait(Slots(other).AddRelationProgressAsync({{7, 1}}, {}));
    Wait(Earn(other, 4)), Wait(Earn(other, 8));
    run.ComeBack();
    Pass(10s);
    EXPECT_EQ(SavedPoints(701), 2);
}

TEST_F(SaveFaultsTest, WhoReadOnElsewhereAndComesBackToAnOpenStoryLosesNothingOfIt)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Wait(Earn(run, 4));
    run.GoToBackground();
    auto& other = Read(tablet);
    Wait(Slots(other).AddRelationProgressAsync({{7, 1}}, {}));
    // One point from the phone and two from the tablet make 3.
    Wait(Earn(other, 8)), Wait(Earn(other, 12));

    run.ComeBack();
    // The phone's open story stands before slide 12. What it earns on the way there must neither
    // lower the server's 3 nor add to it.
    for (const int slide : {7, 8}) {
        Slots(run).SaveSlide({7, 1}, 701, slide, {});
        Wait(Earn(run, slide));
        EXPECT_EQ(SavedPoints(701), 3);
    }
    Wait(OpenMenu(run, stories));
    // Reopening takes over the tablet's place, and from there a new point counts again: 3 + 1 = 4.
    Wait(Slots(run).AddRelationProgressAsync({{7, 1}}, {}));
    EXPECT_EQ(Slots(run).GetLastSavedSlide({7, 1}, 701), 12);
    Wait(Earn(run, 16));
    EXPECT_EQ(SavedPoints(701), 4);
}

TEST_F(SaveFaultsTest, ADeviceTellsReadingOnElsewhereFromBeginningAnewThere)
{
    enum
    {
        ReadsOn,
        BeginsTheStory,
        BeginsTheChapter,
        BeginsAndReads
    };
    for (const int there : {ReadsOn, BeginsTheStory, BeginsTheChapter, BeginsAndReads}) {
        SCOPED_TRACE(there);
        // A story of its own for each case, 1 to 4, so that the same player can go through all of
        // them.
        const StorySlot slot{there + 1, 1};
        const auto first = FakeChapters::Make(slot.StoryId, 1), second = FakeChapters::Make(slot.StoryId, 2);
        auto& here = Slots(Read(phone, slot.StoryId));
        Wait(here.SaveNewChapterAsync(slot, first, nullptr, 0));
        Wait(here.SaveNewChapterAsync(slot, second, first, 0));
        Wait(here.SaveCurrentChapterAsync(slot, second, 4));
        Pass(10s);
        auto& other = Read(tablet, slot.StoryId);
        Wait(Slots(other).AddRelationProgressAsync({slot}, {}));
        if (there == ReadsOn)
            Wait(Slots(other).SaveCurrentChapterAsync(slot, second, 8));
        else
            Wait(other.Get<IResetProgressService>().ResetProgressToChapter(
                slot, there == BeginsTheChapter ? second : first));
        // In BeginsTheStory nothing is saved after the restart, so the phone has to notice it
        // without a new chapter to go by.
        if (there == BeginsTheChapter || there == BeginsAndReads)
            Wait(Slots(other).SaveNewChapterAsync(slot, there == BeginsTheChapter ? second : first, nullptr, 0));
        Pass(10s);
        // The phone's save is turned down in all four cases. What sets them apart is WasBegunAnew,
        // which is false where the tablet merely read on.
        EXPECT_EQ(Wait(here.SaveCurrentChapterAsync(slot, second, 12)), ChapterSaveResult::ReadOnElsewhere);
        EXPECT_EQ(phone.run->Get<ChapterSaves>().WasBegunAnew(slot), there != ReadsOn);
        Kill(phone), Kill(tablet);
    }
}

TEST_F(SaveFaultsTest, AStoryOpensWhereItWasReadOnElsewhereSinceTheMenuOpened)
{
    const auto first = FakeChapters::Make(7, 1), second = FakeChapters::Make(7, 2);
    Wait(Slots(Read(phone)).SaveNewChapterAsync({7, 1}, first, nullptr, 0));
    Wait(OpenMenu(*phone.run, stories));
    auto& other = Read(tablet);
    Wait(Slots(other).AddRelationProgressAsync({{7, 1}}, {}));
    Wait(Slots(other).SaveLastChapterAsync({7, 1}, first, 12));
    Wait(Slots(other).SaveNewChapterAsync({7, 1}, second, first, 0));

    // The slots were read when the menu opened and the tablet has finished a chapter since, so
    // opening the story has to ask again.
    Wait(Slots(*phone.run).AddRelationProgressAsync({{7, 1}}, {}));
    EXPECT_EQ(Slots(*phone.run).GetLastChapter({7, 1}), second->id);
}

TEST_F(SaveFaultsTest, AServerThatHasLostAllGetsBackWhatTheGameStillKnows)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Name(run, "Anna");
    Slots(run).SetCostumesData({7, 1}, {{.CurrentCostumeId = 3}});
    Wait(Slots(run).SaveStoryAndGameData({7, 1}));
    Wait(Earn(run, 4));
    Pass(10s);
    // Story saves and global data are gone from the server. The phone's copy is the last one left.
    server.PlayerOf("vera").stories.clear();
    server.PlayerOf("vera").gameData.clear();

    Kill(phone);
    auto& next = Read(phone);
    EXPECT_EQ(HeroName(next), "Anna");
    Open(next);
    EXPECT_EQ(Slots(next).GetLastSavedSlide({7, 1}, 701), 4);
    Wait(Earn(next, 8));
    Pass(10min);
    // The point from before the loss and the one from slide 8: the save goes on from the phone's
    // count.
    EXPECT_EQ(SavedPoints(701), 2);
    EXPECT_EQ(SavedData().heroName, "Anna");
    EXPECT_EQ(SavedGlobals().savedCostumes[7]->CurrentCostumeId, 3);
}

TEST_F(SaveFaultsTest, AServerThatIsSlowToTellOfASaveIsntTakenForAnotherDevice)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Wait(Earn(run, 4));
    // The chapters as they were with one point, to be put back after the next save has arrived.
    // The server then seems not to know of a save that it has taken.
    const auto before = Saved().chapters;
    const auto earned = Earn(run, 8);
    Pass(200ms);
    Saved().chapters = before;
    // The break makes the game doubt what it has in memory. The old state it may find then is its
    // own and not another device's, so the points go on to 3.
    run.GoToBackground();
    run.ComeBack();
    const auto more = Earn(run, 12);
    Pass(10s);
    EXPECT_EQ(SavedPoints(701), 3);
}

TEST_F(SaveFaultsTest, ACostumeThatGrantedItsPointsElsewhereDoesntGrantThemAgain)
{
    const auto grant = [this](GameRun& run, int costume) {
        Wait(run.Get<IStatsCostumesService>().AddStatsForCostume({7, 1}, costume, 701, 5, 1));
    };
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    grant(run, 1);
    run.GoToBackground();
    // Granted on the tablet while the phone is in the background with a copy that knows costume 1
    // alone.
    grant(Read(tablet), 2);
    run.ComeBack();
    Wait(Slots(run).LoadUserStoryGameDataAsync({7, 1}));
    EXPECT_TRUE(Wait(run.Get<IStatsCostumesService>().IsAlreadyHasStatsForCostume({7, 1}, 2)));
    // Empties the phone's memory, so the next grants have to build on what the server has.
    Slots(run).DeleteStoryDataLocalSaved();
    Wait(OpenMenu(run, stories));
    grant(run, 3), grant(run, 4);
    // Costumes 1 to 4, one entry each. A grant that was saved from an older copy would have
    // dropped one of them.
    EXPECT_EQ(SavedData().statsCostumes->DataByChapters->at(701)->DataByCostumes->size(), 4);
}

TEST_F(SaveFaultsTest, AWindowThatStayedOpenWhileItsPlayerWasElsewhereSavesNothingOverThat)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Wait(Earn(run, 4));
    phone.run->queue.isAsleep = true; // without a network
    // Earned offline on top of the first point. It waits in the window for five minutes while the
    // tablet moves on.
    const auto earned = Earn(run, 8);
    Pass(5min);

    auto& other = Read(tablet);
    Wait(Slots(other).AddRelationProgressAsync({{7, 1}}, {}));
    Wait(Earn(other, 8)), Wait(Earn(other, 12));
    Slots(other).SetMakeupData({7, 1}, {.Purchased = {{6}}});
    Wait(Slots(other).SaveStoryAndGameData({7, 1}));

    // The network returns without GoToBackground or ComeBack, so no break tells the game to look
    // again. It has to find out by itself before it saves.
    phone.run->queue.isAsleep = false;
    Slots(run).SetCostumesData({7, 1}, {{.CurrentCostumeId = 3}});
    Wait(Slots(run).SaveStoryAndGameData({7, 1}));
    Pass(10s);
    // 1 + 2 from the tablet. The waiting save of the phone held 2.
    EXPECT_EQ(SavedPoints(701), 3);
    EXPECT_TRUE(SavedGlobals().savedMakeup.contains(7));
}

TEST_F(SaveFaultsTest, ARestartThatWasAskedForJustBeforeABreakIsntMadeUpForLater)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Pass(10s);
    // No time passes between the request and the break, so the restart may not even have been
    // sent.
    const auto restart = run.Get<IResetProgressService>().ResetStoryProgress({7, 1});
    ReadOnTabletDuringABreak(run);
    EXPECT_TRUE(restart.IsFailed());
    // The tablet's point is still there. A restart that was made up for after the break would have
    // erased it, so it has to fail.
    EXPECT_EQ(SavedPoints(701), 1);
}

TEST_F(SaveFaultsTest, ARestartThatDidntGetThroughBeforeABreakIsntMadeUpForLater)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Wait(Earn(run, 4));
    Let("reset", Fate::Lost);
    const auto restart = run.Get<IResetProgressService>().ResetStoryProgress({7, 1});
    // Time enough to try in vain before the break.
    Pass(5s);
    ReadOnTabletDuringABreak(run);
    EXPECT_TRUE(restart.IsFailed());
    // One from the phone and one from the tablet. The good server after the break must not get the
    // old restart.
    EXPECT_EQ(SavedPoints(701), 2);
}

TEST_F(SaveFaultsTest, TheNewestCopyIsShownAndNotSentBack)
{
    Name(Read(phone), "Anna");
    Kill(phone);
    Name(Read(tablet), "Maria");
    // Forgets the calls so far, so the count below covers the phone's start and the ten seconds
    // after it.
    server.calls.clear();
    EXPECT_EQ(HeroName(Read(phone)), "Maria");
    Pass(10s);
    EXPECT_EQ(Count("user/save"), 0);
}

TEST_F(SaveFaultsTest, ASlotThatCantBeReadIsClosedAndStaysAsItIs)
{
    Name(Read(phone), "Anna");
    Kill(phone);
    // Cut off in the middle of a list, so it can't be parsed.
    Saved().story.Set("gameData", "{\"heroName\":[");
    // Kept as text, to show that not a character of the unreadable save is changed by the attempts
    // below.
    const auto spoilt = Json::Write(Saved().story);
    auto& run = Read(phone);
    EXPECT_EQ(Slots(run).GetSlotViewModels(7).at(1)->ViewState, SlotViewState::Blocked);
    // Both writes are refused before they reach the server, as they would replace a save whose
    // content nobody knows.
    EXPECT_THROW(Name(run, "Maria"), std::invalid_argument);
    EXPECT_THROW(Wait(Slots(run).SaveStoryAndGameData({7, 1})), std::invalid_argument);
    EXPECT_EQ(Json::Write(Saved().story), spoilt);

    Saved().story = nullptr; // the server has none after all, but the phone knows it
    Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::ClearCache));
    EXPECT_EQ(HeroName(run), "Anna");
}

TEST_F(SaveFaultsTest, ASpoiltOrFullDeviceStopsNobody)
{
    Name(Read(phone), "Anna");
    Kill(phone);
    // Five bytes are left of the phone's own copy, too few to be read. The server's has to do.
    QFile file(QString::fromStdString(phone.Disk()) + "/tests/saves/vera.json");
    ASSERT_TRUE(file.exists() && file.resize(5)) << file.fileName().toStdString();
    EXPECT_EQ(HeroName(Read(phone)), "Anna");

    // A plain file stands where the tablet's folder would be, so nothing can be stored below it.
    QFile notAFolder(QString::fromStdString(tablet.Disk()));
    ASSERT_TRUE(notAFolder.open(QFile::WriteOnly));
    Name(Read(tablet), "Maria");
    EXPECT_EQ(SavedData().heroName, "Maria");
}

TEST_F(SaveFaultsTest, ARestartUndressesOnlyItsOwnStory)
{
    auto& run = Read(phone);
    auto& clothes = run.Get<IChaptersEquippedItemsService>();
    // Both stories wear costume 3 when their first chapter begins, so clothes that are kept for a
    // chapter exist for each of them.
    for (const int story : {8, 7}) {
        Wait(Slots(run).LoadSlotsAsync(story, SlotsLoadingMode::Default));
        Slots(run).SetCostumesData({story, 1}, {{.CurrentCostumeId = 3}});
        Wait(clothes.PrepareForChapter({story, 1}, FakeChapters::Make(story, 1)));
    }
    // Changed after the chapter began. If the restart of story 7 touched story 8 as well, its next
    // chapter would not begin with 4.
    Slots(run).SetCostumesData({8, 1}, {{.CurrentCostumeId = 4}});
    Wait(run.Get<IResetProgressService>().ResetStoryProgress({7, 1}));
    Wait(clothes.PrepareForChapter({8, 1}, FakeChapters::Make(8, 2)));
    EXPECT_EQ(Slots(run).GetSaveCostumes({8, 1}, false)->CurrentCostumeId, 4);
    Wait(clothes.PrepareForChapter({7, 1}, FakeChapters::Make(7, 1)));
    EXPECT_EQ(Slots(run).GetSaveCostumes({7, 1}, false)->CurrentCostumeId, 0);
}

TEST_F(SaveFaultsTest, ARestartOfWhichTheGameNeverHeardUndressesToo)
{
    const auto begin = [this](GameRun& run, int chapter) {
        // The first chapter has none before it, so max() makes it its own predecessor.
        const auto before = FakeChapters::Make(7, std::max(1, chapter - 1));
        Wait(Slots(run).PrepareSlot({7, 1}));
        Wait(Slots(run).AddRelationProgressAsync({{7, 1}}, {}));
        Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, chapter), before, 0));
        Wait(run.Get<IChaptersEquippedItemsService>().PrepareForChapter({7, 1}, FakeChapters::Make(7, chapter)));
    };
    // A restart of the second chapter, of the first, and of the first without a name that could
    // give the restart away.
    for (const auto& [chapter, name] : {std::pair(2, "Anna"), {1, "Anna"}, {1, ""}}) {
        SCOPED_TRACE(testing::Message() << chapter << name);
        auto& run = Read(phone);
        Name(run, name);
        for (int order = 1; order <= chapter; ++order) {
            begin(run, order);
            Slots(run).SetCostumesData({7, 1}, {{.CurrentCostumeId = 10 + order}});
            Wait(run.Get<IChaptersEquippedItemsService>().OnEquippedItem(
                {7, 1}, FakeChapters::Make(7, order), EquippedItemType::Costume, 10 + order, true));
        }
        Pass(15s);
        Let("reset_chapter", Fate::AnswerLost);
        Forget(run.Get<IResetProgressService>().ResetProgressToChapter({7, 1}, FakeChapters::Make(7, chapter)));
        // The restart has been carried out when the server has a chapter less. The game is ended
        // right then, before it can learn of it.
        while (Saved().chapters.size() == size_t(chapter))
            Step(50ms);
        Kill(phone);
        LetAllBeWell();

        auto& again = Read(phone);
        begin(again, chapter);
        // Back to what was worn when the chapter began: 10 + 1 = 11 from the first chapter for a
        // restart of the second, and nothing for a restart of the first.
        EXPECT_EQ(Slots(again).GetSaveCostumes({7, 1}, false)->CurrentCostumeId, chapter == 2 ? 11 : 0);
        EXPECT_EQ(HeroName(again), chapter == 2 ? "Anna" : "");
        Pass(15s);
        // The cases share one player and slot, so each one tidies up for the next.
        Wait(again.Get<IResetProgressService>().ResetStoryProgress({7, 1}));
        Kill(phone);
    }
}

TEST_F(SaveFaultsTest, AChapterThatCantBeBegunKeepsNobodyWaiting)
{
    auto& run = Read(phone);
    const auto begin = [&] { return Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0); };
    Let("stories_progress", Fate::Garbled);
    EXPECT_ANY_THROW(Wait(begin()));
    // A beginning that failed must let go of whatever it held, or this load would wait for good.
    EXPECT_TRUE(Wait(Slots(run).LoadUserStoryGameDataAsync({7, 1}), 10s).Exists());
    LetAllBeWell();
    // Two beginnings with a load between them, all open at once. The limits show that none waits
    // for another in a circle.
    const auto first = begin();
    const auto load = Slots(run).LoadUserStoryGameDataAsync({7, 1});
    const auto second = begin();
    EXPECT_TRUE(Wait(load, 60s).Exists());
    EXPECT_EQ(Wait(first, 60s), ChapterSaveResult::Taken);
    EXPECT_EQ(Wait(second, 60s), ChapterSaveResult::Taken);
}

TEST_F(SaveFaultsTest, AFailureIsToldToWhoeverAsked)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Let("", Fate::Refused);
    // Saving a name doesn't throw when the server refuses it. A restart does, and the last chapter
    // tells it by its result.
    Name(run, "Anna");
    EXPECT_THROW(Wait(run.Get<IResetProgressService>().ResetStoryProgress({7, 1})), SaveError);
    EXPECT_EQ(Wait(Slots(run).SaveLastChapterAsync({7, 1}, FakeChapters::Make(7, 1), 9)), ChapterSaveResult::Unsent);
}

TEST_F(SaveFaultsTest, OnlyARefusedSaveIsCalledRefused)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    const auto save = [&](int slide) {
        return Slots(run).SaveCurrentChapterAsync({7, 1}, FakeChapters::Make(7, 1), slide);
    };
    Pass(10s);
    // The save fails because the chapter can't be read first. That is Unsent as well, but no
    // refusal, so the player isn't told of one.
    Let("load_chapter", Fate::Garbled);
    EXPECT_EQ(Wait(save(4)), ChapterSaveResult::Unsent);
    EXPECT_THAT(run.popups.shown, IsEmpty());
    // Now the save itself is refused. The result is the same, and the message makes the
    // difference.
    Let("save_chapter", Fate::Refused);
    EXPECT_EQ(Wait(save(5)), ChapterSaveResult::Unsent);
    EXPECT_THAT(run.popups.shown, ElementsAre("SaveRefused"));
    LetAllBeWell();
    EXPECT_EQ(Wait(save(6)), ChapterSaveResult::Taken);
}

TEST_F(SaveFaultsTest, WhatAFullDeviceCantKeepIsntSaidToBeSafeThere)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Let("save_chapter", Fate::Refused);
    const auto save = [&] { Wait(Slots(run).SaveCurrentChapterAsync({7, 1}, FakeChapters::Make(7, 1), 5)); };
    {
        // The disk is full as long as this lives, which is why it has a block of its own.
        const FullDisk disk;
        save();
        // Refused by the server and not kept by the device: the usual message would promise too
        // much here.
        EXPECT_THAT(run.popups.shown, Not(Contains("SaveRefused")));
    }
    Pass(40s);
    // The device can write again, so the same refusal now brings the message.
    save();
    EXPECT_THAT(run.popups.shown, Contains("SaveRefused"));
}

TEST_F(SaveFaultsTest, AServerThatIsSilentToSavesKeepsNobodyOutOfTheMenuAndGetsAllLater)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Wait(Slots(run).LoadSlotsAsync(8, SlotsLoadingMode::Default));
    Pass(10s);
    // No answer at all, neither yes nor no, so whoever waits for a save has to give up by a limit
    // of their own.
    Let("user/save", Fate::Silent);
    const auto choice = Earn(run, 4);
    const auto other = Slots(run).SaveCurrentChapterAsync({8, 1}, FakeChapters::Make(8, 1), 3);
    const auto name = Slots(run).SaveHeroNameAsync({7, 1}, "Anna");
    Slots(run).SetMakeupData({7, 1}, {.Purchased = {{4}}});
    const auto makeup = run.Get<ISaverService>().SaveGameData();
    Pass(2s);
    // Four saves are open at this point, and the menu has to open all the same.
    Wait(OpenMenu(run, stories), 15s);
    Kill(phone);

    auto& next = Start(phone);
    LogIn(phone, "vera");
    Wait(OpenMenu(next, stories), 15s);
    // The new run meets the same silence and still gets the slot ready, with the name from the
    // device.
    Wait(Slots(next).PrepareSlot({7, 1}), 5s);
    EXPECT_EQ(HeroName(next), "Anna");
    LetAllBeWell();
    // All that was held back by both runs goes out without being asked for again: the point, the
    // name, the makeup and the chapter of story 8.
    Pass(40s);
    EXPECT_EQ(SavedPoints(701), 1);
    EXPECT_EQ(SavedData().heroName, "Anna");
    EXPECT_THAT(*SavedGlobals().savedMakeup[7]->Purchased, ElementsAre(4));
    EXPECT_TRUE(server.PlayerOf("vera").stories[8].saved[1].chapters.contains(801));
}

TEST_F(SaveFaultsTest, NorDoesOneThatAnswersAtOnceAndTakesNothing)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    // Each round earns a point at the same slide and has to get it through after the trouble,
    // hence 3 in the end.
    for (const auto fate : {Fate::Lost, Fate::Expired, Fate::Error}) {
        SCOPED_TRACE(int(fate));
        Pass(10s);
        Let("user/save", fate);
        Forget(Earn(run, 4));
        Forget(Slots(run).SaveHeroNameAsync({7, 1}, "Anna " + QString::number(int(fate))));
        Pass(2s);
        Wait(OpenMenu(run, stories), 15s);
        Wait(Slots(run).PrepareSlot({7, 1}), 15s);
        Wait(Slots(run).AddRelationProgressAsync({{7, 1}}, {}), 15s);
        LetAllBeWell();
        // Time for what was held back to reach the server before the next fate is set.
        Pass(1min);
    }
    EXPECT_EQ(SavedPoints(701), 3);
}

TEST_F(SaveFaultsTest, OneLostAnswerOfASlowServerIsNoRefusalThoughSomebodyWaits)
{
    server.wayBack = 1.5s;
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    // Three saves with slow answers first, ten seconds apart, so the slowness is nothing new to
    // the game when one answer fails to come.
    for (int slide = 2; slide < 5; ++slide, Pass(10s))
        Wait(Slots(run).SaveCurrentChapterAsync({7, 1}, FakeChapters::Make(7, 1), slide));
    Let("save_chapter", Fate::Silent, 1);
    const auto save = Slots(run).SaveCurrentChapterAsync({7, 1}, FakeChapters::Make(7, 1), 5);
    // Somebody waits for the save now. That may make the game impatient, but one silent call is
    // still no reason to call the save refused.
    const auto reading = Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::ClearCache);
    EXPECT_EQ(Wait(save), ChapterSaveResult::Taken);
    Wait(reading);
    EXPECT_THAT(run.popups.shown, IsEmpty());
}

// Whatever else the server is asked, it answers.
TEST_F(SaveFaultsTest, WhereSomeAnswersComeLateSavesBuildOnOlderOnes)
{
    auto& lanes = Read(phone).Get<SaveLanes>();
    // Tells the lanes of an answer that took this long, as if a request had been asked and
    // answered.
    const auto answer = [&](Seconds took) {
        const auto askedAt = loop.RealTime();
        Pass(took);
        lanes.NoteAnswer(askedAt);
    };
    // The slowest answer and the age up to which an older save may still be built on. The age
    // grows with the slowness, as in 3.6 to 4.5 seconds, but is still 3 seconds for 0.6 and no
    // more than 5 for 4.8.
    const std::pair<Seconds, Seconds> cases[]{{3.6s, 4.5s}, {4.8s, 5s}, {0.6s, 3s}};
    for (const auto& [slowest, oldest] : cases) {
        // Seven quick answers follow the slow one, which still decides. By the third case fifteen
        // quick ones have come after the 4.8 seconds, and these no longer count.
        for (const Seconds took : std::initializer_list<Seconds>{slowest, 0.6s, 0.6s, 0.6s, 0.6s, 0.6s, 0.6s, 0.6s})
            answer(took);
        const auto askedAt = loop.RealTime();
        // Looks a tenth of a second before the limit and, after 0.2 more, a tenth behind it.
        Pass(oldest - 0.1s);
        EXPECT_TRUE(lanes.MayBuildOn(askedAt)) << slowest.count();
        Pass(0.2s);
        EXPECT_FALSE(lanes.MayBuildOn(askedAt)) << slowest.count();
    }
}

TEST_F(SaveFaultsTest, AChapterThatCantBeReadKeepsNobodyOutOfTheMenuAndGoesOnFromTheDevice)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Pass(10s);
    // Reading this one chapter fails, so the game can't compare its choice with the server's
    // before saving it.
    Let("load_chapter/7/1", Fate::Lost);
    const auto choice = Earn(run, 4);
    Pass(2s);
    Kill(phone);

    auto& next = Start(phone);
    LogIn(phone, "vera");
    Wait(OpenMenu(next, stories), 20s);
    Wait(Slots(next).PrepareSlot({7, 1}), 20s);
    Wait(Slots(next).AddRelationProgressAsync({{7, 1}}, {}), 20s);
    // From the phone's copy, without a message to the player, as nothing is lost yet.
    EXPECT_EQ(Slots(next).GetLastSavedSlide({7, 1}, 701), 4);
    EXPECT_THAT(next.popups.shown, IsEmpty());
    LetAllBeWell();
    Pass(1min);
    EXPECT_EQ(SavedPoints(701), 1);
}

TEST_F(SaveFaultsTest, AStoryOpensWhileAnotherOneCantBeReadWhichCountsLater)
{
    auto& run = Read(phone);
    for (const int story : {7, 8}) {
        Wait(Slots(run).LoadSlotsAsync(story, SlotsLoadingMode::Default));
        Wait(Slots(run).SaveNewChapterAsync({story, 1}, FakeChapters::Make(story, 1), nullptr, 0));
    }
    Wait(Earn(run, 4));
    Kill(phone);
    Let("load_chapter/7/1", Fate::Lost);
    auto& next = Play(phone);
    const auto& relations = next.Get<IRelationController>();
    Wait(Slots(next).PrepareSlot({8, 1}), 20s);
    // Story 7 can't be read and the call says so, but the points of story 8 have been loaded and
    // the player can begin.
    EXPECT_THROW(Wait(Slots(next).AddRelationProgressAsync({{8, 1}, {7, 1}}, {}), 20s), RelationsNotLoaded);
    EXPECT_TRUE(relations.IsChapterContainsRelations(801));
    LetAllBeWell();
    Pass(5s);
    // The failed load is made up for in the background: nobody has asked for story 7 again.
    EXPECT_EQ(relations.GetRelationsWithCharacter(701, 5), 1);
}

TEST_F(SaveFaultsTest, ASlotOpensWhileAnotherOneOfItsStoryCantBeReadWhichIsClosedUntilThen)
{
    auto& run = ReadInTwoSlots();
    Wait(Slots(run).SelectSlotModelView({7, 2}, true));
    Kill(phone);
    Let("load_story/7/1", Fate::Lost);
    auto& next = Play(tablet); // the phone knows it
    const auto strip = Slots(next).LoadSlotsAsync(7, SlotsLoadingMode::Default);
    // Opens slot 2 while the load of the whole story still waits for slot 1.
    Wait(Slots(next).PrepareSlot({7, 2}), 20s);
    EXPECT_EQ(HeroName(next, 2), "Maria");
    // An unread slot has no model, so it can't be mistaken for an empty one.
    EXPECT_FALSE(Slots(next).GetSlotViewModels(7).at(1)->StoryModel);
    // The load isn't given up: it ends once slot 1 can be read.
    EXPECT_FALSE(strip.IsDone());
    LetAllBeWell();
    Wait(strip, 5s);
    EXPECT_EQ(HeroName(next), "Anna");
    EXPECT_EQ(SavedData().heroName, "Anna");
    EXPECT_EQ(Slots(next).GetActiveSlot(7), (StorySlot{7, 2}));
}

// The phone's choice doesn't reach the server before the game ends.
TEST_F(SaveFaultsTest, TheSlotThatWasChosenLastIsActiveOnWhicheverDeviceThatWas)
{
    ReadInTwoSlots();
    Wait(Slots(*phone.run).SelectSlotModelView({7, 2}, true));
    Read(tablet);
    const auto chooseOnTablet = [&](const std::vector<int>& slots_) {
        for (const int slot : slots_)
            Wait(Slots(*tablet.run).SelectSlotModelView({7, slot}, true));
        Pass(1min);
    };
    // What the tablet chooses before and after the phone's choice. By default slot 1 has to win,
    // which is the phone's.
    struct
    {
        const char* what;
        std::vector<int> before, after; // on the tablet
        Seconds ahead{};                // its clock
        int active = 1;
    } const cases[] = {
        {"nobody chooses another one", {}, {}},
        {"the tablet had chosen before", {1, 2}, {}},
        {"the same by a clock that is ahead", {1, 2}, {}, 1h},
        {"the tablet chooses afterwards", {}, {1, 2}, 0s, 2},
    };
    for (const auto& [what, before, after, ahead, active] : cases) {
        SCOPED_TRACE(what);
        // Every case begins with slot 2 active, chosen on the tablet.
        chooseOnTablet({1, 2});
        // The clock is shifted just for the choices made in between and then set back. A time from
        // a clock that is ahead must not beat the phone's later choice.
        loop.MoveClock(ahead);
        chooseOnTablet(before);
        loop.MoveClock(-ahead);
        Kill(phone);
        Read(phone);
        ASSERT_EQ(Slots(*phone.run).GetActiveSlot(7).Index, 2);
        // Only what the phone sends is lost, so the tablet's choices reach the server in the same
        // time. The sender is looked at anew with each call.
        server.fate = [&](const RequestData&) {
            return server.sender == &phone.run->queue ? Fate::Lost : Fate::Answered;
        };
        // This choice lives on the phone alone when the game is ended a second later.
        Forget(Slots(*phone.run).SelectSlotModelView({7, 1}, true));
        Pass(1s);
        chooseOnTablet(after);
        Kill(phone);
        LetAllBeWell();
        Read(phone);
        EXPECT_EQ(Slots(*phone.run).GetActiveSlot(7).Index, active);
        Pass(10s); // nobody reads
        // Both devices are started afresh and have to agree, so the outcome has reached the server
        // and isn't just the phone's opinion.
        for (auto* device : {&phone, &tablet}) {
            Kill(*device);
            Read(*device);
            EXPECT_EQ(Slots(*device->run).GetActiveSlot(7).Index, active);
        }
    }
}

TEST_F(SaveFaultsTest, TheSlotThatWasChosenLastStaysActiveWhenAStorysSlotsAreLoadedAnew)
{
    auto& run = ReadInTwoSlots();
    Wait(Slots(Read(tablet)).SelectSlotModelView({7, 2}, true));
    // The phone knew slot 1 as active. The tablet's later choice comes with the fresh load and
    // must not be overruled by the old one.
    Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::ClearCache));
    EXPECT_EQ(Slots(run).GetActiveSlot(7).Index, 2);
    EXPECT_EQ(server.PlayerOf("vera").stories[7].activeSlot, 2);

    Let("save_story", Fate::Refused);
    Wait(Slots(run).SelectSlotModelView({7, 1}, true));
    // The other way round: here the server's answer is the older one, since it refused the phone's
    // choice.
    Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::ClearCache));
    EXPECT_EQ(Slots(run).GetActiveSlot(7).Index, 1) << "the server hasn't heard of it";
}

TEST_F(SaveFaultsTest, WhatWasReadElsewhereCountsAlsoWhileTheServerIsSilentToSaves)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Pass(10s);
    Let("user/save", Fate::Silent);
    // Stays unsent and leaves the phone with slide 4 of its own.
    const auto choice = Earn(run, 4);
    Wait(OpenMenu(run, stories), 15s);
    LetAllBeWell();
    auto& other = Read(tablet);
    Wait(Slots(other).AddRelationProgressAsync({{7, 1}}, {}));
    Wait(Earn(other, 8));
    Pass(5s);
    Wait(Slots(run).PrepareSlot({7, 1}));
    Wait(Slots(run).AddRelationProgressAsync({{7, 1}}, {}));
    // The tablet's slide 8 was saved while the phone's 4 was still waiting, and the one that
    // waited has to give way.
    EXPECT_EQ(Slots(run).GetLastSavedSlide({7, 1}, 701), 8);
}

TEST_F(SaveFaultsTest, ARestartWithALateAnswerTouchesNoSlotThatWasChosenMeanwhile)
{
    auto& run = ReadInTwoSlots();
    // Kept for slot 2 before the restart of slot 1, to show that the restart clears nothing there.
    Slots(run).SaveSlide({7, 2}, 701, 5, {});
    Let("reset", Fate::Late, 1);
    const auto restart = run.Get<IResetProgressService>().ResetStoryProgress({7, 1});
    Pass(1s);
    // By the time the answer comes, another slot is active. The restart has to go by the slot it
    // was asked for and not by the active one.
    Wait(Slots(run).SelectSlotModelView({7, 2}, true));
    Wait(restart);
    EXPECT_EQ(SavedData(1).heroName, "");
    EXPECT_EQ(SavedData(2).heroName, "Maria");
    EXPECT_EQ(Slots(run).GetLastSavedSlide({7, 2}, 701), 5);
}

TEST_F(SaveFaultsTest, AChapterIsReadToItsEndInASlotThatCloses)
{
    auto& player = server.PlayerOf("vera");
    player.subscription.until = std::numeric_limits<Devserver::Moment>::max();
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    run.subscriptions.isActive = true;
    Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::ClearCache));
    Wait(Slots(run).SelectSlotModelView({7, 2}, true));
    // Remembered while it is open, as a chapter that is being read would hold it, and used below
    // after the slot has closed.
    const auto slot = Slots(run).GetActiveSlot(7);
    Wait(Slots(run).SaveNewChapterAsync(slot, FakeChapters::Make(7, 1), nullptr, 0));
    Wait(Slots(Read(tablet)).SelectSlotModelView({7, 1}, true));
    // The server and the game both learn that the subscription has ended, and the next load falls
    // back to slot 1.
    player.subscription.until = 0;
    run.subscriptions.isActive = false;
    Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::ClearCache));
    EXPECT_EQ(Slots(run).GetActiveSlot(7), (StorySlot{7, 1}));
    // Saves of what is being read still go into the closed slot. Beginning another chapter there
    // doesn't, as that would make it the active one.
    Wait(Slots(run).SaveHeroNameAsync(slot, "Maria"));
    const auto next = Slots(run).SaveNewChapterAsync(slot, FakeChapters::Make(7, 2), FakeChapters::Make(7, 1), 0);
    EXPECT_THROW(Wait(next), Cancelled) << "it would put to rest what is read on the tablet";
    EXPECT_EQ(Slots(run).GetActiveSlot(7), (StorySlot{7, 1}));
    EXPECT_EQ(SavedData(2).heroName, "Maria");
    EXPECT_EQ(SavedData(1).heroName, "");
    EXPECT_TRUE(Saved(2).chapters.contains(701));
}

// The menu renews them after each story.
TEST_F(SaveFaultsTest, WhoSubscribesWhileTheSlotsAreReadHasAnotherOne)
{
    auto& run = Read(phone);
    Wait(Slots(Read(tablet)).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Let("load_", Fate::Late);
    // Begun without a subscription and still reading when it starts.
    const auto renewal = run.Get<ISlotsCache>().RenewCache({{7, 3}});
    Pass(5s);
    server.PlayerOf("vera").subscription.until = std::numeric_limits<Devserver::Moment>::max();
    run.subscriptions.isActive = true;
    Wait(renewal);
    LetAllBeWell();
    Pass(1min);
    Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::Default));
    // The slots as they were when the renewal began would be one too few, so its result must not
    // stand.
    EXPECT_EQ(Slots(run).GetSlotViewModels(7).size(), 2u);
}

// Other requests learn of a save two seconds later.
TEST_F(SaveFaultsTest, AStoryThatWasClosedAfterAChoiceAndOpenedAtOnceStandsThere)
{
    server.backend.lag = 2s;
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Wait(Earn(run, 4));
    Pass(10s);
    Wait(Earn(run, 8));
    Name(run, "Anna");
    // Kept on the device without a point of its own, one slide beyond the last Earn.
    Slots(run).SaveSlide({7, 1}, 701, 9, {});
    run.GoToBackground(); // which writes all
    Kill(phone);

    // Started without any pause, so the server may still tell of the state before the last saves.
    // The device's slide 9, both points and the name have to win.
    auto& next = Read(phone);
    Wait(Slots(next).AddRelationProgressAsync({{7, 1}}, {}));
    EXPECT_EQ(Slots(next).GetLastSavedSlide({7, 1}, 701), 9);
    EXPECT_EQ(next.Get<IRelationController>().GetRelationsWithCharacter(701, 5), 2);
    EXPECT_EQ(HeroName(next), "Anna");
}

// What the tablet writes builds on what it read before the phone had saved anything.
TEST_F(SaveFaultsTest, AnItemThatWasWrittenOverInTheSameMomentComesBack)
{
    auto& run = Read(phone);
    auto& other = Read(tablet);
    Slots(run).SetMakeupData({7, 1}, {.Purchased = {{4}}});
    Wait(run.Get<ISaverService>().SaveGameData());
    Pass(4s); // by now the phone has read it back
    // Acts out the other device's write: the global data without the makeup, put straight into the
    // server.
    auto stale = SavedGlobals();
    stale.savedMakeup.clear();
    server.PlayerOf("vera").gameData = Json::Write(stale);
    Kill(phone);
    Wait(OpenMenu(other, stories));
    // The tablet has never seen the item and can't bring it back. It takes the phone, whose copy
    // still has it.
    EXPECT_FALSE(SavedGlobals().savedMakeup.contains(7));

    Play(phone);
    Pass(5s);
    EXPECT_THAT(*SavedGlobals().savedMakeup[7]->Purchased, ElementsAre(4));
}

TEST_F(SaveFaultsTest, WhoseDeviceIsFullIsToldOnceAndGoesOnFromWhatTheServerHas)
{
    auto& run = Read(phone);
    Wait(Slots(run).SaveNewChapterAsync({7, 1}, FakeChapters::Make(7, 1), nullptr, 0));
    Wait(Earn(run, 4));
    {
        const FullDisk disk;
        // Two saves fail on the full device, and the player is told of it once.
        for (const int slide : {8, 12}) {
            Wait(Earn(run, slide));
            Pass(10s);
            // Writes that are still open have to fail while the disk is full, before the block
            // ends.
            Preferences::FinishWriting();
        }
        EXPECT_THAT(run.popups.shown, ElementsAre("DeviceFull"));
    }
    Kill(phone);
    auto& next = Read(phone);
    Wait(Slots(next).AddRelationProgressAsync({{7, 1}}, {}));
    // The device's copy ends before slide 8, so the 12 comes from the server.
    EXPECT_EQ(Slots(next).GetLastSavedSlide({7, 1}, 701), 12);
}

TEST_F(SaveFaultsTest, TheServersDeviceIdIsNotEmptied)
{
    auto& run = Play(phone);
    auto& reports = run.Get<DeviceReports>();
    Wait(reports.CheckAppMetricaDeviceId());
    // Without an id there is nothing to tell, and sending it would empty the one the server has.
    EXPECT_EQ(Count("user/set_app_metrica"), 0);
    run.auth.DeviceId = "phone-1";
    Let("metrica", Fate::Refused);
    Wait(reports.CheckAppMetricaDeviceId());
    LetAllBeWell();
    Wait(reports.CheckAppMetricaDeviceId());
    EXPECT_EQ(server.PlayerOf("vera").appMetrica, "phone-1") << "the failure isn't taken for a success";
    // The id is known to have arrived by now, so this check sends nothing. The count of 1 is the
    // call that was accepted.
    Wait(reports.CheckAppMetricaDeviceId());
    EXPECT_EQ(Count("user/set_app_metrica"), 1);
}

} // namespace
