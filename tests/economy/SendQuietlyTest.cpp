#include "economy/SendQuietly.h"
#include "platform/FrameLoop.h"
#include "tests/support/FakeServer.h"

#include <gmock/gmock.h>

using namespace Code;

TEST(SendQuietlyTest, ARefusalIsAnAnswerSilenceIsNone)
{
    const struct
    {
        std::deque<FakeRequests::Answer> answers;
        size_t asked;
        const char* heard; // none: nothing yet
    } cases[] = {
        {{{0}, {502}, {200, "yes"}}, 3, "yes"}, {{{404, "no such thing"}}, 1, ""},
        {{{500}}, 4 + 2, nullptr}, // seldom after a while
    };
    for (const auto& [answers, asked, heard] : cases) {
        SCOPED_TRACE(answers.front().code);
        FrameLoop loop;
        FakeRequests requests;
        requests.Answers = {{"gift", answers}};
        const auto answer = SendQuietly(requests, RequestData::Get("https://game.test/apiv4/gift"));
        while (loop.RealTime() < 20s)
            loop.Step(100ms);
        EXPECT_EQ(requests.Asked.size(), asked);
        ASSERT_EQ(answer.IsDone(), heard != nullptr);
        if (heard)
            EXPECT_EQ(answer.Result(), heard);
        loop.EndWaits();
    }
}
