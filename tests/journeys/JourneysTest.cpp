#include "platform/Files.h"
#include "tests/support/GameTest.h"

using namespace Code;

namespace {

const QDir Journeys(SOURCE_FOLDER "/tests/journeys", "*.txt");

// Every journey of this folder, with the build's settings that lie beside it.
struct JourneysTest : GameTest, testing::WithParamInterface<QString>
{
};

} // namespace

TEST_P(JourneysTest, ComesToItsEnd)
{
    const auto path = Journeys.filePath(GetParam()), settings = QString(path).replace(".txt", ".json");
    if (QFile::exists(settings))
        BeginAnew(ReadFile(settings));
    Play(ReadFile(path));
}

INSTANTIATE_TEST_SUITE_P(All, JourneysTest, testing::ValuesIn(Journeys.entryList()),
    [](const auto& file) { return QFileInfo(file.param).baseName().toStdString(); });
