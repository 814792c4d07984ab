/*
 * Runs CheckAll on stories 1 to 4 and expects it to end without an exception and without a folder
 * of published bundles.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/BuildAll.h"

using namespace Code;

namespace {

struct SamplesTest : BuilderFixture, testing::WithParamInterface<int>
{
};

TEST_P(SamplesTest, HaveNothingToCorrect)
{
    // Filled while the check runs, so that a failed expectation prints the log's failures and not
    // just that something was thrown.
    QString said;
    const auto listening = tool->Get<JobLog>().Written.Subscribe([&](const JobLog::Line& line) {
        if (line.LineKind == JobLog::Kind::Failure)
            said += line.Text + '\n';
    });
    EXPECT_NO_THROW(Finish(CheckAll(*tool, GetParam()))) << said.toStdString();
    EXPECT_FALSE(QDir(folder.filePath("lamplight/bundles")).exists()) << "it is only looked at";
}
INSTANTIATE_TEST_SUITE_P(Stories, SamplesTest, testing::Values(1, 2, 3, 4));

} // namespace
