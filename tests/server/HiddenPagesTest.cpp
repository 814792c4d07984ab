/*
 * Plays the game with a real SystemBrowser and a fake opener to see which address leaves the game.
 * The address handed to the opener must not reveal the login state or the player's id. If the
 * opener fails, the game has to show the link itself.
 */
#include "core/Settings.h"
#include "platform/SystemBrowser.h"
#include "server/IAccountService.h"
#include "tests/support/FakeOpener.h"
#include "tests/support/GameTest.h"

using namespace Code;
using namespace testing;

namespace {

// Whoever reads the address of a login or of the shop is the player there.
TEST_F(GameTest, NobodyElseReadsTheAddressesOfLoginAndShop)
{
    FakeOpener opener;
    SystemBrowser browser;
    game->Running().Application().BindInstance(browser);
    const auto open = [&](const QString& steps) {
        // The opener prints the address it was given and then lets curl fetch it without following
        // the redirect, printing just where that would lead.
        opener.Install("echo \"$1\"; curl -sw '%{redirect_url}' \"$1\"");
        EXPECT_TRUE(Play(steps + "\nsee backToGame"));
        // The opener answers in its own time, so the test waits until the first line is complete.
        EXPECT_TRUE(HappensSoon([&] { return opener.Printed().contains('\n'); }));
        const auto printed = opener.Printed().split('\n');
        // The address seen from outside is a local one with nothing but hex digits as its path.
        // The state and the uid may appear only in what the page answers.
        EXPECT_THAT(printed[0].toStdString(), MatchesRegex("http://127.0.0.1:[0-9]+/[0-9a-f]+"));
        return printed.value(1).toStdString();
    };
    EXPECT_THAT(open("tap vk"), HasSubstr("state="));
    const auto shop = open("tap backToGame\n" + ComeIn + "tap donuts\ntap webShop");
    EXPECT_THAT(shop, HasSubstr("uid=" + Get<IAccountService>().GetUId().toStdString()));
    ASSERT_TRUE(Play("tap backToGame\ngone backToGame"));
}

TEST_F(GameTest, WhereNoBrowserOpensALinkItsAddressIsShown)
{
    FakeOpener opener;
    SystemBrowser browser;
    // Set before the restart in the steps below, so that the restarted game receives this browser.
    game->Bindings = [&](Container& app) { app.BindInstance(browser); };
    opener.Install("exit 3");
    ASSERT_TRUE(Play("restart\n" + ComeIn + "tap settings\ntap Условия\n"));
    bool isMissing = false;
    // Subscribed after the tap, so the report of the failed opener must still be to come at this
    // point.
    const auto links = browser.LinkMissing.Subscribe([&](const QUrl&) { isMissing = true; });
    ASSERT_TRUE(HappensSoon([&] { return isMissing; }));
    EXPECT_TRUE(Play("see Браузер не открылся. Скопируйте адрес и откройте его сами.\nsee " + Settings::TermsUrl() +
                     "\ntap backToGame\ngone backToGame\nsee SettingsScreen\n"));
}

} // namespace
