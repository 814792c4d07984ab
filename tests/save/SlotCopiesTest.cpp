/*
 * Checks the copies of a slot that the device keeps while the server is out of reach. Changes are
 * made during a fault, the game is restarted, and then either the copy found or the save that
 * finally arrives is examined.
 */
#include "platform/Preferences.h"
#include "tests/save/StoryPlayer.h"
#include "tests/support/FullDisk.h"

using namespace Code;

namespace {

struct SlotCopiesTest : StoryPlayer
{
    // Until EndFaults the server neither takes a slot's save nor answers.
    void LoseSaves() { server.Fail({.path = "user/save_story", .kind = "silence", .times = 0}); }
    void Pass(Seconds time) { Await(Delay(time), server); }
    // The game ends and begins anew, and the story is opened: what it finds.
    StoryGameData Restart()
    {
        End();
        Begin();
        return *Await(Slots().LoadUserStoryGameDataAsync({Story, 1}), server).Value()->GameData;
    }
    void NameHero(const QString& name)
    {
        // Not awaited, as the server may be silent and the task wouldn't end.
        Forget(Slots().SaveHeroNameAsync({Story, 1}, name));
        Pass(1s);
        Preferences::FinishWriting();
    }
    // What the server took last.
    QString Sent()
    {
        // Only answered saves count. At least one must exist, since the result is used unchecked.
        const auto isSave = [](const auto& request) { return request.path.contains("save_story") && request.status; };
        const auto& all = server.Requests();
        return QString::fromUtf8(std::find_if(all.rbegin(), all.rend(), isSave)->body);
    }
};

} // namespace

TEST_F(SlotCopiesTest, TheFirstChangeAfterAStartJoinsWhatTheServerMissed)
{
    LoseSaves();
    NameHero("Vera");
    EXPECT_EQ(Restart().heroName, "Vera");
    Forget(Slots().SaveWardrobeCharactersOrder({Story, 1}, {9, 4}));
    Pass(1s);
    // The name comes from the first run, the order from the second; the one save that arrives must
    // hold both.
    Restart();
    server.EndFaults();
    Pass(5min);
    EXPECT_THAT(Sent().toStdString(), testing::AllOf(testing::HasSubstr("Vera"), testing::HasSubstr("[9,4]")));
}

TEST_F(SlotCopiesTest, AFullDiskCostsNeitherTheLastCopyNorTheWayToTheServer)
{
    LoseSaves();
    NameHero("Vera");
    {
        const FullDisk disk;
        NameHero("Nora");
        // Ends while the disk is still full, so a last write fails as well.
        End();
    }
    Begin();
    EXPECT_EQ(Restart().heroName, "Vera");
    {
        const FullDisk disk;
        server.EndFaults();
        // The disk is full again: the name must reach the server without a copy.
        NameHero("Ada");
        Pass(5min);
    }
    EXPECT_THAT(Sent().toStdString(), testing::HasSubstr("Ada"));
}
