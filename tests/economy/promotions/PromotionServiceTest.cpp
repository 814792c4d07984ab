/*
 * Feeds canned offer lists to a real promotion service and checks what is listed, what the player
 * can do about each offer and when it goes. The fixture steps the frame loop by hand and keeps
 * requests open until a test answers them, so asking, answering and taking the result are three
 * separate steps that must come in this order. What the player has read is set directly in the
 * fake slots. Later tests put a view and the display service with its widgets on top of the same
 * fixture, and the last one checks how the time left is written.
 */
#include "economy/promotions/PromotionService.h"
#include "economy/promotions/PromotionDisplayService.h"
#include "economy/promotions/PromotionFactory.h"
#include "economy/promotions/PromotionViewBase.h"
#include "economy/promotions/TimeLeft.h"
#include "platform/Log.h"
#include "platform/Scenes.h"
#include "platform/SignalBus.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/story/FakeSlots.h"
#include "tests/support/FakePopups.h"
#include "tests/support/FakeServer.h"
#include "tests/support/WithoutMenuScreens.h"
#include "tests/ui/FakeLocalization.h"
#include "ui/screens/PlayerReturns.h"
#include "ui/screens/WidgetQueueService.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

namespace {

struct PromotionServiceTest : Test
{
    PromotionServiceTest()
    {
        // Quiet for the life of the fixture, as several answers here are broken; the destructor
        // turns printing on again for the tests that follow.
        Log::SetPrinting(false);
        factory.Construct(slots_, chapters);
        service.Construct(addresses, requests, factory);
    }
    ~PromotionServiceTest() override
    {
        service.Dispose();
        loop.EndWaits();
        Log::SetPrinting(true);
    }
    void Answer(const QByteArray& text, size_t request = 0)
    {
        // Copied and taken out of the list before it is answered: erasing destroys the element,
        // and whatever the answer sets off finds a list without this request.
        const auto asked = requests.open[request];
        requests.open.erase(requests.open.begin() + long(request));
        asked.Answer(text);
    }
    void Read(const QByteArray& text)
    {
        const auto reading = service.RefreshPromotionsAsync();
        // Answers until nothing is open, so a request that follows from an earlier answer gets the
        // same text. The result may be taken only after that, since nobody else would answer.
        while (!requests.open.empty())
            Answer(text);
        reading.Result();
    }
    // "1200_donuts_offer 0 story 42": its activity, and its story.
    std::vector<QString> Live()
    {
        std::vector<QString> live;
        // The number is the activity cast from its enum. A story is added only where there is one,
        // so an offer with story 0 and an offer without a story read differently.
        for (const auto& one : service.GetActivePromotions())
            live.push_back(QString("%1 %2").arg(one->Id).arg(int(factory.GetPromotionActivity(*one))) +
                           (one->StoryId ? QString(" story %1").arg(*one->StoryId) : ""));
        return live;
    }
    void Pass(Seconds time)
    {
        // Pass(2s) makes 20 steps. The margin of 1 ms keeps a sum that rounding leaves just short
        // of the end from costing one step more.
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end - 1ms;)
            loop.Step(100ms);
    }

    // Declared first, so it is there before the services are constructed and goes after them.
    FrameLoop loop;
    FakeSlots slots_;
    FakeAddresses addresses;
    LateRequests requests;
    ChaptersModelsStorage chapters;
    PromotionFactory factory;
    PromotionService service;
};

TEST_F(PromotionServiceTest, ListsWhatTheServerOffersWithWhatThePlayerCanDoAboutIt)
{
    // Of story 42 only chapter 1 is done, while story 43 is done whole. The same offer therefore
    // has activity 1 with story 42, but 0 with story 43 or with none.
    slots_.chapters = {{42, {1, 2}}, {43, {3, 4}}};
    slots_.done = {1, 3, 4};
    // In the case with four entries only one is left: id 6 isn't listed, id 4 has no time left,
    // and the second id 5 is a duplicate. An empty array is a real answer and clears the list.
    // Empty text, null, an object and cut JSON are no answers, and what was there before stays.
    const struct
    {
        const char* answer;
        std::vector<QString> live;
    } cases[] = {
        {R"([{"id": 3, "timer": 5000, "data": 42}])", {"1200_donuts_offer 1 story 42"}},
        {R"([{"id": 3, "timer": 5000, "data": 43}])", {"1200_donuts_offer 0 story 43"}},
        {R"([{"id": 3, "timer": 5000, "data": null}])", {"1200_donuts_offer 0"}},
        {R"([{"id": 1, "timer": 5000, "data": 42}, {"id": 2, "timer": 5000, "data": 0}])",
            {"5_coffee_2000_donuts_offer 2 story 42", "500_donuts_offer 0 story 0"}},
        {R"([{"id": 6, "timer": 5000}, {"id": 4, "timer": 0}, {"id": 5, "timer": 5000}, {"id": 5, "timer": 9}])",
            {"500_donuts_postsub_offer 0"}},
        {"[]", {}},
        {"", {"pack_1_offer 0"}},
        {"null", {"pack_1_offer 0"}},
        {R"({"error": "late"})", {"pack_1_offer 0"}},
        {"[{", {"pack_1_offer 0"}},
    };
    for (const auto& [answer, live] : cases) {
        SCOPED_TRACE(answer);
        // Each case starts with pack_1_offer in the list, so an answer that is refused shows by
        // this offer still being there.
        Read(R"([{"id": 4, "timer": 5000}])");
        Read(answer);
        EXPECT_EQ(Live(), live);
    }
}

TEST_F(PromotionServiceTest, SaysWhatToReadFirstAsLongAsItIsSo)
{
    StoryModel story;
    story.id = 42;
    story.name = "Фонарщица";
    StoriesModelsStorage stories;
    stories.SetStoriesModels({std::make_shared<StoryModel>(story)});
    FakeLocalization localization;
    PromotionViewBase view;
    view.Construct(service, factory, stories, localization);
    view.SetPromotionId("1200_donuts_offer");
    const auto hint = [&] { return view.property("hint").toString(); };

    // Both chapters of 42 are unread, so the hint has a 2 and the name of the story. Story 999 has
    // a chapter in the slots but no model in the storage, which is what the last check needs.
    slots_.chapters = {{42, {1, 2}}, {999, {3}}};
    Read(R"([{"id": 3, "timer": 5000, "data": 42}])");
    view.SetPromotionId("1200_donuts_offer");
    EXPECT_TRUE(hint().contains("2") && hint().contains("«Фонарщица»")) << hint().toStdString();
    // Only the slots change here, without a new reading or a new id, and the hint must be empty at
    // the next look.
    slots_.done = {1, 2};
    EXPECT_EQ(hint(), "") << "they have read on";
    slots_.done = {};
    Read(R"([{"id": 3, "timer": 5000, "data": 999}])");
    view.SetPromotionId("1200_donuts_offer");
    EXPECT_EQ(hint(), "") << "there is no such story";
}

TEST_F(PromotionServiceTest, AnOfferLeavesWithItsTimeAndTheServerIsAskedForMore)
{
    Read(R"([{"id": 2, "timer": 2500}, {"id": 4, "timer": 60000}])");
    int changes = 0;
    // Subscribed after the reading, so only what the passing time changes is counted.
    const auto subscription = service.Changed.Subscribe([&] { ++changes; });
    Pass(2s);
    EXPECT_EQ(service.Find(PromotionType::Lacking)->Timer.Left(), 500);
    EXPECT_EQ(changes, 0);
    // Three seconds are more than the 2500 ms of the first offer: it leaves the list, Changed
    // fires once and one new request goes out.
    Pass(1s);
    EXPECT_THAT(Live(), ElementsAre("pack_1_offer 0"));
    EXPECT_EQ(changes, 1);
    ASSERT_EQ(requests.open.size(), 1);
    // The new answer replaces the whole list, so pack_1_offer goes although 57 of its 60 seconds
    // are left.
    Answer(R"([{"id": 2, "timer": 2500}])");
    EXPECT_THAT(Live(), ElementsAre("500_donuts_offer 0"));
}

// Whoever lacks donuts sees an offer or the store, never nothing.
TEST_F(PromotionServiceTest, AnOfferThatIsOverLeavesItsPlaceToTheNextAtOnce)
{
    struct : PromotionWidget::Factory
    {
        WithoutMenuScreens screens;
        SignalBus signalBus;
        Scenes scenes;
        // Qualified, because gmock has a testing::Ref too and both namespaces are in use here.
        std::vector<Code::Ref<PromotionWidget>> made;
        PromotionWidget& Create(QString promotionId) override
        {
            auto& widget = *new PromotionWidget;
            widget.Construct(promotionId, screens, signalBus, scenes);
            made.push_back(&widget);
            return widget;
        }
    } widgets;
    WidgetQueueService queue;
    FakePopups popups;
    PlayerReturns returns;
    PromotionDisplayService display;
    display.Construct(service, widgets, queue, popups, returns);
    display.Initialize();

    // The second reading no longer has the first offer, whose widget hasn't been closed. The next
    // one must get its own widget nevertheless, hence two made in the end.
    for (const auto* offer : {R"([{"id": 4, "timer": 5000}])", R"([{"id": 2, "timer": 5000}])"}) {
        Read(offer);
        EXPECT_TRUE(display.TryShowNow(*service.GetActivePromotions().front()));
    }
    ASSERT_EQ(widgets.made.size(), 2);
    EXPECT_EQ(widgets.made.back()->PromotionId(), "500_donuts_offer");
    // The display and the widgets are locals and are destroyed before the fixture, so what the
    // closing sets off gets its second of frames while they still exist.
    widgets.made.back()->Close();
    Pass(1s);
}

TEST_F(PromotionServiceTest, TheNewestReadingCountsAndNoneOfAPlayerWhoHasLeft)
{
    const auto first = service.RefreshPromotionsAsync(), second = service.RefreshPromotionsAsync();
    // Index 1 is the second request, so the newer reading is answered first. The older answer
    // comes after it and must not replace its offers, yet both readings have to finish.
    Answer(R"([{"id": 2, "timer": 5000}])", 1);
    Answer(R"([{"id": 4, "timer": 5000}])");
    EXPECT_TRUE(first.IsDone() && second.IsDone());
    EXPECT_THAT(Live(), ElementsAre("500_donuts_offer 0"));

    const auto third = service.RefreshPromotionsAsync();
    // The list is emptied at once, and the answer to a question asked before this call is dropped.
    // The reading still ends, so whoever waits for it isn't left hanging.
    service.BeginPlayer();
    EXPECT_THAT(Live(), IsEmpty());
    Answer(R"([{"id": 2, "timer": 5000}])");
    EXPECT_TRUE(third.IsDone());
    EXPECT_THAT(Live(), IsEmpty());
}

TEST(TimeLeftTest, DaysStandAloneOrInHours)
{
    // 90,061 seconds are 86,400 + 3,600 + 60 + 1: one day and 01:01:01, or 25 hours where days
    // aren't told apart.
    EXPECT_EQ(FormatDays(90'061'000), "1 дн. 01:01:01");
    // Parts of a second are cut off, not rounded up to 01:00:00.
    EXPECT_EQ(FormatDays(3'599'999), "00:59:59");
    EXPECT_EQ(FormatDays(0), "00:00:00");
    EXPECT_EQ(FormatDays(8'640'000'000), "100 дн. 00:00:00");
    EXPECT_EQ(FormatHours(90'061'000), "25:01:01");
}

} // namespace
