/*
 * Plays scripts of taps and expected sights on the settings screen and then asks the services
 * behind it whether sound, text size, language, clipboard and profile have followed. The fixture
 * has already walked to that screen, so the scripts start there. The tests about the profile note
 * the user id first, leave in some way, enter as a guest again and compare: the id must be the old
 * one unless that very profile was deleted.
 */
#include "menu/settings/SettingsScreen.h"
#include "content/IMainAudioSource.h"
#include "core/ILocalizationManager.h"
#include "save/ISettingsSaverService.h"
#include "server/IAccountService.h"
#include "server/IAuthService.h"
#include "tests/support/GameTest.h"

#include <QClipboard>
#include <QGuiApplication>

using namespace testing;

namespace Code {

struct SettingsScreenTest : GameTest
{
    SettingsScreenTest() { Play(ComeIn + "tap settings\nsee SettingsScreen"); }
};

TEST_F(SettingsScreenTest, WhatIsSetIsHeardReadAndKept)
{
    Play("tap sound");
    EXPECT_FALSE(Get<IMainAudioSource>().IsOnSound());
    EXPECT_FALSE(Get<ISettingsSaverService>().GetSavedSoundState());

    Play("tap size0");
    EXPECT_EQ(Get<ISettingsSaverService>().GetSavedReplicaFontSize(), 35);

    Play("tap language\ntap Español\nsee Ajustes\nwait 3");
    EXPECT_EQ(Get<ILocalizationManager>().CurrentLocaleCode(), "es");

    // The switch to Spanish above is still in force, so the confirmation is awaited in Spanish;
    // before the switch this step would need another text.
    Play("tap uid\nsee Copiado");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), Get<IAccountService>().GetUId());
}

TEST_F(SettingsScreenTest, LeavingTheProfileLeadsToTheLoginScreenAndBack)
{
    const auto uid = Get<IAccountService>().GetUId();
    Play("tap link\nsee guest\ngone SettingsScreen\ngone MainMenuScreen");
    // Has to be read between the two scripts, because the tap on guest logs in again.
    EXPECT_EQ(Get<IAuthService>().GetAuthStatus(), AuthStatus::None);
    Play("tap guest\nsee MainMenuScreen");
    EXPECT_EQ(Get<IAccountService>().GetUId(), uid);
}

TEST_F(SettingsScreenTest, ADeletedProfileIsGone)
{
    const auto uid = Get<IAccountService>().GetUId();
    Play("tap delete\ntap secondary\ngone popup"); // not now
    // One id serves both halves: a deletion that was declined must leave it, the confirmed one
    // below must change it.
    EXPECT_EQ(Get<IAccountService>().GetUId(), uid);
    Play("tap delete\ntap primary\nsee guest\ngone SettingsScreen\nwait 2\ntap guest\nsee MainMenuScreen");
    EXPECT_NE(Get<IAccountService>().GetUId(), uid);
}

// Whoever logs in elsewhere, leaves, deletes that profile or brings the guest's along.
TEST_F(SettingsScreenTest, TheGuestIsFoundAgain)
{
    const auto guest = Get<IAccountService>().GetUId();
    ASSERT_TRUE(Play("tap link\ngone SettingsScreen\ngone back\ntap Вернуться в свой профиль\n" + InMenu));
    EXPECT_EQ(Get<IAccountService>().GetUId(), guest);
    ASSERT_TRUE(Play("tap settings"));
    // Starts and ends on the settings screen, so each way of leaving in the loop can follow it
    // directly. The last line of the loop brings the guest back to settings for the next round.
    const QString asVera = "tap link\ntap vk\nfollow Log in as Vera\n" + InMenu + "tap settings\n";
    for (const QString& leave :
        {QString("tap logOut\nsee Вернуться в свой профиль\n"), QString("tap delete\ntap primary\n"),
            "tap transfer\ntap transferUid\ntype " + guest + "\ntap transferConfirm\n"})
    {
        SCOPED_TRACE(leave.toStdString());
        ASSERT_TRUE(Play(asVera + leave + "see guest\ngone SettingsScreen\nwait 2\ntap guest\n" + InMenu));
        EXPECT_EQ(Get<IAccountService>().GetUId(), guest);
        ASSERT_TRUE(Play("tap settings"));
    }
}

// Within 20 seconds, and nothing is lost.
TEST_F(SettingsScreenTest, WithoutAServerEveryWayOutOfTheProfileIsAnswered)
{
    struct Case
    {
        const char* steps;
        const char* afterwards;
    };
    const Case cases[] = {
        {"tap transfer\ntap transferUid\ntype 1999\ntap transferConfirm\nsee Перенести не получилось. "
         "Попробуйте чуть позже.",
            "tap transferClose"},
        {"tap delete\ntap primary\nsee Сервер не подтвердил удаление. Возможно, профиль ещё на месте; "
         "попробуйте чуть позже.\ngone LoadingScreen",
            "tap secondary\ntap settings"},
        {"tap link\nsee guest\ngone LoadingScreen", "tap guest\nsee MainMenuScreen\ntap settings"},
    };
    const auto uid = Get<IAccountService>().GetUId();
    for (const auto* fault : {"fault apiv4/ silence times 0", "fault apiv4/ 502 times 0"})
        for (const auto& [steps, afterwards] : cases) {
            SCOPED_TRACE(fault + std::string(": ") + steps);
            game->Server().Control(fault);
            const auto begun = loop.RealTime();
            ASSERT_TRUE(Play(steps));
            // The clock covers the steps up to their answer only; the way back is played after the
            // faults have ended and isn't counted.
            EXPECT_LT(loop.RealTime() - begun, 20s);
            game->Server().EndFaults();
            // Each case must end on the settings screen, where the next one makes its first tap.
            ASSERT_TRUE(Play(QString(afterwards) + "\nsee SettingsScreen"));
            EXPECT_EQ(Get<IAccountService>().GetUId(), uid);
        }
}

} // namespace Code
