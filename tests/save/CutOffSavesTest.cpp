/*
 * Lets the phone and the tablet disagree about one save, because an answer is lost or late, the
 * disk is full or a game ends early, and checks which state stays. The constructor begins chapter
 * 1 at slide 1 and leaves the phone running, so each test starts from there. Spoil sets how calls
 * are answered, RenameElsewhere plays the other device, and Saved reads the server's record
 * directly.
 */
#include "tests/save/SaveWorld.h"
#include "tests/support/FullDisk.h"

using namespace Code;
using namespace testing;

namespace {

// The phone has saved something without hearing an answer, and the player has gone on with the tablet since.
struct CutOffSavesTest : Test, SaveWorld
{
    const StorySlot slot{7, 1};
    const Shared<ChapterModel> first = FakeChapters::Make(7, 1), second = FakeChapters::Make(7, 2);

    CutOffSavesTest()
    {
        *first->slides = {1, 2, 3, 4, 5, 6, 7, 8, 9};
        *second->slides = {11, 12};
        auto& run = Play(phone);
        Wait(Slots(run).LoadSlotsAsync(7, SlotsLoadingMode::Default));
        Wait(Slots(run).SaveNewChapterAsync(slot, first, nullptr, 1));
        Pass(10s);
    }
    static ISlotsService& Slots(GameRun& run) { return run.Get<ISlotsService>(); }
    // As a story is opened to read on in it.
    GameRun& Open(Device& device)
    {
        auto& run = Play(device);
        Wait(Slots(run).PrepareSlot(slot));
        Wait(Slots(run).AddRelationProgressAsync({slot}, {}));
        Wait(Slots(run).SaveStoryAndGameData(slot));
        return run;
    }
    // Applies to both devices and replaces the rule before, so it has to be lifted before the
    // tablet plays.
    void Spoil(const QString& address, Fate fate)
    {
        server.fate = [=](const RequestData& call) { return call.Url.contains(address) ? fate : Fate::Answered; };
    }
    const auto& Saved() { return server.PlayerOf("vera").stories[7].saved[1]; }
    QString SavedName() { return Json::Read<StoryGameData>(Saved().story["gameData"].Text())->heroName; }
    // Also restores the connection, which the tests that have spoilt it rely on.
    void RenameElsewhere(const QString& name)
    {
        Spoil("", Fate::Answered);
        Wait(Slots(Open(tablet)).SaveHeroNameAsync(slot, name));
        Pass(10s);
        Kill(tablet);
    }
};

TEST_F(CutOffSavesTest, WhatWasReadElsewhereTakesThePlaceOfAVoidChange)
{
    Spoil("save_chapter", Fate::Lost);
    Forget(Slots(*phone.run).SaveCurrentChapterAsync(slot, first, 4));
    Pass(1s);
    Kill(phone);
    Spoil("", Fate::Answered);
    Wait(Slots(Open(tablet)).SaveLastChapterAsync(slot, first, 9));
    Pass(10s);

    auto& menu = Play(phone);
    Pass(10s);
    EXPECT_TRUE(Slots(menu).GetChapterPlace(slot, first->id).IsDone) << "in the menu";
    Kill(phone);
    auto& next = Open(phone);
    EXPECT_TRUE(Slots(next).GetChapterPlace(slot, first->id).IsDone) << "in the story";
    Wait(Slots(next).SaveNewChapterAsync(slot, second, first, 11));
    Pass(10s);
    const auto place = ChapterPlace::Of(Saved().chapters.at(second->id)["gameData"].Text(), second->id, 2, false);
    ASSERT_EQ(place.Notes.size(), 2u);
    // All 9 slides of the first chapter are carried into the second one's save, where the phone by
    // itself had only got to slide 4.
    EXPECT_EQ(place.Notes.front().Read.Count(), 9);
}

// An earlier choice waits for the answer to the later one.
TEST_F(CutOffSavesTest, WhoHearsThatTheirChangeIsVoidFindsWhatTookItsPlace)
{
    auto& slots_ = Slots(*phone.run);
    server.wayBack = 4s;
    const auto choice = slots_.SaveCurrentChapterAsync(slot, first, 4);
    int shown = 0;
    // Taken inside the callback, so the new slide must already be there when the caller is told,
    // not a moment later.
    choice.WhenDone([&] { shown = slots_.GetChapterPlace(slot, first->id).LastSlideId; });
    auto& save = server.PlayerOf("vera").stories[7].saved[1].chapters[first->id];
    const auto data = [&] { return *Json::Read<Json::Value>(save["gameData"].Text()); };
    // The answer needs 4s on its way back. This waits up to 30s until slide 4 is on the server, so
    // that the second choice is made while the first is still unanswered.
    for (int i = 0; i < 300 && data()["LastSlideId"].Int() != 4; ++i)
        Pass(100ms);
    const auto later = slots_.SaveCurrentChapterAsync(slot, first, 5);
    // Changes the server's record directly, as another device would, with no time passing since
    // the second choice.
    save.Set("gameData", QString(Json::Write(data().Set("LastSlideId", 9))));
    EXPECT_EQ(Wait(choice), ChapterSaveResult::ReadOnElsewhere);
    EXPECT_EQ(shown, 9);
}

// It was begun on both devices at once, and the tablet's game ended before it could save anything.
TEST_F(CutOffSavesTest, NobodyStandsOnTheirOwnSlideWithAnothersPoints)
{
    // Slide 7 is noted on the tablet without a chapter save after it, so once restarted it has to
    // show slide 1, with which the constructor began.
    Slots(Play(tablet)).SaveSlide(slot, first->id, 7, {});
    Kill(tablet);
    EXPECT_EQ(Slots(Open(tablet)).GetLastSavedSlide(slot, first->id), 1);
}

// Whether the old name has arrived or not, the one that was given elsewhere since is newer.
TEST_F(CutOffSavesTest, ANameIsntSentAgainOverTheOneThatWasGivenElsewhereSince)
{
    // AnswerLost leaves Maria on the server, Lost leaves that name on the phone alone, and the
    // phone can't tell the two apart.
    for (const auto fate : {Fate::AnswerLost, Fate::Lost})
        for (const bool isKilled : {true, false}) {
            SCOPED_TRACE(testing::Message() << int(fate) << (isKilled ? ", the game ends" : ", the game stays open"));
            Spoil("save_story", fate);
            Forget(Slots(*phone.run).SaveHeroNameAsync(slot, "Maria"));
            Pass(1s);
            if (isKilled)
                Kill(phone);
            RenameElsewhere("Olga");
            if (isKilled)
                Open(phone);
            Pass(1min);
            EXPECT_EQ(SavedName(), "Olga");
            EXPECT_EQ(Slots(*phone.run).GetSlotViewModels(7).at(1)->StoryModel->GameData->heroName, "Olga");
            Wait(Slots(*phone.run).SaveHeroNameAsync(slot, "Anna"));
            EXPECT_EQ(SavedName(), "Anna") << "what is chosen afterwards counts";
            Pass(10s);
        }
}

TEST_F(CutOffSavesTest, AFullDeviceDoesntBringBackAnOlderName)
{
    server.wayBack = 1s;
    const auto naming = Slots(*phone.run).SaveHeroNameAsync(slot, "Maria");
    // Stops as soon as the server has the name, while its answer is still on the way, so the
    // phone's files are finished before it has heard.
    while (SavedName() != "Maria")
        Pass(100ms);
    Preferences::FinishWriting();
    {
        const FullDisk full;
        Wait(naming);
        Pass(10s);
        // Has to happen while the disk is full, or the news of the answer could still be stored
        // once there is room again.
        Preferences::FinishWriting();
        ServerMemory::FinishWriting();
    }
    server.wayBack = 0s;
    Kill(phone);
    RenameElsewhere("Olga");
    Open(phone);
    Pass(10s);
    EXPECT_EQ(SavedName(), "Olga");
}

} // namespace
