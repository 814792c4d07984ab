/*
 * Installs shell scripts as the program that opens links and watches what SystemBrowser makes of
 * their success or failure. Hide gives a local address that redirects to the real one, so that the
 * real one doesn't appear on a command line; the address answers while the hidden page is held.
 * Visit asks such an address with curl, if need be as another user.
 */
#include "platform/SystemBrowser.h"

#include "platform/HiddenPage.h"
#include "tests/support/FakeOpener.h"

#include <QDesktopServices>
#include <QProcess>

#include <gmock/gmock.h>

#include <unistd.h>

namespace Code {

using namespace testing;

struct SystemBrowserTest : Test
{
    FakeOpener opener;
    const QUrl shop{"https://game.test/shop/?uid=7&name=%D0%92%20%26"};

    // What a program is told that asks there; it may have another address for the same machine.
    static QString Visit(QString url, QStringList as = {})
    {
        QProcess program;
        // What stands in "as" goes before curl and runs it. -g keeps curl from reading the
        // brackets of an IPv6 address as a pattern. The answer is the status and the redirect's
        // target, or "000 " if no reply came.
        const auto command = as + QStringList{"curl", "-gsw", "%{http_code} %{redirect_url}", url};
        program.start(command.front(), command.mid(1));
        EXPECT_TRUE(HappensSoon([&] { return program.state() == QProcess::NotRunning; }));
        return QString::fromUtf8(program.readAllStandardOutput());
    }
};

TEST_F(SystemBrowserTest, NoticesThatThereIsNone)
{
    SystemBrowser browser;
    int missing = 0;
    const auto failures = browser.Missing.Subscribe([&] { ++missing; });

    opener.Install("echo \"$1\"");
    EXPECT_TRUE(QDesktopServices::openUrl(shop));
    EXPECT_TRUE(HappensSoon([&] { return !opener.Printed().isEmpty(); }));
    EXPECT_EQ(opener.Printed(), shop.toEncoded());
    EXPECT_EQ(missing, 0);
    opener.Install("exit 3");
    const auto hidden = browser.Hide(shop);
    EXPECT_TRUE(QDesktopServices::openUrl(hidden->Address()));
    EXPECT_TRUE(HappensSoon([&] { return missing == 1; }));
    EXPECT_FALSE(hidden->IsAwaited()) << "nobody waits for it";

    QUrl link;
    const auto lostLinks = browser.LinkMissing.Subscribe([&](const QUrl& page) { link = page; });
    EXPECT_TRUE(QDesktopServices::openUrl(shop));
    EXPECT_TRUE(HappensSoon([&] { return link == shop; }));
    // A plain link that fails is told through LinkMissing alone, so the count stays at the one
    // hidden page.
    EXPECT_EQ(missing, 1) << "nothing waits for it";
}

// Every user of the machine can read what a program is started with.
TEST_F(SystemBrowserTest, OnlyTheSameUserIsLedToAHiddenPage)
{
    SystemBrowser browser;
    auto hidden = browser.Hide(shop);
    const auto address = hidden->Address().toString();
    EXPECT_THAT(address.toStdString(), Not(AnyOf(HasSubstr("uid"), HasSubstr("game.test"))));
    const auto there = "302 " + QString::fromUtf8(shop.toEncoded());
    EXPECT_EQ(Visit(address), there);
    EXPECT_EQ(Visit(address), there) << "as often as it is asked for";
    EXPECT_EQ(Visit(QString(address).replace("127.0.0.1", "[::ffff:127.0.0.1]")), there);
    EXPECT_EQ(Visit(hidden->Address().resolved(QUrl("/favicon.ico")).toString()), "404 ");
    // Only root may take on another user's identity, so this part is left out for others.
    if (::geteuid() == 0)
        for (const auto* host : {"127.0.0.1", "[::ffff:127.0.0.1]"})
            EXPECT_EQ(Visit(QString(address).replace("127.0.0.1", host),
                          {"setpriv", "--reuid=65534", "--regid=65534", "--clear-groups"}),
                "000 ");
    hidden.reset();
    EXPECT_TRUE(HappensSoon([&] { return Visit(address) == "000 "; })) << "nobody needs it any more";
}

TEST_F(SystemBrowserTest, AGameThatIsClosedWaitsForTheBrowserThatIsOnItsWay)
{
    // The script asks after half a second, when the block below has long been left, so the page
    // must still answer while its owners are being destroyed.
    opener.Install("sleep 0.5; curl -sw '%{redirect_url}' \"$1\"");
    {
        SystemBrowser browser;
        const auto hidden = browser.Hide(shop);
        EXPECT_TRUE(QDesktopServices::openUrl(hidden->Address()));
    }
    EXPECT_TRUE(HappensSoon(&FakeOpener::HasEnded));
    EXPECT_EQ(opener.Printed(), shop.toEncoded());
}

} // namespace Code
