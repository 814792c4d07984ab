/*
 * Checks which replies AskQuietly takes for an answer and which make it ask again, by counting the
 * requests made within 20 seconds.
 */
#include "economy/SendQuietly.h"
#include "platform/FrameLoop.h"
#include "tests/support/FakeServer.h"

#include <gmock/gmock.h>

using namespace Code;

TEST(SendQuietlyTest, ARefusalIsAnAnswerSilenceIsNone)
{
    // No connection, 502 and a body that isn't a number are asked again, so 5 is heard at the
    // fourth request. A 404 ends it at once, answered but without a value.
    const struct
    {
        std::deque<FakeRequests::Answer> answers;
        size_t asked;
        bool isAnswered;
        std::optional<int> heard{};
    } cases[] = {
        {{{0}, {502}, {200, "{}"}, {200, "5"}}, 4, true, 5}, {{{404, "no such thing"}}, 1, true},
        {{{500}}, 4 + 2, false}, // seldom after a while
    };
    for (const auto& [answers, asked, isAnswered, heard] : cases) {
        SCOPED_TRACE(answers.front().code);
        FrameLoop loop;
        FakeRequests requests;
        requests.Answers = {{"gift", answers}};
        const auto answer = AskQuietly<int>(requests, RequestData::Get("https://game.test/apiv4/gift"));
        while (loop.RealTime() < 20s)
            loop.Step(100ms);
        EXPECT_EQ(requests.Asked.size(), asked);
        ASSERT_EQ(answer.IsDone(), isAnswered);
        if (isAnswered)
            EXPECT_EQ(answer.Result(), heard);
        loop.EndWaits();
    }
}
