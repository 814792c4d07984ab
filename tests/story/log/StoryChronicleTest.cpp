/*
 * Tests the log of slides read and choices taken, which is kept on the device for each player. The
 * service runs on a real local save in a temporary folder. Entering a player opens their save and
 * has the service read it anew, so entering the same player twice stands for a restart. Old and
 * damaged logs are written straight into the save before such an entry.
 */
#include "story/log/StoryChronicleService.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "save/SaveLoad.h"
#include "story/model/SlideModel.h"

#include <QTemporaryDir>

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

struct StoryChronicleTest : Test
{
    StoryChronicleTest()
    {
        device.Construct(life);
        service.Construct(device);
        Enter("vera");
    }
    ~StoryChronicleTest() override { device.Dispose(); }

    // The device has to be opened for the player first, as the service reads its log from there.
    void Enter(const QString& player)
    {
        device.Open(player);
        service.BeginPlayer();
    }
    // A slide without a choice is logged with its own id as what was taken, which is why the tests
    // expect pairs such as (5, 5).
    void Say(int chapter, int slide)
    {
        SlideModel said;
        said.id = slide;
        service.SaveReplicaData({7, 1}, chapter, said);
    }
    // The slides, and what was taken there.
    std::vector<std::pair<int, int>> Log(int chapter) const
    {
        std::vector<std::pair<int, int>> log;
        for (const auto& step : service.GetCache({7, 1}, chapter))
            log.emplace_back(step.Slide, step.SlideId);
        return log;
    }

    const QTemporaryDir folder;
    // A member rather than a line in the constructor, so that the data folder is redirected before
    // the device below is made.
    const bool isAtHome = qputenv("XDG_DATA_HOME", folder.path().toUtf8());
    FrameLoop loop;
    AppLife life;
    LocalSaveLoad device;
    StoryChronicleService service;
};

} // namespace

TEST_F(StoryChronicleTest, HoldsTheSlidesOfOneChapterAsTheyWereRead)
{
    Say(101, 5);
    SlideModel question;
    question.id = 6;
    question.choices.resize(2);
    question.choices[0].id = 61;
    question.choices[1].id = 62;
    service.SaveChoiceData({7, 1}, 101, question, question.choices[0]);
    Say(101, 7);
    // The same question answered again adds a step instead of replacing the first: both (6, 61)
    // and (6, 62) stay, in the order read.
    service.SaveChoiceData({7, 1}, 101, question, question.choices[1]);
    EXPECT_THAT(Log(101), ElementsAre(Pair(5, 5), Pair(6, 61), Pair(7, 7), Pair(6, 62)));

    Enter("vera"); // the same after a new start
    EXPECT_THAT(Log(101), ElementsAre(Pair(5, 5), Pair(6, 61), Pair(7, 7), Pair(6, 62)));
    EXPECT_THAT(service.GetCache({7, 1}, 101).at(1).AllChoiceIds, Optional(ElementsAre(61, 62)));
    EXPECT_THAT(Log(102), IsEmpty());

    // A slot holds the log of one chapter at a time, so the first slide of 102 drops what was kept
    // for 101.
    Say(102, 9);
    EXPECT_THAT(Log(102), ElementsAre(Pair(9, 9)));
    EXPECT_THAT(Log(101), IsEmpty());
    service.ClearData({7, 1});
    EXPECT_THAT(Log(102), IsEmpty());
}

TEST_F(StoryChronicleTest, EveryPlayerHasALogOfTheirOwnAndADamagedOneIsEmpty)
{
    Say(101, 5);
    Enter("lev");
    EXPECT_THAT(Log(101), IsEmpty());
    Say(101, 8);
    Enter("vera");
    EXPECT_THAT(Log(101), ElementsAre(Pair(5, 5)));

    Log::SetPrinting(false);
    // The text breaks off in the middle of a key. It must be read as an empty log that can be
    // written to again; printing is off meanwhile to keep the expected complaint out of the
    // output.
    device.SaveData({"StoryChronicleServicePlayerPrefsKey", R"({"7":{"1":{"chapterId":101,"slid)"});
    Enter("vera");
    Log::SetPrinting(true);
    EXPECT_THAT(Log(101), IsEmpty());
    Say(101, 6);
    EXPECT_THAT(Log(101), ElementsAre(Pair(6, 6)));
}

TEST_F(StoryChronicleTest, ALogOfAnOlderGameIsReadOn)
{
    // The older form keeps the steps in an object keyed by slide id instead of a list, together
    // with the place where the reader stood, here 8.
    device.SaveData({"StoryChronicleServicePlayerPrefsKey", R"({"7":{"1":{"chapterId":101,"slidesChoices":{
        "5":{"AllChoiceIds":null,"SlideId":5,"Earned":{}},"6":{"AllChoiceIds":[61,62],"SlideId":62,"Earned":{"3":1}}},
        "place":8}}})"});
    Enter("vera");
    EXPECT_THAT(Log(101), ElementsAre(Pair(5, 5), Pair(6, 62)));
    // The reader goes on at the very slide noted as the place, so the old steps are kept under the
    // new chapter id instead of being dropped.
    Say(909, 8); // the chapter has another id by now
    EXPECT_THAT(Log(909), ElementsAre(Pair(5, 5), Pair(6, 62), Pair(8, 8)));
    // The way to 8 holds the steps before it, 5 leading to 6 and 6 to 8; slide 8 itself isn't one
    // of them.
    const auto way = service.GetWayTo({7, 1}, 8);
    ASSERT_EQ(way.size(), 2);
    EXPECT_EQ(way[0].Next, 6);
    EXPECT_EQ(way[1].Next, 8);
    EXPECT_THAT(way[1].Earned, ElementsAre(Pair(3, 1)));
}
