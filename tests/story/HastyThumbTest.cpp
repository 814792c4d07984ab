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

INSTANTIATE_TEST_SUITE_P(Rhythms, HastyThumbTest, testing::Values(0.3, 0.5, 0.8));

} // namespace Code
