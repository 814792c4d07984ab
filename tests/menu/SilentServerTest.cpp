#include "tests/support/GameTest.h"

namespace Code {

namespace {

struct Wish
{
    const char* name;
    const char* before;
    const char* steps; // with a server that doesn't answer any more
    const char* truth;
};

const QString InStory = "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n";
const QString BackInMenu = InStory + "tap topPanel\ntap exit\n" + InMenu;

const Wish Wishes[] = {
    {"TheMenu", "story", "tap topPanel\ntap exit\n", "Сервер отвечает дольше обычного."},
    {"AStory", "menu", "tap Все истории\ntap Фонарщица\ntap play\n", "Сервер отвечает дольше обычного."},
    {"AStoryFromItsBeginning", "page", "tap restart\ntap restartStory\ntap confirm\n",
        "История осталась, как была: сервер не начал её заново. Попробуйте чуть позже."},
    {"ASave", "page", "tap storyContent1\ntap slot2\ntap Открыть за 30\n",
        "Не получилось, и виноваты мы. Попробуйте ещё раз."},
    {"AnAd", "menu", "tap rewardedAd\n", "Реклама заблудилась по дороге."},
    {"TheWheel", "menu", "tap Колесо\n", "Связь прервалась"},
    {"TheCalendar", "menu", "tap Профиль\ntap dailyReward\n", "Календарь не открылся. Загляните ещё раз чуть позже."},
    {"ACode", "menu", "tap Профиль\ntap code\ntype LANTERN\ntap sendCode\n",
        "Внятного ответа нет. Если код сработал, подарок уже на счету; если нет, попробуйте позже."},
    {"DonutsForMoney", "menu", "tap donuts\ntap donuts_30\ntap pay\n", "Это займёт чуть больше времени"},
    {"TheGlossary", "story", "tap topPanel\ntap menu\ntap Словарь\n",
        "Словарь не открылся: сервер молчит. Как только он ответит, страницы появятся сами."},
};

// Whatever covers the screen until the server answers.
struct SilentServerTest : GameTest, testing::WithParamInterface<Wish>
{
};

} // namespace

using SilentLoginTest = GameTest;

TEST_F(SilentLoginTest, IsTold)
{
    ASSERT_TRUE(Play("see guest\nwait 2\nserver fault / silence times 0\ntap guest\n"));
    const auto tapped = loop.RealTime();
    ASSERT_TRUE(Play("see Сервер отвечает дольше обычного.\n"));
    EXPECT_LT(loop.RealTime() - tapped, 20s);
}

TEST_P(SilentServerTest, IsToldWithinTwentySeconds)
{
    const auto& [name, before, steps, truth] = GetParam();
    const std::map<std::string, QString> ways{
        {"menu", ""}, {"story", InStory}, {"page", BackInMenu + "tap Фонарщица\nwait 3\n"}};
    ASSERT_TRUE(Play("enter\nwait 3\n" + ways.at(before) + "server fault / silence times 0\n" + steps));
    const auto tapped = loop.RealTime();
    ASSERT_TRUE(Play(QString("see %1\npicture %2\n").arg(truth, name)));
    EXPECT_LT(loop.RealTime() - tapped, 20s);
}

INSTANTIATE_TEST_SUITE_P(
    All, SilentServerTest, testing::ValuesIn(Wishes), [](const auto& wish) { return wish.param.name; });

} // namespace Code
