#include "economy/ICurrencyService.h"
#include "platform/CanvasGroup.h"
#include "story/widgets/choices/ChooseWidget.h"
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

struct ComingUpTest : GameTest
{
    // From its first frame on, with one thumb or as many.
    void TapSixTimes(const char* button, Seconds rhythm, bool isOneThumb)
    {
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
            Tap(window, place, isOneThumb ? quint64(loop.RealTime() / 1ms) : 0);
            Wait(DelayRealtime(rhythm));
        }
    }
};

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
        TapSixTimes(button, 0.1s, false);
        Wait(DelayRealtime(3s));
        EXPECT_TRUE(FindItem(*game->Running().Window().contentItem(), stays));
        EXPECT_EQ(Get<ICurrencyService>().softCurrencyProperty(), cups);
        EXPECT_TRUE(Play(then));
    }
}

// A slow server may bring it up just under a thumb.
TEST_F(ComingUpTest, APopupSellsAndGivesNothingBeforeItWasRead)
{
    ASSERT_TRUE(Play(ComeIn + "server balance stars 100\naway 1\nsee 100\ntap tileOutfits\ntap outfit0_0\ntap take"));
    TapSixTimes("PurchaseError.Buy", 0.6s, true);
    ASSERT_TRUE(Play("server premium 5000\ntap Купить")); // it is free by now, and asks again
    TapSixTimes("Store.TakeOutfit", 0.1s, false);         // a subscriber's only one
    ASSERT_TRUE(Play("wait 2\ntap Взять\nsee В гардероб\nsee 100"));
}

// The pages turn by themselves, and the question comes just when a tap was to stop them.
TEST_F(ComingUpTest, WhoStopsThePagesTooLateAnswersNothing)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nslide 101050\n"
                              "wait 4\ntap topPanel\ntap menu\ntap Автолистание\ntap X3\nsee 15\nwait 0.5"));
    auto& window = game->Running().Window();
    const auto* answer = FindItem<ChooseWidget>(*window.contentItem());
    ASSERT_TRUE(answer);
    Tap(window, answer->mapRectToScene(answer->boundingRect()).center());
    EXPECT_TRUE(Play("wait 3\nsee 15\ntap 15\ngone 15"));
}

INSTANTIATE_TEST_SUITE_P(Rhythms, HastyThumbTest, testing::Values(0.3, 0.5, 0.8));

} // namespace Code
