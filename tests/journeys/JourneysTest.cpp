#include "platform/Files.h"
#include "tests/support/GameTest.h"

using namespace Code;

namespace {

const QDir Journeys(SOURCE_FOLDER "/tests/journeys", "*.txt");

// Every journey of this folder.
struct JourneysTest : GameTest, testing::WithParamInterface<QString>
{
};

} // namespace

TEST_P(JourneysTest, ComesToItsEnd)
{
    Play(ReadFile(Journeys.filePath(GetParam())));
}

INSTANTIATE_TEST_SUITE_P(All, JourneysTest, testing::ValuesIn(Journeys.entryList()),
    [](const auto& file) { return QFileInfo(file.param).baseName().toStdString(); });
