#include "platform/Files.h"
#include "platform/Log.h"
#include "tests/support/Await.h"
#include "tests/support/PlayedGame.h"

#include <gmock/gmock.h>

using namespace Code;

namespace {

const QDir Journeys(SOURCE_FOLDER "/tests/journeys", "*.txt");

// Every journey of this folder, on the stepped clock.
struct JourneysTest : testing::TestWithParam<QString>
{
    JourneysTest() { Log::SetPrinting(false); }
    ~JourneysTest() override
    {
        Log::SetPrinting(true);
        Log::SetFilter(LogLevel::Info);
    }
    FrameLoop loop;
    PlayedGame game;
};

} // namespace

TEST_P(JourneysTest, ComesToItsEnd)
{
    game.Journey().SetPatience(10min);
    game.Open();
    Await(game.Journey().Play(ReadFile(Journeys.filePath(GetParam()))), game.Server());
}

INSTANTIATE_TEST_SUITE_P(All, JourneysTest, testing::ValuesIn(Journeys.entryList()),
    [](const auto& file) { return QFileInfo(file.param).baseName().toStdString(); });
