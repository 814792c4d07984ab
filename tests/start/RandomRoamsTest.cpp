#include "tests/support/GameTest.h"
#include "tests/support/Roamer.h"
#include "tests/support/Setting.h"

#include <iostream>

using namespace Code;

namespace {

struct RandomRoamsTest : GameTest
{
    void Roam(unsigned seed, Seconds time)
    {
        const bool isLoud = qEnvironmentVariableIsSet("ROAM_LOUD");
        std::ostringstream diary;
        const auto tell = [&](const QString& step) {
            const auto line = QString("%1 %2\n").arg(loop.RealTime().count(), 8, 'f', 2).arg(step).toStdString();
            diary << line;
            if (isLoud)
                std::cerr << line << std::flush;
        };
        BeginAnew();
        Roamer roamer(*game, seed, tell);
        std::mt19937 chance(seed);
        const Seconds frame = Setting("ROAM_FRAME", 33) * 1ms;
        const auto roam = roamer.Roam(time);
        // Often the clock doesn't wait for what is on its way: it comes in any frame.
        for (bool isSettled = true; !roam.IsDone(); loop.Step(frame)) {
            if (chance() % 30 == 0)
                isSettled = chance() % 4;
            if (isSettled)
                Settle(game->Server());
            else
                QCoreApplication::processEvents();
        }
        EXPECT_NO_THROW(roam.Result()) << diary.str();
        if (HasFailure())
            std::cerr << diary.str() << std::endl;
    }
};

} // namespace

// ROAM=17 ROAMS=1 ROAM_SECONDS=600 for another seed, number and length; ROAM_LOUD=1 tells each step at once.
// ROAM_FRAME=400 plays on a device that needs so many milliseconds for a frame.
TEST_F(RandomRoamsTest, NobodyGetsLostAnywhere)
{
    const int first = Setting("ROAM", 1);
    for (int seed = first; seed < first + Setting("ROAMS", 1) && !HasFailure(); ++seed)
        Roam(seed, Seconds(Setting("ROAM_SECONDS", 60)));
}
