/*
 * Checks an optional value whose fallback is asked for lazily, and a queue served by priority. The
 * asynchronous fallback adds a word to a string at each callback, so the tests see which ones ran
 * and in what order.
 */
#include "core/Optional.h"
#include "core/PriorityQueue.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

TEST(OptionalTest, TheFallbackIsAskedOnlyWhenNothingIsThere)
{
    using Int = Code::Optional<int>;
    // The function is empty and calling it would throw, so this passes only if it is left alone.
    // With no value there, the same empty function is refused as an invalid argument.
    EXPECT_EQ(Int::Some(1).OrElse(std::function<Int()>()).Value(), 1);
    EXPECT_THROW(Int().OrElse(std::function<Int()>()), std::invalid_argument);
    EXPECT_THAT([] { Int::None().Value(); }, ThrowsMessage<std::logic_error>("No value"));

    std::string told;
    const auto look = [&](Int first, Int second) {
        return OrElseDoAsync<int>(
            Finished(first),
            [&, second] {
                told += "asked ";
                return Finished(second);
            },
            [&](int value) {
                told += "kept " + std::to_string(value);
                return Finished();
            },
            [&] { told += "failed"; })
            .Result();
    };
    EXPECT_EQ(look(Int(1), Int(2)), Int(1));
    // Reads the words and clears them, so that the next case starts from nothing.
    EXPECT_EQ(std::exchange(told, ""), "");
    EXPECT_EQ(look({}, Int(2)), Int(2));
    EXPECT_EQ(std::exchange(told, ""), "asked kept 2");
    EXPECT_EQ(look({}, {}), Int());
    EXPECT_EQ(told, "asked failed");
}

TEST(PriorityQueueTest, ServesTheHighestFirstAndEqualsInTurn)
{
    PriorityQueue<char> queue;
    // The lowest int has no positive counterpart, so an order built on negated priorities would
    // misplace this one.
    queue.Enqueue('d', std::numeric_limits<int>::min());
    queue.Enqueue('c', 5);
    queue.Enqueue('a', 10);
    // Same priority as 'a' but added later, so it is served second.
    queue.Enqueue('b', 10);
    std::string served;
    while (queue.Count())
        served += queue.Dequeue();
    EXPECT_EQ(served, "abcd");
    EXPECT_THAT([&] { queue.Peek(); }, ThrowsMessage<std::logic_error>("Priority queue is empty"));
}
