/*
 * Checks when the player is asked for stars, which store page they lead to, and that a written
 * review reaches the server in spite of faults and restarts. Chapter ends are fired as signals on
 * the bus instead of being played; the popups are then handled by script, and the server's list of
 * requests shows what was sent and what arrived.
 */
#include "core/AppSignals.h"
#include "core/Settings.h"
#include "features/rating/RatingService.h"
#include "platform/SignalBus.h"
#include "story/gameplay/ChapterBonuses.h"
#include "story/gameplay/ChapterSignals.h"
#include "tests/support/GameTest.h"

using namespace testing;

namespace Code {

struct RatingTest : GameTest
{
    RatingTest() { EXPECT_TRUE(Play(ComeIn)); }
    void EndChapter(int order) { Get<SignalBus>().Fire(EndChapterSignal{.IndexChapterFinished = order}); }
    int Reviews() { return game->Server().CountRequests("user/save_data"); }
    // Keeps the last review answered with 200. Failed attempts are passed over, so the result is
    // empty if none got through.
    QString LastThatArrived()
    {
        QString review;
        for (const auto& request : game->Server().Requests())
            if (request.path.contains("user/save_data") && request.status == 200)
                review = request.body;
        return review;
    }
};

TEST_F(RatingTest, StarsAreAskedForUntilTheyAreGiven)
{
    EndChapter(1);
    EndChapter(3);
    ASSERT_TRUE(Play("wait 1\ngone RatingWidget\n"));
    EndChapter(2);
    // A second end right behind the first must not stack another popup: a single notNow has to
    // clear it.
    EndChapter(2);
    ASSERT_TRUE(Play("see RatingWidget\ntap notNow\ngone RatingWidget\nrestart\n" + InMenu));
    EndChapter(2);
    ASSERT_TRUE(Play("tap star5\ntap rate\ngone RatingWidget\ngone ReviewWidget\nrestart\n" + InMenu));
    EndChapter(2);
    EXPECT_TRUE(Play("wait 1\ngone RatingWidget\n"));
}

TEST(StorePageTest, TheStarsLeadToTheStoreOfTheBuild)
{
    const std::pair<QByteArray, QString> builds[] = {
        {"{}", "https://play.google.com/store/apps/details?id=studio.lamplight.stories"},
        {R"({"ReleaseStoreName": "RuStore"})", "https://www.rustore.ru/catalog/app/studio.lamplight.stories"},
        {R"({"StorePageUrl": "https://shop.example/app"})", "https://shop.example/app?id=studio.lamplight.stories"},
    };
    for (const auto& [settings, page] : builds) {
        // The file must live until StorePageUrl has read it, as QTemporaryFile deletes it on
        // destruction; without the flush the reader could find it empty.
        QTemporaryFile file;
        ASSERT_TRUE(file.open() && file.write(settings) > 0 && file.flush());
        qputenv("LAMPLIGHT_SETTINGS", file.fileName().toUtf8());
        EXPECT_EQ(Settings::StorePageUrl(), page);
    }
    // Otherwise later tests in this process would be pointed at a deleted file.
    qunsetenv("LAMPLIGHT_SETTINGS");
}

TEST_F(RatingTest, ACongratulationWaitsForTheStarsAndTheReview)
{
    EndChapter(2);
    ASSERT_TRUE(Play("see RatingWidget\n"));
    Get<ChapterBonuses>().Received({.storyID = 1, .saveSlot = 1, .chapterID = 101}, {.FirstChapterBonusDonuts = 5});
    Get<SignalBus>().Fire(OpenMainMenuSignal());
    EXPECT_TRUE(Play("wait 2\ngone С почином\ntap star3\ntap rate\nsee review\nwait 2\ngone С почином\ntap close\n"
                     "see С почином\ntap Забрать\ngone С почином\n"));
}

TEST_F(RatingTest, AReviewArrivesThoughTheServerWasGone)
{
    EndChapter(2);
    ASSERT_TRUE(Play("server fault user/save_data hangup times 0\ntap star3\ntap rate\ntap review\n"
                     "type Мало кота\ntap sendReview\ngone ReviewWidget\nwait 30\n"));
    // The review has to be stored before this point, since only what was kept can be sent after
    // the kill.
    game->Kill();
    ASSERT_TRUE(Play(InMenu + "server faults off\nrestart\n" + InMenu + "wait 1\n"));
    EXPECT_EQ(LastThatArrived(), "{\"data_type\":1,\"data\":\"Мало кота\"}");
    const int before = Reviews();
    ASSERT_TRUE(Play("restart\n" + InMenu + "wait 1\n"));
    EXPECT_EQ(Reviews(), before) << "once is enough";
}

TEST_F(RatingTest, AReviewIsKeptThoughAnEarlierOneArrives)
{
    // The first review is answered after 2 seconds, the second, sent 1 second later, not at all.
    // The late success of the first must not discard the stored second one, which goes out after
    // the restart.
    ASSERT_TRUE(Play("server fault user/save_data late lasts 2\nserver fault user/save_data silence\n"));
    Forget(Get<RatingService>().SendReview("Мало кота"));
    ASSERT_TRUE(Play("wait 1\n"));
    Forget(Get<RatingService>().SendReview("Мало чая"));
    ASSERT_TRUE(Play("wait 5\nrestart\n" + InMenu + "wait 1\n"));
    EXPECT_TRUE(LastThatArrived().contains("Мало чая")) << LastThatArrived().toStdString();
}

} // namespace Code
