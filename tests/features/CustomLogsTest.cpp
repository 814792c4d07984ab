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
    Log::Error("too early, and nothing for the terminal of whoever reads it: \x1b[2J");
    ASSERT_TRUE(Play("wait 1\ngone report\nserver fault get_premium 500\nserver fault ChaptersAll late lasts 60\n"
                     "tap Войти как гость\ntap report\nsee Отчёт скопирован\n"));
    const auto report = QGuiApplication::clipboard()->text();
    EXPECT_THAT(report.toStdString(),
        AllOf(StartsWith("UID: " + Get<IAccountService>().GetUId().toStdString()), HasSubstr("get_premium"),
            HasSubstr(": [2J")));
    for (const auto& secret : {Get<IAccountService>().jwtTokenProperty().Value(), Get<AuthUserPrefs>().GetDeviceId()}) {
        ASSERT_FALSE(secret.isEmpty());
        EXPECT_FALSE(report.contains(secret));
    }
    EXPECT_TRUE(Play("tap support\ngone ReportWidget\n" + InMenu + "gone report\n"));
}

} // namespace Code
