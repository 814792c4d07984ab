/*
 * Makes the server fall silent in the middle of many different actions and requires that the
 * player reads a fitting text within 20 seconds. Each row of the table gives a starting place, the
 * steps and that text. The parameterised test plays the way to the place with a working server,
 * silences it, plays the steps and waits for the text. The login has a test of its own, since
 * there the silence must begin before the menu is reached; it also checks that the login goes on
 * once the server answers.
 */
#include "tests/support/GameTest.h"

namespace Code {

namespace {

struct Wish
{
    const char* name;
    // A key of the map in the test below; with an unknown one, at() throws and the row fails.
    const char* before;
    const char* steps; // with a server that doesn't answer any more
    // What must be seen in the end: a message, or a screen's name where the wish is simply
    // granted, as for TheMenu.
    const char* truth;

    // GoogleTest finds this by its name and prints the row's name in place of raw bytes.
    friend void PrintTo(const Wish& wish, std::ostream* to) { *to << wish.name; }
};

// The scripts below are built from this one. Constants of one file are initialised in the order
// they are written, so it must stay above them.
const QString InStory = "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n";
const QString BackInMenu = InStory + "tap topPanel\ntap exit\n" + InMenu;
const QString OnLastSlide = InStory + "slide 101087\nwait 6\n";
const QString AtChapterEnd = OnLastSlide + "tap story\ntap Забрать\nsee +3\nwait 5\n";
const QString AtPhoneSubscription = "tap tileSubscription\ntap tryIt\ntap buyPlan1\ntap pay\nsee DailyBonusWidget\ntap "
                                    "close\ngone DailyBonusWidget\ntap Истории\ntap Профиль\ntap subscription\n";

constexpr auto Slow = "Сервер отвечает дольше обычного. Как только ответит, продолжим.";

// The names become parts of test names, so they must be unique and hold letters and digits only.
const Wish Wishes[] = {
    {"TheMenu", "story", "tap topPanel\ntap exit\n", "MainMenuScreen"},
    {"AStory", "menu", "tap Все истории\ntap Фонарщица\ntap play\n", Slow},
    {"AStoryFromItsBeginning", "page", "tap restart\ntap restartStory\ntap confirm\n",
        "Ничего не изменилось: история осталась, как была. Попробуйте ещё раз."},
    {"ASave", "page", "tap storyContent1\ntap slot2\ntap Открыть за 30\n",
        "До сервера не дозваться, и сейчас ничего не списалось. Попробуйте чуть позже."},
    {"TheEndOfAChapter", "lastSlide", "tap story\n",
        "Сервер молчит. Серия хранится здесь и запишется сама, можно спокойно выйти."},
    {"TheNextChapter", "ending", "tap continue\n", Slow},
    {"TheWardrobe", "page", "tap wardrobe\n", Slow},
    {"AnotherProfile", "menu", "tap settings\ntap Войти в другой профиль\ntap guest\n", Slow},
    {"AnEndOfTheSubscription", "subscription", "tap changeRenewal\ntap continue\nwait 1\ntap backToGame\n",
        "Сервер молчит. Что бы вы ни решили в магазине, это в силе, а здесь появится, как только он ответит."},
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
    ASSERT_TRUE(Play(QString("see %1\n").arg(Slow)));
    EXPECT_LT(loop.RealTime() - tapped, 20s);
    ASSERT_TRUE(Play("server faults off\n" + InMenu));
}

TEST_P(SilentServerTest, IsToldWithinTwentySeconds)
{
    const auto& [name, before, steps, truth] = GetParam();
    // The page is reached through a story that was begun and left, so there is something to
    // restart.
    const std::map<std::string, QString> ways{{"menu", ""}, {"story", InStory},
        {"page", BackInMenu + "tap Фонарщица\nwait 3\n"}, {"lastSlide", OnLastSlide}, {"ending", AtChapterEnd},
        {"subscription", AtPhoneSubscription}};
    ASSERT_TRUE(Play("enter\nwait 3\n" + ways.at(before) + "server fault / silence times 0\n" + steps));
    // Taken after the steps, so the 20 seconds count from the last of them and any wait among them
    // is left out.
    const auto tapped = loop.RealTime();
    ASSERT_TRUE(Play(QString("see %1\npicture %2\n").arg(truth, name)));
    EXPECT_LT(loop.RealTime() - tapped, 20s);
}

INSTANTIATE_TEST_SUITE_P(
    All, SilentServerTest, testing::ValuesIn(Wishes), [](const auto& wish) { return wish.param.name; });

} // namespace Code
