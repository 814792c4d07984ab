/*
 * Visits the wardrobe that is opened from a story's page in the main menu and checks its picture,
 * moving layer, music and sparks, also when the server is late, silent or answers 404. Each test
 * begins the story once and goes back to the menu before it enters the room. Server faults have to
 * be set before the entry they are meant for, and are lifted before the steps that need the files
 * again.
 */
#include "content/IMainAudioSource.h"
#include "platform/Mixer.h"
#include "platform/StopAfter.h"
#include "story/stage/BackgroundCompositionSystem.h"
#include "tests/support/GameTest.h"
#include "ui/parts/Sparks.h"

using namespace Code;

namespace {

const QString LeaveStory = "tap topPanel\ntap exit\nmenu\n";
// EnterRoom starts from the menu, FromPage from the story's page when that is open already.
const QString FromPage = "tap wardrobe\nsee wear\nwait 1\n", EnterRoom = "tap Фонарщица\n" + FromPage;
const QString LeaveRoom = "tap leaveWardrobe\ngone WardrobeStoryScreen\nsee MainMenuScreen\n";

struct WardrobeRoomTest : GameTest
{
    AudioSource& MenuMusic() { return Get<IMainAudioSource>().AudioSource(); }
    // Silences the menu's music and listens to what the mixer still gives, so a sound from the
    // room can't hide behind it.
    bool IsAnythingElseHeard()
    {
        const bool isPlaying = MenuMusic().IsPlaying();
        MenuMusic().Pause();
        std::vector<float> samples(4 * Clip::Rate); // two seconds; the first have what is cut off
        Get<Mixer>().Render(samples);
        Get<Mixer>().Render(samples);
        // Started again only if it was playing, so the question changes nothing for the checks
        // that follow.
        if (isPlaying)
            MenuMusic().Play();
        // Anything up to a thousandth counts as silence.
        return std::ranges::any_of(samples, [](float sample) { return std::abs(sample) > 0.001f; });
    }
};

} // namespace

TEST_F(WardrobeRoomTest, ItsLanternSwings)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n" + LeaveStory +
                     EnterRoom + "see AnimatedLayer"));
}

TEST_F(WardrobeRoomTest, HasMusicOfItsOwnAndTheMenuItsOwnAgain)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n" + LeaveStory));
    EXPECT_TRUE(MenuMusic().IsPlaying());

    // Whoever leaves before the room's picture and music have come isn't followed by them.
    ASSERT_TRUE(
        Play("server fault wardrobe late times 0 lasts 20\n" + EnterRoom + LeaveRoom + "server faults off\nwait 10"));
    EXPECT_TRUE(MenuMusic().IsPlaying());
    EXPECT_FALSE(IsAnythingElseHeard());

    // The usual visit for comparison: the room's music takes the place of the menu's and gives it
    // back on the way out.
    ASSERT_TRUE(Play(EnterRoom));
    EXPECT_FALSE(MenuMusic().IsPlaying());
    EXPECT_TRUE(IsAnythingElseHeard());
    ASSERT_TRUE(Play(LeaveRoom));
    EXPECT_TRUE(MenuMusic().IsPlaying());
    EXPECT_FALSE(IsAnythingElseHeard());
}

TEST_F(WardrobeRoomTest, SparksAnswerAlsoWhoPutsOnWhatIsWornAlready)
{
    ASSERT_TRUE(Play(
        ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n" + LeaveStory + EnterRoom));
    const auto* sparks = FindItem<Sparks>(*game->Running().Window().contentItem());
    ASSERT_TRUE(sparks);
    // Shows that the sparks seen below come from the tap.
    EXPECT_TRUE(sparks->childItems().isEmpty());
    // Nothing else was chosen, so this puts on what is worn already. Sparks are short, hence the
    // look after 0.3 seconds.
    ASSERT_TRUE(Play("tap wear\nwait 0.3"));
    EXPECT_FALSE(sparks->childItems().isEmpty());
}

// Its files are there, and it still waits for the picture.
TEST_F(WardrobeRoomTest, WhoWaitsNoLongerIsLedOut)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n" + LeaveStory +
                     "restart\n" + InMenu +
                     "server fault /Slides/ late lasts 18 times 0\nserver fault wardrobe_room silence times 0\n"
                     "tap Фонарщица\ntap wardrobe\n"));
    // Searched anew at each call, since the screen is created and destroyed during the test.
    const auto isThere = [&] { return FindItem(*game->Running().Window().contentItem(), "WardrobeStoryScreen"); };
    // The room has to exist behind the loading screen before it is left, or the test would only
    // cancel the loading of files.
    Wait(WaitUntil(isThere, StopAfter(60s)));
    ASSERT_TRUE(Play("tap leaveLoading\ngone LoadingScreen\nsee MainMenuScreen\nserver faults off\n"));
    EXPECT_FALSE(isThere());
    EXPECT_TRUE(MenuMusic().IsPlaying());
    // The visit after the cancelled one starts from the page, which shows where the player was led
    // back to.
    EXPECT_TRUE(Play(FromPage + LeaveRoom)) << "the story's page is open again";
}

TEST_F(WardrobeRoomTest, OpensWithoutItsPictureWhichComesLater)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n" + LeaveStory));
    const auto enter = [this] {
        // Real time, because the last check is about how long a player is kept waiting.
        const auto start = loop.RealTime();
        EXPECT_TRUE(Play("tap Фонарщица\ntap wardrobe\nsee wear\ngone LoadingScreen\n"));
        return loop.RealTime() - start;
    };
    const auto isFurnished = [this] {
        // Holds only while the room is open, as the item is used without a check for null.
        const auto* room = FindItem<BackgroundCompositionSystem>(*game->Running().Window().contentItem());
        return !room->Image().isNull();
    };
    const auto isMoving = [this] {
        return FindItem(*game->Running().Window().contentItem(), "AnimatedLayer") != nullptr;
    };
    // With 404 the picture is refused outright; the silence set further down leaves the request
    // without an answer.
    ASSERT_TRUE(Play("server fault wardrobe_room 404 times 0"));
    enter();
    ASSERT_TRUE(Play("wait 5"));
    EXPECT_FALSE(isFurnished());
    EXPECT_TRUE(isMoving()) << "it needs no picture behind it";
    ASSERT_TRUE(Play(LeaveRoom + "wait 60\nserver faults off\nserver fault wardrobe_room silence times 0"));
    const auto without = enter();
    EXPECT_FALSE(isFurnished());
    game->Server().EndFaults();
    // The room stays open meanwhile, so the picture has to be put into it without another visit.
    Wait(WaitUntil(isFurnished, StopAfter(30s)));
    ASSERT_TRUE(Play(LeaveRoom));
    // Enters once more, now with the picture at hand. The silent server may have cost less than
    // 3.5 seconds more than this.
    EXPECT_LT(without - enter(), 3.5s);
    EXPECT_TRUE(isFurnished());
}
