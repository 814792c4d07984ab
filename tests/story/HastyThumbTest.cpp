#include "economy/ICurrencyService.h"
#include "tests/platform/Tap.h"
#include "tests/support/GameTest.h"

namespace Code {

struct HastyThumbTest : GameTest, testing::WithParamInterface<double>
{
    // Where a thumb lies, as often as it takes to read on for half a minute.
    void TapOnAndOn()
    {
        auto& window = game->Running().Window();
        const QPointF thumb(window.width() / 2., window.height() * 0.865);
        for (double passed = 0; passed < 30; passed += GetParam()) {
            Wait(DelayRealtime(Seconds(GetParam())));
            Tap(window, thumb, quint64(loop.RealTime() / 1ms));
        }
    }
};

TEST_P(HastyThumbTest, StandsAtTheFirstQuestionAndHasPaidNothing)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"));
    const struct
    {
        const char *before, *question, *answer;
    } cases[] = {
        {"101001", "Свистнуть, как положено", "Стереть ржавчину с таблички"},
        {"101035", "saveHeroName", "saveHeroName"},
        {"101046", "takeItem", "takeItem"},
        {"101051", "Сразу в Архив, пока не передумала", "Заглянуть за печь: там Осип прячет снимок"},
    };
    for (const auto& [before, question, answer] : cases) {
        ASSERT_TRUE(Play(QString("slide %1\nwait 3").arg(before)));
        TapOnAndOn();
        EXPECT_TRUE(Play(QString("see ") + question));
        EXPECT_EQ(Get<ICurrencyService>().hardCurrencyProperty(), 100);
        ASSERT_TRUE(Play(QString("tap %1\ngone %1").arg(answer)));
    }
    EXPECT_EQ(Get<ICurrencyService>().hardCurrencyProperty(), 85);
}

using ComingUpTest = GameTest;

// Whoever taps to read on just when something else comes up means nothing that stands there.
TEST_F(ComingUpTest, WhatComesOutOfTheDarkNeitherDressesNorTakesACup)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"));
    const struct
    {
        const char *way, *button, *stays, *then;
    } cases[] = {
        {"slide 101031", "wear", "wear", "tap wear\ngone wear"},
        {"slide 101087\nwait 6\ntap story", "continue", "LastSlideScreen",
            "tap Забрать\ngone Забрать\ntap continue\ngone continue"},
    };
    for (const auto& [way, button, stays, then] : cases) {
        SCOPED_TRACE(button);
        ASSERT_TRUE(Play(way));
        const int cups = Get<ICurrencyService>().softCurrencyProperty();
        auto& window = game->Running().Window();
        QPointF place;
        Wait(WaitUntil(
            [&] {
                const auto* item = FindItem(*window.contentItem(), button);
                if (item)
                    place = item->mapRectToScene(item->boundingRect()).center();
                return item && ItemsAt(*window.contentItem(), place).contains(item);
            },
            {}));
        for (int taps = 0; taps < 6; ++taps) {
            Tap(window, place);
            Wait(DelayRealtime(0.1s));
        }
        Wait(DelayRealtime(3s));
        EXPECT_TRUE(FindItem(*window.contentItem(), stays));
        EXPECT_EQ(Get<ICurrencyService>().softCurrencyProperty(), cups);
        EXPECT_TRUE(Play(then));
    }
}

INSTANTIATE_TEST_SUITE_P(Rhythms, HastyThumbTest, testing::Values(0.3, 0.5, 0.8));

} // namespace Code
