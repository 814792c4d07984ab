/*
 * Drives the promo code form by scripted taps against the test server. The fixture's constructor
 * opens the profile on that form; a test then arms the server with a code or a fault, sends a code
 * and checks what the player reads, which requests went out and how the donut balance moved.
 */
#include "economy/ICurrencyService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"
#include "tests/support/GameTest.h"

using namespace testing;

namespace Code {

// Expected after the server errors, the silence and the broken answer below: the client can't know
// whether the gift was credited, so the text promises neither.
constexpr auto Unclear = "Внятного ответа нет. Если код сработал, подарок уже на счету; если нет, попробуйте позже.";

struct PromoCodeTest : GameTest
{
    PromoCodeTest() { EXPECT_TRUE(Play(ComeIn + "tap Профиль\nsee PromoCode\n")); }

    // True means only that the script could be played, not that the server accepted the code.
    bool Send(const QString& code) { return Play("tap code\ntype " + code + "\ntap sendCode\n"); }
    int Donuts() { return Get<ICurrencyService>().hardCurrencyProperty(); }
};

TEST_F(PromoCodeTest, EachOutcomeIsTold)
{
    const std::pair<const char*, const char*> cases[] = {
        {"code OLD PROMO_EXPIRED", "Срок кода вышел."},
        {"code OLD PROMO_DISABLED", "Этот код больше не работает."},
        {"code OLD PROMO_NO_ACCESS", "Этот код написан не для вас."},
        {"code OLD PROMO_ALREADY_USED", "Этот код вы уже выпили до дна."},
        {"code OLD PROMO_NOT_FOUND", "Такого кода нет. Проверьте буквы."},
        {"fault promo 500", Unclear},
        {"fault promo 404", Unclear},
        {"fault promo 429", Unclear},
        {"fault promo silence", Unclear},
        {"fault promo badjson", Unclear},
        {"fault promo 403 times 2", "Сервер не сразу вас узнал, и код не засчитан. Отправьте его ещё раз."},
    };
    for (const auto& [server, told] : cases) {
        SCOPED_TRACE(server);
        game->Server().Control(server);
        ASSERT_TRUE(Send("OLD"));
        EXPECT_TRUE(Play(QString("see %1\ntap close\ngone popup\n").arg(told)));
        game->Server().Control("code OLD PROMO_NOT_FOUND");
        ASSERT_TRUE(Play("hold code 0.1\n"));
        // the code is still there, to be sent again or mended
        ASSERT_TRUE(Play("see OLD\ntap Почта\ntap Профиль\n"));
    }
}

TEST_F(PromoCodeTest, AGiftCountsOnceAlsoWhenNobodyWaitsForIt)
{
    game->Server().Control("code A donuts 10");
    game->Server().Control("code B donuts 20");
    game->Server().Control("code C donuts 40");
    // Each gift is twice the one before, so one that is missed or counted twice shifts the total
    // by its own amount: 10, then 10 + 20 = 30, then 70, then 150.
    const int before = Donuts();
    ASSERT_TRUE(Send("A"));
    ASSERT_TRUE(Play("see PromocodeActivatedWidget\nsee 10\ntap take\ngone PromocodeActivatedWidget\nwait 2\n"));
    EXPECT_EQ(Donuts(), before + 10);

    // The answer takes 3 seconds, and the player leaves the profile meanwhile; the gift must still
    // be shown over the other screen.
    ASSERT_TRUE(Play("server fault promo late lasts 3\n"));
    ASSERT_TRUE(Send("B"));
    ASSERT_TRUE(Play("tap Истории\ngone ProfileScreen\nsee PromocodeActivatedWidget\ntap take\nwait 2\n"));
    EXPECT_EQ(Donuts(), before + 30);

    ASSERT_TRUE(Play("tap Профиль\nserver fault promo hangup\n"));
    ASSERT_TRUE(Send("C"));
    ASSERT_TRUE(Play("see popup\nwait 2\n"));
    EXPECT_EQ(Donuts(), before + 70) << "the server had taken the code";

    // D is sent past the form, so this client learns of the gift only when its own attempt is
    // refused as already used.
    game->Server().Control("code D donuts 80");
    const auto address = Get<IAppServerService>().GetBackendURL() + "user/promo/use";
    ASSERT_TRUE(
        Wait(Get<IRequestService>().SendWebRequest(RequestData::Post(address, R"({"code": "D"})"))).IsCompleted());
    ASSERT_TRUE(Play("tap close\ngone popup\ntap Почта\ntap Профиль\n"));
    ASSERT_TRUE(Send("D"));
    ASSERT_TRUE(Play("see Этот код вы уже выпили до дна.\nwait 2\n"));
    EXPECT_EQ(Donuts(), before + 150) << "it was used on another device";
}

TEST_F(PromoCodeTest, BlanksDontCountAndLongCodesArentSent)
{
    const auto sent = [this] { return game->Server().CountRequests("promo/use"); };
    // Four groups of 5 make 20; with the three blanks it would be 23 and too long.
    ASSERT_TRUE(Send("A1234 56789 B1234 5678C")); // 20 characters
    EXPECT_EQ(sent(), 1);
    EXPECT_EQ(game->Server().Requests().back().body.count(' '), 0);
    ASSERT_TRUE(Play("tap close\ngone popup\n"));
    // The field still holds the 20 characters, so D is the 21st.
    ASSERT_TRUE(Send("D"));
    EXPECT_TRUE(Play("see В коде не больше 20 знаков\n"));
    EXPECT_EQ(sent(), 1);
    EXPECT_TRUE(Play("tap code\ntype E\ngone В коде не больше 20 знаков\n"));
}

} // namespace Code
