/*
 * Checks what the server and both devices hold after two devices have read the same chapter, often
 * while one had no network. The fixture brings both to slide 2 and turns short step strings into
 * slides, points and saves. Typically a test puts the phone's queue to sleep or gives its requests
 * a fate, lets the tablet save, wakes the phone and compares slide and points on the server as one
 * string. The result of a save tells whether the reading was taken or someone has read on
 * elsewhere; in the latter case the device has to open the story again to show what counts.
 */
#include "save/ChapterSaves.h"
#include "tests/save/SaveWorld.h"

using namespace Code;
using namespace testing;

namespace {

constexpr int Friend = 5, Mark = 6; // answers and costumes bring points with the one, looks set the other's
const StorySlot Slot{7, 1};

// One player reads a chapter on two devices. Both have opened it on its second slide.
struct ReadOnElsewhereTest : Test, SaveWorld
{
    const Shared<ChapterModel> chapter = FakeChapters::Make(7, 1);

    ReadOnElsewhereTest()
    {
        // Slots starts a device that has no run yet, here the phone. The tablet starts only in
        // Open below, after ten seconds in which the chapter can reach the server, so it finds the
        // chapter there.
        Wait(Slots(phone).LoadSlotsAsync(7, SlotsLoadingMode::Default));
        Wait(Slots(phone).SaveNewChapterAsync(Slot, chapter, nullptr, 2));
        Pass(10s);
        Open(phone), Open(tablet);
    }
    ISlotsService& Slots(Device& device) { return (device.run ? *device.run : Play(device)).Get<ISlotsService>(); }
    // To go on reading.
    void Open(Device& device)
    {
        Wait(Slots(device).PrepareSlot(Slot));
        Wait(Slots(device).AddRelationProgressAsync({Slot}, {}));
        Wait(Slots(device).SaveStoryAndGameData(Slot));
        CountBrought(device);
    }
    // The costumes that bring no more points.
    int CountBrought(Device& device)
    {
        int count = 0;
        // The step strings use no other costumes than these two; a third one would have to be
        // added here to be counted.
        for (const int costume : {1, 2})
            count += Wait(device.run->Get<IStatsCostumesService>().IsAlreadyHasStatsForCostume(Slot, costume));
        return count;
    }
    int Place(Device& device) { return Slots(device).GetLastSavedSlide(Slot, chapter->id); }
    int Points(Device& device, int character = Friend)
    {
        return device.run->Get<IRelationController>().GetRelationsWithCharacter(chapter->id, character);
    }
    void Change(Device& device, int character, int points, RelationOperation operation)
    {
        Wait(Slots(device).ApplyRelationOperationToCharacterAsync(
            Slot, chapter, 0, character, "Friend", points, operation, false, nullptr));
    }
    Task<ChapterSaveResult> Leave(Device& device)
    {
        return Slots(device).SaveCurrentChapterAsync(Slot, chapter, Place(device));
    }
    // "page 5, mark 5, answer 6, costume 3, look 2, end 12, leave": each costume brings ten points, each answer one.
    Task<ChapterSaveResult> Do(Device& device, const QString& steps)
    {
        // Stays if no step saves: "page 5" alone gives Taken although no chapter save was asked
        // for.
        auto last = Finished(ChapterSaveResult::Taken);
        for (const auto& step : steps.split(", ")) {
            const auto what = step.section(' ', 0, 0);
            const int number = step.section(' ', 1).toInt();
            if (what == "page")
                Slots(device).SaveSlide(Slot, chapter->id, number, {});
            else if (what == "mark") // the page's own
                Turn(device, number);
            else if (what == "answer")
                Change(device, Friend, 1, RelationOperation::Add);
            else if (what == "costume")
                Dress(device, number, Friend, 10);
            else if (what == "look")
                Dress(device, 0, Mark, number);
            // A second chain, because a change must be in place before the save that carries it.
            // "answer" and "end" save with their own number as the slide, the others at the last
            // saved slide, so "page 7, costume 1" saves slide 7. Each save replaces the previous
            // task in last, and the caller can wait for the final one only.
            if (what == "answer")
                last = Slots(device).SaveCurrentChapterAsync(Slot, chapter, number);
            else if (what == "end")
                last = Slots(device).SaveLastChapterAsync(Slot, chapter, number);
            else if (what != "page")
                last = Leave(device);
        }
        return last;
    }
    void Turn(Device& device, int page)
    {
        // Must be read before Change overwrites it. Only the difference is noted: "mark 7, mark 9"
        // from zero notes 7 and then 2, while the points stand at 9.
        const int before = Points(device, Mark);
        Change(device, Mark, page, RelationOperation::Set);
        Slots(device).NoteInSave(Slot, chapter->id, [=](auto& place) { place.NoteTurned({{Mark, page - before}}); });
        Slots(device).SaveSlide(Slot, chapter->id, page, {});
    }
    // As the wardrobe does.
    void Dress(Device& device, int costume, int character, int points)
    {
        // Costume 0 stands for a look, whose points replace the old ones, while a costume adds its
        // own: "look 3, look 2" leaves 2 with Mark, "costume 1, costume 2" brings 20 to Friend.
        Change(device, character, points, costume ? RelationOperation::Add : RelationOperation::Set);
        Slots(device).NoteInSave(Slot, chapter->id, [=](auto& place) { place.Looks.Note(costume, character, points); });
        // Costumes are also entered in the statistics that CountBrought asks, under their number.
        // A look has none and is left out.
        if (costume)
            Forget(device.run->Get<IStatsCostumesService>().AddStatsForCostume(
                Slot, costume, chapter->id, character, points));
    }
    QString OnServer()
    {
        // Throws if the chapter is missing, so tests that expect it to be gone look at chapters
        // directly. Slide 4 with one answer, one costume and a look of 3 would read "4 11 3".
        const auto& save = server.PlayerOf("vera").stories[7].saved[1].chapters.at(chapter->id);
        auto data = *Json::Read<ChapterGameData>(save["gameData"].Text());
        return QString("%1 %2 %3%4")
            .arg(data.LastSlideId)
            .arg((*data.RelationProgress)[Friend].Points)
            .arg((*data.RelationProgress)[Mark].Points)
            .arg(save["done"].Bool() ? " done" : "");
    }
    void Let(const QString& word, Fate fate)
    {
        // An empty word is contained in every URL, so Let("", Fate::Answered) ends the trouble.
        // Each call replaces the rule before it, so two words can't have their own fates at once.
        server.fate = [=](const RequestData& call) { return call.Url.contains(word) ? fate : Fate::Answered; };
    }
};

struct Evening
{
    const char *here, *there; // here without a network, while the other device saves
    const char* counts;       // slide and points
    bool isOurs = true;       // else whoever is in the story here is told
    friend void PrintTo(const Evening& evening, std::ostream* to) { *to << evening.here << " | " << evening.there; }
};

// Each evening gets a new fixture and so begins at slide 2 without points.
struct WhoseReadingTest : ReadOnElsewhereTest, WithParamInterface<Evening>
{
};

TEST_P(WhoseReadingTest, WhatBringsMoreThanAPlaceCountsAndClothesComeToIt)
{
    const auto& [here, there, counts, isOurs] = GetParam();
    // Holds back what the phone sends, so that the tablet's save arrives first although the
    // phone's was made first. For the same reason saving is awaited only after the queue is awake.
    phone.run->queue.isAsleep = true;
    const auto saving = Do(phone, here);
    Pass(20s);
    Wait(Do(tablet, there));
    Pass(20s);
    phone.run->queue.isAsleep = false;
    Pass(1min);
    EXPECT_EQ(OnServer(), counts);
    EXPECT_EQ(Wait(saving), isOurs ? ChapterSaveResult::Taken : ChapterSaveResult::ReadOnElsewhere);
    // A phone whose reading was taken must show the tablet's clothes without opening the story
    // again; only a refused one may need to.
    if (!isOurs)
        Open(phone);
    Open(tablet);
    for (auto* device : {&phone, &tablet}) {
        EXPECT_EQ(QString("%1 %2 %3").arg(Place(*device)).arg(Points(*device)).arg(Points(*device, Mark)),
            QString(counts).section(' ', 0, 2));
        // The answers here stay below ten, so the division leaves the costumes: 22 points make 2.
        // A costume noted as brought without its points could not bring them later.
        EXPECT_EQ(CountBrought(*device), Points(*device) / 10) << "lost for good";
    }
}

// "answer 4" wins over "page 9, leave", but loses to "answer 8", which reached the server first.
// Costumes count from both sides, and the same one once: "answer 4, costume 1" against "costume 1"
// gives 1 + 10 = 11. Against "answer 8, answer 9, costume 2" it gives 2 + 20 = 22, as the phone's
// answer is void but its costume is not. Looks are set, not added: "answer 4, look 2" against
// "look 3" leaves 2.
INSTANTIATE_TEST_SUITE_P(, WhoseReadingTest,
    Values(Evening{"page 5, leave", "page 7, leave", "7 0 0", false},
        Evening{"page 5, leave", "answer 8", "8 1 0", false}, //
        Evening{"page 5, leave", "costume 1", "5 10 0"},
        Evening{"page 5, leave", "costume 1, page 7, leave", "7 10 0", false},
        Evening{"answer 4", "page 9, leave", "4 1 0"},                                                 //
        Evening{"end 12", "page 9, leave", "12 0 0 done"}, Evening{"answer 4", "costume 1", "4 11 0"}, //
        Evening{"answer 4", "costume 1, page 9, leave", "4 11 0"},
        Evening{"answer 4", "page 9, costume 1, costume 2", "4 21 0"},
        Evening{"answer 4, costume 1", "costume 1", "4 11 0"}, Evening{"answer 4", "look 3, page 9, leave", "4 1 3"}, //
        Evening{"answer 4, look 2", "look 3", "4 1 2"}, Evening{"end 12", "costume 1, look 3", "12 10 3 done"},
        Evening{"answer 4", "mark 7, mark 9, leave", "4 1 0"},
        Evening{"mark 4, leave", "mark 9, leave", "9 0 9", false},
        Evening{"mark 4, answer 5", "mark 9, leave", "5 1 4"}, Evening{"mark 4, leave", "costume 1", "4 10 4"},
        Evening{"answer 4", "answer 8", "8 1 0", false}, Evening{"costume 1", "answer 8", "8 11 0", false},
        Evening{"costume 1, look 3", "page 9, leave", "9 10 3", false},
        Evening{"answer 4, costume 1", "answer 8, answer 9, costume 2", "9 22 0", false},
        Evening{"answer 4", "end 12", "12 0 0 done", false}));

TEST_F(ReadOnElsewhereTest, NamesAndClothesOfAVoidReadingGoWithIt)
{
    // One number serves as name and costume, so it tells whose choices count.
    const auto choose = [&](Device& device, int look) {
        Slots(device).SetCostumesData(Slot, {{.CurrentCostumeId = look}});
        Forget(Slots(device).SaveHeroNameAsync(Slot, QString("Name %1").arg(look)));
    };
    const struct
    {
        const char *here, *there;
        bool isOurs;
    } evenings[] = {
        {"page 5", "answer 8", false}, // the story has stayed open
        {"answer 6", "answer 10", false}, {"answer 7", "page 11, leave", true},
        {"costume 1", "answer 13", true}, // without a page
    };
    // "page 5" alone makes no save in Do, so the phone saves its place when it is asked for here.
    const auto reader = phone.run->Get<ChapterSaves>().PlaceWanted.Subscribe([&](StorySlot) { Forget(Leave(phone)); });
    int look = 1, counts = 1;
    choose(tablet, look);
    for (const auto& [here, there, isOurs] : evenings) {
        SCOPED_TRACE(here);
        Open(phone);
        phone.run->queue.isAsleep = true;
        choose(phone, ++look);
        Forget(Do(phone, here));
        Pass(20s);
        Wait(Do(tablet, there));
        Pass(20s);
        phone.run->queue.isAsleep = false;
        Pass(1min);
        // A void reading leaves the number that counted before. The phone chooses 2, 3, 4 and 5 in
        // turn, and 1, 1, 4 and 5 are expected.
        counts = isOurs ? look : counts;
        for (auto* device : {&phone, &tablet}) {
            Open(*device);
            EXPECT_EQ(Slots(*device).GetHeroName(Slot), QString("Name %1").arg(counts));
            EXPECT_EQ(Slots(*device).GetSaveCostumes(Slot, false)->CurrentCostumeId, counts);
        }
    }
}

TEST_F(ReadOnElsewhereTest, WhoseStoryIsOpenGoesOnWhenTheyHaveOnlyDressedElsewhere)
{
    Wait(Do(tablet, "costume 1, look 3"));
    Pass(10s);
    EXPECT_EQ(Wait(Do(phone, "page 5, leave")), ChapterSaveResult::Taken); // back from the background
    // The phone hasn't opened the story again, so the tablet's costume must have reached it while
    // it went on reading.
    EXPECT_EQ(Points(phone), 10);
    EXPECT_EQ(Wait(Do(phone, "answer 6")), ChapterSaveResult::Taken);
    EXPECT_EQ(OnServer(), "6 11 3");
    // The tablet hasn't opened the story since the phone's answer, so its page 7 doesn't count
    // although it is further on.
    Wait(Do(tablet, "page 7, leave")), Open(tablet);
    EXPECT_EQ(Place(tablet), 6);
}

// It notes only in the slot's own record what costumes have brought.
TEST_F(ReadOnElsewhereTest, ClothesThatWerePutOnInAnOlderGameComeToAnEveningWithoutANetwork)
{
    phone.run->queue.isAsleep = true;
    const auto saving = Do(phone, "answer 4, answer 5");
    Pass(20s);
    Wait(Do(tablet, "costume 1"));
    auto& save = server.PlayerOf("vera").stories[7].saved[1].chapters[chapter->id];
    auto data = *Json::Read<Json::Value>(save["gameData"].Text());
    // Taken out after the tablet has saved and before the phone wakes, so the phone meets a save
    // without these members. The costume's ten points and the phone's two answers still have to
    // make 12.
    for (const auto* const unknown : {"Looks", "BegunAt"})
        std::erase_if(data.EditMembers(), [&](const auto& member) { return member.first == unknown; });
    save.Set("gameData", QString(Json::Write(data)));
    phone.run->queue.isAsleep = false;
    Pass(1min);
    EXPECT_EQ(Wait(saving), ChapterSaveResult::Taken);
    EXPECT_EQ(OnServer(), "5 12 0");
}

// The phone never hears that its costume has arrived, and finds the next chapter begun with its points.
TEST_F(ReadOnElsewhereTest, ACostumeBringsItsPointsOnceAlsoWhenTheNextChapterWasBegunElsewhere)
{
    Let("save_chapter", Fate::AnswerLost);
    Forget(Do(phone, "costume 1"));
    // Time for the save to arrive and lose its answer. Then the queue sleeps, so the phone can't
    // repeat the save before the tablet has begun the next chapter.
    Pass(1s);
    phone.run->queue.isAsleep = true;
    Let("", Fate::Answered);
    Pass(5s);
    Open(tablet);
    Wait(Do(tablet, "end 12"));
    const auto next = FakeChapters::Make(7, 2);
    Wait(Slots(tablet).SaveNewChapterAsync(Slot, next, chapter, 0));
    Pass(10s);
    phone.run->queue.isAsleep = false;
    Pass(1min);
    Open(tablet);
    // Asked with the next chapter's id, as Points uses that of the first. 20 would mean that the
    // repeated costume was added to points that already contained it.
    EXPECT_EQ(tablet.run->Get<IRelationController>().GetRelationsWithCharacter(next->id, Friend), 10);
}

TEST_F(ReadOnElsewhereTest, CostumesBringTheirPointsAgainInAStoryThatWasBegunAnewElsewhere)
{
    Wait(Do(phone, "costume 1"));
    Pass(10s);
    phone.run->queue.isAsleep = true;
    // One costume has arrived before the reset and this one is still held back, and neither may
    // leave points or a note in the new story.
    Forget(Do(phone, "costume 2"));
    Pass(5s);
    Wait(tablet.run->Get<IResetProgressService>().ResetStoryProgress(Slot));
    Wait(Slots(tablet).SaveNewChapterAsync(Slot, chapter, nullptr, 0));
    Wait(Do(tablet, "answer 4"));
    Pass(10s);
    phone.run->queue.isAsleep = false;
    Pass(1min);
    for (auto* device : {&phone, &tablet}) {
        Open(*device);
        EXPECT_EQ(Points(*device), 1);
        EXPECT_EQ(CountBrought(*device), 0);
    }
}

TEST_F(ReadOnElsewhereTest, NoChapterBeginsAfterOneThatWasGivenUpElsewhere)
{
    Wait(Do(phone, "answer 4, end 12"));
    Pass(10s);
    Wait(tablet.run->Get<IResetProgressService>().ResetProgressToChapter(Slot, chapter));
    Pass(10s);
    // The phone still has the chapter as finished, although the tablet has given it up since.
    const auto next = Slots(phone).SaveNewChapterAsync(Slot, FakeChapters::Make(7, 2), chapter, 0);
    EXPECT_EQ(Wait(next), ChapterSaveResult::ReadOnElsewhere);
    EXPECT_THAT(server.PlayerOf("vera").stories[7].saved[1].chapters, IsEmpty()) << "without its points";
}

// The reader goes back to the menu, opens the story once more at once and answers there.
TEST_F(ReadOnElsewhereTest, NobodyWaitsForAPlaceThatIsJustBeingTold)
{
    for (const auto fate : {Fate::Answered, Fate::Late, Fate::Silent, Fate::AnswerLost, Fate::Refused})
        for (const auto readAgainAfter : {0s, 1s}) {
            SCOPED_TRACE(testing::Message() << int(fate) << " after " << readAgainAfter.count() << " s");
            // The rounds share one world, so slide and points are read anew. From slide 2 the
            // first round leaves at 3 and answers at 4, which gives "4 1 0"; the second gives "6 2
            // 0".
            const int page = Place(phone) + 1, points = Points(phone);
            server.wayBack = 500ms;
            Let("save_chapter", fate);
            Forget(Do(phone, QString("page %1, leave").arg(page)));
            Pass(readAgainAfter);
            // Taken after the pause, so that only the reader's waiting is measured.
            const auto since = loop.RealTime();
            Wait(OpenMenu(*phone.run, stories));
            Open(phone);
            EXPECT_LT(loop.RealTime() - since, 6s);
            EXPECT_EQ(Place(phone), page);
            Let("", Fate::Answered);
            EXPECT_EQ(Wait(Do(phone, QString("answer %1").arg(page + 1))), ChapterSaveResult::Taken);
            Pass(1min);
            EXPECT_EQ(OnServer(), QString("%1 %2 0").arg(page + 1).arg(points + 1));
        }
}

TEST_F(ReadOnElsewhereTest, WhoHasOnlyDressedElsewhereReadsOnAlsoWhereTheServerIsSlowToTellOfTheirPlace)
{
    server.backend.lag = 2.4s;
    Wait(Do(tablet, "costume 1"));
    Pass(20s);
    // The result isn't checked here. What matters is that the save of page 7 below is taken and
    // the phone's own earlier place isn't held against it.
    Wait(Do(phone, "page 5, leave"));
    Open(phone); // at once
    Pass(20s);
    EXPECT_EQ(Wait(Do(phone, "page 7, leave")), ChapterSaveResult::Taken);
}

TEST_F(ReadOnElsewhereTest, APlaceThatIsNeverAnsweredHoldsNobodyUpForLong)
{
    for (const auto readAgainAfter : {8s, 22s}) {
        const int page = Place(phone) + 1, points = Points(phone);
        Let("save_chapter", Fate::Silent);
        Forget(Do(phone, QString("page %1, leave").arg(page)));
        Pass(readAgainAfter);
        Open(phone);
        // Given while the save of the page before has had no answer, and this one gets none
        // either. The phone must still show the answer's slide below, and the server must count
        // its point once after the repeats.
        Forget(Do(phone, QString("answer %1").arg(page + 1)));
        const auto since = loop.RealTime();
        Wait(OpenMenu(*phone.run, stories));
        Open(phone);
        EXPECT_LT(loop.RealTime() - since, 12s) << "after " << readAgainAfter.count() << " s";
        EXPECT_EQ(Place(phone), page + 1);
        Let("", Fate::Answered);
        Pass(2min);
        EXPECT_EQ(OnServer(), QString("%1 %2 0").arg(page + 1).arg(points + 1));
    }
}

TEST_F(ReadOnElsewhereTest, WhatCouldntLeaveAnyMoreIsToldAtTheNextStartWhichWaitsForNothing)
{
    for (const bool isOnItsWay : {false, true}) {
        // First the save is still in the queue when the game is killed, then it has been under way
        // for 200 ms. The sleep is set in each round because it ends with the killed run.
        phone.run->queue.isAsleep = !isOnItsWay;
        const int page = Place(phone) + 1;
        Forget(Do(phone, QString("page %1, leave").arg(page)));
        Pass(200ms);
        Kill(phone);
        const auto since = loop.RealTime();
        Play(phone);
        EXPECT_LT(loop.RealTime() - since, 1s);
        Pass(5s);
        EXPECT_EQ(OnServer(), QString("%1 0 0").arg(page));
        Open(phone);
        EXPECT_EQ(Place(phone), page);
    }
}

TEST_F(ReadOnElsewhereTest, APlaceOnItsWayBringsBackNoChapterThatIsGivenUpAndNothingToWhoeverLogsIn)
{
    Let("save_chapter", Fate::Late);
    Forget(Do(phone, "page 5, leave"));
    Pass(300ms);
    // The late save can arrive after this reset, and the minute below gives it time to do so.
    Wait(phone.run->Get<IResetProgressService>().ResetStoryProgress(Slot));
    Pass(1min);
    EXPECT_TRUE(server.PlayerOf("vera").stories[7].saved[1].chapters.empty());

    Let("", Fate::Answered);
    // The tablet still has the old chapter open, and its save mustn't bring the chapter back
    // either.
    Wait(Do(tablet, "page 6, leave"));
    EXPECT_TRUE(server.PlayerOf("vera").stories[7].saved[1].chapters.empty());
    Wait(Slots(phone).SaveNewChapterAsync(Slot, chapter, nullptr, 2));
    Pass(10s);
    // Not waited for, so that the player logs out with the place still to be told. It mustn't go
    // to the next player, and has to arrive once the first one is back.
    Forget(Do(phone, "page 7, leave"));
    phone.run->LogOut();
    LogIn(phone, "olga");
    Wait(OpenMenu(*phone.run, stories));
    Pass(1min);
    EXPECT_FALSE(server.PlayerOf("olga").stories.contains(7));
    phone.run->LogOut();
    LogIn(phone, "vera");
    Wait(OpenMenu(*phone.run, stories));
    Pass(5s);
    EXPECT_EQ(OnServer(), "7 0 0");
}

} // namespace
