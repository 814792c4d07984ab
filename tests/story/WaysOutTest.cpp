/*
 * Plays the whole game against the test server and checks which slide the server has been told
 * when the reader leaves. The steps are scripts run by Play, and the answer is read from the save
 * requests the server has recorded. Within a test the cases share one game, so each goes on from
 * where the one before it ended.
 */
#include "tests/support/GameTest.h"

using namespace Code;

namespace {

struct WaysOutTest : GameTest
{
    // Where the server would send the reader on their next device.
    int ToldSlide()
    {
        // Goes from the newest request back and skips saves that weren't answered with 200, as the
        // server hasn't kept those. 0 means that none was accepted.
        const auto& requests = game->Server().Requests();
        for (auto last = requests.rbegin(); last != requests.rend(); ++last)
            if (last->path.contains("save_chapter") && last->status == 200) {
                // The body is JSON whose gameData is a text holding JSON again, hence the second
                // read.
                const auto save = *Json::Read<Json::Value>(last->body);
                return (*Json::Read<Json::Value>(save["gameData"].Text()))["LastSlideId"].Int();
            }
        return 0;
    }
};

TEST_F(WaysOutTest, TheServerHearsWhereTheReaderStandsHoweverTheyLeave)
{
    const QString toMenu = "\ntap topPanel\ntap exit\n" + InMenu + "wait 1",
                  back = "\ntap Фонарщица\ntap play\nsee phrase";
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase"));
    struct
    {
        const char* what;
        QString steps;
        int slide;
    } const ways[] = {
        {"to the menu", "slide 101005\nwait 4" + toMenu, 101005},
        {"for a while", back + "\nslide 101012\nwait 4\naway 2", 101012},
        {"while clothes are asked for", "slide 101017\nwait 4\nslide 101031\nsee wear\naway 2", 101017},
    };
    for (const auto& [what, steps, slide] : ways) {
        ASSERT_TRUE(Play(steps.trimmed())) << what;
        EXPECT_EQ(ToldSlide(), slide) << what;
    }
}

TEST_F(WaysOutTest, AClosedGameStaysUntilTheServerHasHeardOfItButNotForLong)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase"));
    struct
    {
        const char* what;
        QString steps;
        int slide;
        Seconds longest;
    } const closings[] = {
        {"a good network", "slide 101005\nwait 4", 101005, 0.2s},
        {"a silent server", "server fault user/ silence times 0\nslide 101007\nwait 4", 101005, 2.1s},
    };
    for (const auto& [what, steps, slide, longest] : closings) {
        SCOPED_TRACE(what);
        // The faults of an earlier case would otherwise go on into this one.
        ASSERT_TRUE(Play("server faults off\n" + steps));
        game->Running().Window().close();
        const auto closedAt = loop.RealTime();
        Wait(game->Running().FinishSaving());
        EXPECT_EQ(ToldSlide(), slide);
        EXPECT_LE(loop.RealTime() - closedAt, longest);
        // Closing has only hidden the window from the test's view, so it is shown again for the
        // next case to play in.
        game->Running().Window().show();
    }
}

} // namespace
