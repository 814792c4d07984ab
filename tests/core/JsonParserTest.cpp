/*
 * Checks that JSON is parsed on the thread pool while its result, or its error, is handed over in
 * the next step of the frame loop. Waiting for the pool first makes the order certain.
 */
#include "core/JsonParser.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

using Numbers = std::vector<int>;

struct JsonParserTest : Test
{
    FrameLoop loop;
};

TEST_F(JsonParserTest, ReadsOnAWorkerAndReturnsWithTheNextFrame)
{
    const auto numbers = JsonParser::LoadAsync<Numbers>("[1,2]");
    const auto broken = JsonParser::LoadAsync<Numbers>("[1,");
    QThreadPool::globalInstance()->waitForDone();
    EXPECT_FALSE(numbers.IsDone());
    loop.Step();
    EXPECT_EQ(numbers.Result(), (Numbers{1, 2}));
    EXPECT_THROW(broken.Result(), JsonError);
}

TEST_F(JsonParserTest, NoBytesAreNothingAtOnce)
{
    // Needs no step of the loop: empty input gives an empty result at once, not a JsonError.
    EXPECT_FALSE(JsonParser::LoadAsync<Numbers>({}).Result());
}

TEST_F(JsonParserTest, DropsWhatWasCalledOffMeanwhile)
{
    std::stop_source life;
    const auto numbers = JsonParser::LoadAsync<Numbers>("[1,2]", life.get_token());
    QThreadPool::globalInstance()->waitForDone();
    // The parsing is already over here; a stop before the hand-over still cancels the result.
    life.request_stop();
    loop.Step();
    EXPECT_THROW(numbers.Result(), Cancelled);
}

} // namespace
