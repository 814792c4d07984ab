/*
 * Reads stories while the network goes and returns, and checks that place, points and coffee come
 * out as if it had stayed. TunnelTest plays on small chapters of its own from Studio, in which
 * points tell exactly what was read. The random fixtures build on it: Try plays steps and lets
 * Travel switch the network meanwhile, until a calm time follows in which the end must be reached.
 * Several tests damage the local saves before a restart, so that what is found afterwards must
 * have reached the server. SampleTunnelTest leaves Studio out.
 */
#include "economy/ICurrencyService.h"
#include "platform/Preferences.h"
#include "reader/StoryReading.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/widgets/StoryStatsView.h"
#include "tests/support/GameTest.h"
#include "tests/support/Setting.h"
#include "tests/support/Studio.h"

#include <random>
#include <sstream>

namespace Code {

namespace {

// Where there is no network, a chapter is read to its end all the same, and the menu is never closed.
struct TunnelTest : GameTest
{
    // The second number of a pair is the slide's id, which "see Slide 11" shows and ReadElsewhere
    // looks for. The first is what the tests pass to Point: it gives 1 once the reader has gone on
    // from that slide. At Slide 14, then, 1001 to 1003 have their point and 1004 doesn't yet.
    Studio studio{{{.id = 101, .order = 1, .isOpen = true, .slides = {{1001, 11}, {1002, 12}, {1003, 13}, {1004, 14}}},
        {.id = 102, .order = 2, .isOpen = true, .slides = {{1005, 21}, {1006, 22}}},
        {.id = 103, .order = 3, .isOpen = true, .slides = {{1007, 31}, {1008, 32}, {1009, 33}}}}};

    // The base is constructed before studio is, so the game has to begin again now that there are
    // chapters to offer.
    TunnelTest() { BeginAnew(); }
    // Hides the base's method of this name. The variable is set for the start alone, so that other
    // tests in this process find their usual stories.
    void BeginAnew()
    {
        qputenv("LAMPLIGHT_CONTENT", studio.Folder().toUtf8());
        GameTest::BeginAnew();
        qunsetenv("LAMPLIGHT_CONTENT");
    }
    int Coffee() { return Get<ICurrencyService>().softCurrencyProperty(); }
    int Point(int character)
    {
        // Asks for the chapter that is open now, so a story has to be open when this is called.
        return Get<IRelationController>().GetRelationsWithCharacter(Get<OpenStory>().currentChapterId, character);
    }
    // The same player, on another device.
    void ReadElsewhere(int slide)
    {
        // The copy below has to hold the player's current login, and that may still be on its way
        // to the disk.
        Preferences::FinishWriting();
        const QTemporaryDir device;
        const auto login = device.filePath("preferences.json");
        QFile::copy(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/preferences.json", login);
        const auto& server = game->Server();
        const auto here = qgetenv("XDG_DATA_HOME");
        // The second reader gets a folder of its own while it is constructed. Then the variable is
        // put back, so that the running game goes on with its own files.
        qputenv("XDG_DATA_HOME", device.path().toUtf8());
        StoryReading reading({.addresses = {server.Url(), {}, {}, {}, {server.ContentUrl()}}, .preferences = login});
        qputenv("XDG_DATA_HOME", here);
        Wait(reading.Enter());
        ASSERT_TRUE(Wait(reading.Open(reading.GetStoriesWithChapters().front())));
        // The slide has to lie ahead of the place where the chapter opens, as the reader can only
        // go forward.
        while (reading.Chapter().Slide().id != slide)
            ASSERT_TRUE(Wait(reading.Chapter().GoOn()));
        ASSERT_TRUE(Play("wait 15"));
    }
    void ExpectWithin(Seconds most, const QString& steps)
    {
        const auto from = loop.RealTime();
        ASSERT_TRUE(Play(steps));
        EXPECT_LE(loop.RealTime() - from, most) << steps.toStdString();
    }
};

// The network goes and returns at any moment. Whoever plays does what anybody would with what they see.
struct RandomTunnelsTest : TunnelTest
{
    std::mt19937 chance;
    std::ostringstream diary;
    Seconds nextTurn{};
    bool isTunnel = false, isWell = false;

    double UpTo(double most) { return std::uniform_real_distribution(0., most)(chance); }
    std::ostream& Tell() { return diary << '\n' << loop.RealTime().count() << ' '; }
    void Travel()
    {
        if (isWell || loop.RealTime() < nextTurn)
            return;
        isTunnel = !isTunnel;
        // Half of the turns last up to 5 s and the other half up to 60, so both short gaps and
        // long tunnels occur.
        nextTurn = loop.RealTime() + Seconds(UpTo(UpTo(2) < 1 ? 5 : 60));
        // Ends the last trouble before another begins, so that they don't add up and a stopped
        // server is back.
        Calm();
        // Silence stands here twice and so makes up two draws in seven. The draw happens on the
        // way out of a tunnel too, where nothing uses it; leaving it out there would change what a
        // seed plays.
        const auto* kind = std::array{"silence", "hangup", "late", "silence", "stop", "half", "page"}[size_t(UpTo(7))];
        if (isTunnel && kind == std::string_view("stop"))
            game->Server().Stop();
        else if (isTunnel)
            game->Server().Fail({.kind = kind, .times = 0, .lasts = Seconds(UpTo(20))});
        Tell() << "the network " << (isTunnel ? kind : "is back");
    }
    void Calm()
    {
        game->Server().EndFaults();
        game->Server().Return();
    }
    bool Try(const QString& steps)
    {
        // A move whose target isn't on the screen has to fail quickly, since ReadOn may try a
        // dozen of them in a row.
        game->Journey().SetPatience(0.1s);
        const auto done = game->Journey().Play(steps);
        for (; !done.IsDone(); loop.Step(50ms)) {
            // Called between the steps of the clock, so the network can also change in the middle
            // of a move.
            Travel();
            Settle(game->Server());
        }
        // Only what worked is noted; most tries are in vain and would bury the way that was taken.
        if (!done.IsFailed())
            Tell() << steps.toStdString();
        return !done.IsFailed();
    }
    // The first of them that can be done.
    void ReadOn()
    {
        // Tried from the front until one works, so where several could be tapped the order
        // decides.
        static const QStringList moves{"tap Забрать", "tap notNow", "tap primary", "tap StartUp.TryAgain", "tap guest",
            "tap beginChapter", "tap !", "tap continue", "tap story", "tap play", "tap Фонарщица", "tap close"};
        // One time in twelve. If the player isn't in a story the attempt fails, and the usual
        // moves follow.
        if (UpTo(12) < 1 && Try("tap topPanel\ntap exit"))
            return;
        if (UpTo(4) < 1 && Try("tap leaveLoading"))
            return;
        static const QStringList breaks{
            "restart", "kill", "away 20", "away 200", "tap settings\ntap Войти в другой профиль\ntap guest"};
        // One time in sixteen. It counts as the move of this round even if it fails, unlike the
        // ways out above.
        if (UpTo(16) < 1) {
            Try(breaks[int(UpTo(double(breaks.size())))]);
            return;
        }
        for (const auto& move : moves)
            if (Try(move))
                return;
    }
    // Hides the Play that takes steps, which is why that one is called by its full name below.
    void Play(int seed)
    {
        SCOPED_TRACE(seed);
        chance.seed(unsigned(seed));
        diary.str({});
        isWell = true;
        BeginAnew();
        ASSERT_TRUE(TunnelTest::Play(ComeIn));
        // A known amount of coffee, against which the end is reckoned.
        ASSERT_TRUE(TunnelTest::Play(
            "server balance coffee 50\ntap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 11"));
        isWell = false;
        const auto lastTunnel = loop.RealTime() + 10min;
        // There is no limit while the network still changes; it is set once all is well.
        auto end = Seconds::max();
        // Slide 32 is the second of the third chapter, so two whole chapters and a slide have been
        // read when it shows.
        while (!Try("see Slide 32")) {
            if (!isWell && loop.RealTime() > lastTunnel) {
                Tell() << "all is well";
                isWell = true;
                end = loop.RealTime() + 5min; // with a break
                Calm();
            }
            ASSERT_LT(loop.RealTime(), end) << diary.str();
            ReadOn();
            // One wait in four lasts up to 20 s, the others up to 3.
            Try(QString("wait %1").arg(UpTo(UpTo(4) < 1 ? 20 : 3)));
        }
        // The slide may have been reached before the ten minutes were over, in a tunnel even, so
        // calm has to be made here too.
        isWell = true;
        Calm();
        game->Journey().SetPatience(3min);
        // The minute lets the game send what it still owes. After that the local saves are
        // damaged, so place and points must come from the server.
        ASSERT_TRUE(TunnelTest::Play("wait 60\ndamage saves/\nrestart\nmenu\ntap Фонарщица\ntap play\nsee Slide 32"))
            << diary.str();
        // 1007 belongs to Slide 31, the last one behind the reader, so seven points are due, and
        // none of them twice.
        for (int point = 1001; point <= 1007; ++point)
            EXPECT_EQ(Point(point), 1) << point << diary.str();
        // Three chapters were begun for a cup each, which leaves 47, however often they were left
        // and opened again.
        EXPECT_EQ(Coffee(), 50 - 3) << diary.str();
    }
};

// From bundles whose files still come, by somebody who also dresses in the menu between leaving and reading on.
struct RandomDressedTunnelsTest : RandomTunnelsTest
{
    static constexpr int End = 101021;

    // What the chapter sounds like, and has brought.
    QStringList Kept()
    {
        // A line such as "101021: 101" says that the slide has its first music and its sound but
        // no second music. Slides that aren't there are passed over, and so are the points if the
        // chapter has none.
        const auto& open = Get<OpenStory>();
        QStringList kept;
        for (const auto& slide : *open.slides)
            if (slide)
                kept << QString("%1: %2%3%4")
                            .arg(slide->id)
                            .arg(bool(ClipOf(slide->MusicPrimary)))
                            .arg(bool(ClipOf(slide->MusicSecondary)))
                            .arg(bool(ClipOf(slide->Sound)));
        if (const auto* points = Get<IRelationController>().GetAllCharactersRelations(open.currentChapterId))
            for (const auto& [character, relation] : *points)
                kept << QString("%1 has %2").arg(character).arg(relation.Points);
        // Two lists are compared as a whole, so the order in which slides and characters come
        // mustn't matter.
        kept.sort();
        return kept;
    }
    void ReadOnOrDress()
    {
        // This taps nothing and merely asks whether the wardrobe is open. There one of four moves
        // is drawn, and it counts as the round even if it fails.
        if (Try("see WardrobeStoryScreen")) {
            static const QStringList moves{"tap Внешность", "tap nextItem", "tap wear", "tap leaveWardrobe"};
            Try(moves[int(UpTo(double(moves.size())))]);
            return;
        }
        // The first that works ends the chain: leaving is tried one time in five, the wardrobe
        // every other time, and else the answer is tapped.
        const bool isDone = (UpTo(5) < 1 && Try("tap topPanel\ntap exit")) || (UpTo(2) < 1 && Try("tap wardrobe")) ||
                            Try("tap Коснуться стекла");
        if (!isDone)
            ReadOn();
    }
    void Play(int seed)
    {
        SCOPED_TRACE(seed);
        chance.seed(unsigned(seed));
        diary.str({});
        isWell = true;
        // The base's method, not TunnelTest's, so that the sample stories are played and not the
        // small chapters.
        GameTest::BeginAnew();
        ASSERT_TRUE(TunnelTest::Play(
            "bundles 101\n" + ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"));
        isWell = false;
        const auto lastTunnel = loop.RealTime() + 5min;
        auto end = Seconds::max();
        // Being at the slide isn't enough: its phrase has to be seen as well, which a loading
        // screen or the wardrobe would prevent.
        while (Get<OpenStory>().CurrentSlideId != End || !Try("see phrase")) {
            if (!isWell && loop.RealTime() > lastTunnel) {
                Tell() << "all is well";
                isWell = true;
                end = loop.RealTime() + 20min; // with breaks, and much to put on
                Calm();
            }
            ASSERT_LT(loop.RealTime(), end) << diary.str();
            ReadOnOrDress();
            Try(QString("wait %1").arg(UpTo(UpTo(4) < 1 ? 20 : 3)));
        }
        isWell = true;
        Calm();
        game->Journey().SetPatience(3min);
        ASSERT_TRUE(TunnelTest::Play("wait 60\nalike last\n")) << diary.str();
        // Taken before the restart and compared with what the same chapter holds once it is opened
        // anew. A clip or point that came in the tunnels only by half would make a difference.
        const auto kept = Kept();
        ASSERT_TRUE(TunnelTest::Play("restart\nmenu\ntap Фонарщица\ntap play\nsee phrase\nwait 60\nalike last\n"))
            << diary.str();
        EXPECT_EQ(kept, Kept()) << "as whoever opens it anew finds it\n" << diary.str();
    }
};

} // namespace

TEST_F(TunnelTest, AChapterIsLeftAndReadToItsEndWithoutAServer)
{
    const QString toSlide = "wait 3\ntap story\nsee Slide ";
    ASSERT_TRUE(Play(ComeIn));
    const int coffee = Coffee();
    ASSERT_TRUE(Play("tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 11\n" + toSlide +
                     "12\n"
                     "wait 3\nserver fault / silence times 0\n" +
                     toSlide + "13\nwait 3\ntap topPanel\n"));
    ExpectWithin(1s, "tap exit\nsee MainMenuScreen\nsee Фонарщица\ngone LoadingScreen\n");
    // The server is silent rather than gone, so the game has to give up waiting by itself; the 8 s
    // include that.
    ExpectWithin(8s, "tap Фонарщица\ntap play\nsee Slide 13\n");
    // The chapter is finished without a server, and the last minute with the network back is there
    // to send it.
    ASSERT_TRUE(Play(toSlide + "14\nwait 3\ntap story\nsee LastSlideScreen\nwait 15\ntap closeChapter\n"
                               "see MainMenuScreen\nserver faults off\nwait 60\n"));

    ASSERT_TRUE(Play("damage saves/\nrestart\nmenu\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 21\n"));
    for (const int point : {1001, 1002, 1003, 1004})
        EXPECT_EQ(Point(point), 1) << point;
    // One cup for the first chapter, which was read in the tunnel, and one for the second that has
    // just begun.
    EXPECT_EQ(Coffee(), coffee - 2);
}

TEST_F(TunnelTest, InAnotherLanguageTheMenuOpensTooAndLeadsBackIntoTheStory)
{
    ASSERT_TRUE(
        Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 11\nwait 3\ntap story\n"
                      "see Slide 12\nlanguage en\nwait 6\nserver fault / silence times 0\ntap topPanel\n"));
    // The language was changed 6 s before the tunnel began, so the menu has to open with whatever
    // has come by then.
    ExpectWithin(11s, "tap exit\nsee MainMenuScreen\ngone LoadingScreen\n");
    ExpectWithin(8s, "tap All stories\ntap Фонарщица\ntap play\ntap Read it in Russian\nsee Slide 12\n");
}

TEST_F(TunnelTest, WhatWasReadInOneThatBeganWhileTheStoryOpenedIsntLostToAnAnswerFromBefore)
{
    // The answer asked for by tapping play knows of Slide 12 and is 40 s late. Slides 13 and 14
    // are read before it can come, within the first seconds of the tunnel's end, and it mustn't
    // set the reader back.
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 11\nwait 3\n"
                              "tap story\nsee Slide 12\nwait 3\ntap topPanel\ntap exit\nsee MainMenuScreen\nwait 15\n"
                              "server fault load_chapter late times 0 lasts 40\ntap Фонарщица\ntap play\nwait 2\n"
                              "server fault / silence times 0\n"));
    ExpectWithin(11s, "see Slide 12\n");
    ASSERT_TRUE(Play("wait 3\ntap story\nsee Slide 13\nwait 3\ntap story\nsee Slide 14\nserver faults off\nwait 90\n"
                     "damage saves/\nrestart\nmenu\ntap Фонарщица\ntap play\nsee Slide 14\n"));
    for (const int point : {1001, 1002, 1003})
        EXPECT_EQ(Point(point), 1) << point;
}

TEST_F(TunnelTest, WhereConnectionsAreRefusedAStoryThatWasLeftGoesOnAtOnce)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 11\nwait 3\n"
                              "tap story\nsee Slide 12\nwait 3\ntap topPanel\ntap exit\nsee MainMenuScreen\nwait 15\n"
                              "tap Фонарщица\nwait 3\nserver stop\n"));
    // A refusal is known at once, while silence has to be waited out, so 4 s must do here instead
    // of 8.
    ExpectWithin(4s, "tap play\nsee Slide 12\n");
}

TEST_F(TunnelTest, WhatAnotherDeviceHasReadMeanwhileCounts)
{
    ASSERT_TRUE(
        Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee Slide 11\nwait 3\n"
                      "tap story\nsee Slide 12\nwait 3\ntap topPanel\ntap exit\nsee MainMenuScreen\nwait 15\n"));
    ReadElsewhere(14);
    // In the tunnel this device still knows Slide 12 and reads to 13. Once the network is back,
    // the player is told, and the story opens at 14, where the other device has come.
    ASSERT_TRUE(Play("server fault / silence times 0\ntap Фонарщица\ntap play\nsee Slide 12\nwait 3\ntap story\n"
                     "see Slide 13\nwait 3\nserver faults off\ntap Понятно\ntap Фонарщица\ntap play\nsee Slide 14\n"));
    for (const int point : {1001, 1002, 1003})
        EXPECT_EQ(Point(point), 1) << point;
}

// The sample stories have people to dress, and a second language.
using SampleTunnelTest = GameTest;

TEST_F(SampleTunnelTest, WhatADressHasBroughtInTheMenuCountsForWhoeverReadsOn)
{
    // Names the chapter outright instead of asking OpenStory, as it is called in the menu too.
    const auto points = [this] { return Get<IRelationController>().GetRelationsWithCharacter(101, 121); };
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n"
                              "tap story\nwait 3\ntap topPanel\ntap exit\nmenu\n"));
    const int before = points();
    ASSERT_TRUE(Play("tap Фонарщица\ntap wardrobe\nsee wear\ntap Внешность\ntap nextItem\nwait 1\ntap wear\nwait 5\n"
                     "tap leaveWardrobe\ngone WardrobeStoryScreen\nsee MainMenuScreen\n"));
    const int dressed = points();
    EXPECT_NE(dressed, before);
    ASSERT_TRUE(Play("server fault / silence times 0\ntap Фонарщица\ntap play\nsee phrase\n"));
    // The server is silent here, so the points must have been kept on the device; the same check
    // below, after the damage, takes them from the server.
    EXPECT_EQ(points(), dressed);
    ASSERT_TRUE(Play("wait 3\ntap story\nwait 3\nserver faults off\nwait 60\ndamage saves/\nrestart\nmenu\n"
                     "tap Фонарщица\ntap play\nsee phrase\n"));
    EXPECT_EQ(points(), dressed);
}

TEST_F(SampleTunnelTest, TheWardrobeOfAStoryThatWasLeftOpensWithoutAServer)
{
    ASSERT_TRUE(
        Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\ntap story\n"
                      "wait 3\ntap topPanel\ntap exit\nmenu\nserver fault / silence times 0\ntap Фонарщица\n"
                      "tap wardrobe\nsee wear\ntap leaveWardrobe\ngone WardrobeStoryScreen\n"
                      "tap Фонарщица\ntap play\nsee phrase\n"));
}

TEST_F(SampleTunnelTest, AStorysPageGetsThePicturesThatATunnelHasHeldBack)
{
    // Without the page the list is empty, which is why the test first makes sure that something
    // came: two empty lists would be equal.
    const auto icons = [this] {
        const auto* view = FindItem<StoryStatsView>(*game->Running().Window().contentItem());
        std::vector<QImage> icons;
        for (const auto& stat : view ? view->property("stats").toList() : QVariantList())
            icons.push_back(stat.value<StoryStat>().icon);
        return icons;
    };
    ASSERT_TRUE(Play(ComeIn + "server stop\ntap Все истории\ntap Фонарщица\nwait 40\nserver return\nwait 15\n"));
    // The page has stayed open since before the server returned, so these pictures were filled in
    // late. Then it is closed and opened again for the comparison.
    const auto came = icons();
    ASSERT_FALSE(came.empty());
    ASSERT_TRUE(Play("tap back\ngone FullDescriptionStoryView\ntap Фонарщица\nwait 5\n"));
    EXPECT_TRUE(icons() == came) << "as whoever opens it anew finds them";
}

TEST_F(SampleTunnelTest, WhoReadsOnInAnotherLanguageReadsItWhenTheNetworkIsBack)
{
    // The language changes inside the tunnel, so the story opens without its translation. The
    // English phrase is looked for after the faults have ended, without leaving the story.
    ASSERT_TRUE(Play(
        ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n"
                 "tap story\nwait 3\ntap topPanel\ntap exit\nsee MainMenuScreen\nwait 15\n"
                 "server fault / silence times 0\nlanguage en\nwait 11\ntap All stories\ntap Фонарщица\n"
                 "tap play\nsee phrase\nwait 3\nserver faults off\nwait 15\nsee Each one burns with a single evening "
                 "of somebody’s life. A first kiss. A last letter. A bowl of soup that went cold after all.\n"));
    // The hero's name has to follow the language as well, not just the phrase on the screen.
    EXPECT_EQ(Get<OpenStory>().DefaultHeroName, "Vera");
}

// TUNNELS=200 for many more, TUNNEL=17 TUNNELS=1 for one again.
TEST_F(RandomTunnelsTest, KeepPlacePointsAndCups)
{
    const int first = Setting("TUNNEL", 1);
    for (int seed = first; seed < first + Setting("TUNNELS", 2) && !HasFailure(); ++seed)
        Play(seed);
}

TEST_F(RandomDressedTunnelsTest, EndAsForAReaderWhoHasNeverLeft)
{
    const int first = Setting("TUNNEL", 1);
    for (int seed = first; seed < first + Setting("TUNNELS", 1) && !HasFailure(); ++seed)
        Play(seed);
}

} // namespace Code
