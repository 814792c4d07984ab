/*
 * Plays whole ways through the game and checks whether the transfer page mentions a guest left
 * behind on this device. Each case comes in as a guest, goes through its own steps to another
 * profile and then opens that page.
 */
#include "tests/support/GameTest.h"

using namespace Code;

namespace {

using DeviceGuestTest = GameTest;

const QString Begin = "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n";
const QString Leave = "tap topPanel\ntap exit\nmenu\n";
const QString Delete = "tap settings\ntap delete\ntap Удалить профиль\nsee guest\nwait 3\n";
const QString AsVera = "tap vk\nfollow Log in as Vera\nmenu\n";
const QString AsLev = "tap telegram\nfollow Log in as Lev\nmenu\n";

} // namespace

// By somebody else, before another profile takes the guest's place.
TEST_F(DeviceGuestTest, AGuestsNumberIsToldIfTheyHaveSomethingToLose)
{
    // Beginning a chapter is what gives a guest something to lose; looking at a story isn't.
    // Deleting a profile settles the matter only if it was the guest's own, not if it was that of
    // someone who came after.
    struct
    {
        const char* what;
        QString steps;
        bool isTold;
    } const cases[] = {
        {"only looked at a story",
            "tap Все истории\ntap Фонарщица\nwait 5\nrestart\nmenu\ntap settings\ntap link\n" + AsVera, false},
        {"killed in the first chapter, and not logged in since",
            Begin +
                "server fault auth/ late times 0 lasts 12\nkill\ntap leaveLoading\ntap another\nserver faults "
                "off\n" +
                AsVera,
            true},
        {"somebody else's profile was deleted", Begin + Leave + "tap settings\ntap link\n" + AsVera + Delete + AsLev,
            true},
        {"their own was", Begin + Leave + Delete + AsLev, false},
    };
    for (const auto& [what, steps, isTold] : cases) {
        SCOPED_TRACE(what);
        BeginAnew();
        // Waits until the page shows its number. Otherwise "gone" could succeed merely because the
        // page isn't there yet.
        ASSERT_TRUE(Play(ComeIn + steps + "tap settings\ntap transfer\nsee transferUid\n"));
        EXPECT_TRUE(Play(isTold ? "see guestLeftBehind" : "gone guestLeftBehind"));
    }
}
