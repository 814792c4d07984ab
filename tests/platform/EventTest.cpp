#include "platform/Observable.h"
#include "platform/SignalBus.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

TEST(EventTest, TellsInOrderWhateverTheHandlersDo)
{
    std::string told;
    const auto tell = [&](char who) { return [&told, who] { told += who; }; };
    auto event = std::make_unique<Event<>>();
    Subscription first, second, third, late;
    first = event->Subscribe([&] {
        told += '1';
        first.End();
        third.End();
        late = event->Subscribe(tell('4'));
    });
    second = event->Subscribe(tell('2'));
    third = event->Subscribe(tell('3'));
    (*event)();
    EXPECT_EQ(std::exchange(told, ""), "12");
    (*event)();
    EXPECT_EQ(std::exchange(told, ""), "24");
    second = event->Subscribe(tell('5'));
    (*event)();
    EXPECT_EQ(std::exchange(told, ""), "45") << "a new subscription ends the one in its place";

    first = event->Subscribe([&] { event.reset(); });
    third = event->Subscribe(tell('3'));
    (*event)();
    EXPECT_EQ(told, "453") << "the event itself may vanish";
}

TEST(EventTest, CollectsAnswers)
{
    Event<bool(int)> isFine;
    const auto odd = isFine.Subscribe([](int number) { return number % 2 == 1; });
    const auto large = isFine.Subscribe([](int number) { return number > 5; });
    EXPECT_THAT(isFine(3), ElementsAre(true, false));
}

TEST(ObservableTest, TellsItsValueAtOnceThenRealChangesOnly)
{
    Observable<int> volume(3);
    std::vector<int> heard;
    const auto limiting = volume.Watch([&](int value) { volume = std::min(value, 10); });
    const auto hearing = volume.Watch([&](int value) { heard.push_back(value); });
    volume = 3;
    volume = 5;
    volume = 15;
    EXPECT_THAT(heard, ElementsAre(3, 5, 10));

    Subscription once;
    volume.Watch(once, [&](int value) {
        heard.push_back(-value);
        once.End();
    });
    volume = 1;
    EXPECT_THAT(heard, ElementsAre(3, 5, 10, -10, 1));
}

TEST(SignalBusTest, CarriesEachKindToItsListeners)
{
    SignalBus bus;
    bus.Fire(5); // nobody listens
    std::vector<int> heard;
    const auto numbers = bus.Subscribe<int>([&](int number) { heard.push_back(number); });
    bus.Fire(6);
    bus.Fire('7');
    EXPECT_THAT(heard, ElementsAre(6));
}

} // namespace
