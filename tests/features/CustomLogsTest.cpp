/*
 * Plays a game in which something fails under a loading screen, and checks that the report offered
 * there holds the errors but neither the token nor the device id.
 */
#include "server/AuthUserPrefs.h"
#include "server/IAccountService.h"
#include "tests/support/GameTest.h"
#include "ui/loading/LoadingScreen.h"

#include <QClipboard>
#include <QGuiApplication>

using namespace testing;

namespace Code {

using CustomLogsTest = GameTest;

TEST_F(CustomLogsTest, AnErrorUnderALoadingScreenOffersAReport)
{
    // This error offers no report by itself, but it must be in the later one. The escape character
    // is dropped on the way, so only "[2J" is left.
    Log::Error("too early, and nothing for the terminal of whoever reads it: \x1b[2J");
    ASSERT_TRUE(Play("wait 1\ngone report\nserver fault / late times 0 lasts 5\n"
                     "tap Войти как гость\nsee LoadingScreen\n"));
    Log::Error("the menu lacks something");
    ASSERT_TRUE(Play("tap report\nsee Отчёт скопирован\nserver faults off\n"));
    const auto report = QGuiApplication::clipboard()->text();
    EXPECT_THAT(report.toStdString(), AllOf(StartsWith("UID: " + Get<IAccountService>().GetUId().toStdString()),
                                          HasSubstr("the menu lacks something"), HasSubstr(": [2J")));
    for (const auto& secret : {Get<IAccountService>().jwtTokenProperty().Value(), Get<AuthUserPrefs>().GetDeviceId()}) {
        // An empty value would make the next check meaningless.
        ASSERT_FALSE(secret.isEmpty());
        EXPECT_FALSE(report.contains(secret));
    }
    EXPECT_TRUE(Play("tap support\ngone ReportWidget\n" + InMenu + "gone report\n"));
}

} // namespace Code
