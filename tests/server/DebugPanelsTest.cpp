/*
 * Checks the debug panels for requests and for bundles by what a tester sees and copies. The first
 * test binds the screens by hand and raises request events on a fake, then reads the panel through
 * its properties. The second plays steps in a whole game. Both end at the clipboard, which holds
 * the text that a tester would pass on.
 */
#include "server/DebugPanels.h"

#include "tests/support/FakeServer.h"
#include "tests/support/GameTest.h"
#include "tests/ui/ScreenFixture.h"
#include "ui/screens/ScreenBinding.h"

#include <QClipboard>
#include <QGuiApplication>

namespace Code {

TEST_F(ScreenFixture, TheRequestPanelShowsWhatWasSentSinceTheStart)
{
    FakeRequests requests;
    requests.Running = 3;
    requests.Waiting = 2;
    AppSettingsConfig settings;
    settings.EnableDebugConsole = true;
    app->BindValue(settings);
    // Binds the fake under its interface as well, so the panel listens to the very object whose
    // events are raised below.
    app->BindInstance<FakeRequests, IRequestService>(requests);
    BindScreen<DebugConsole>(*app);
    BindScreen<RequestStatusPanel>(*app);
    BindScreen<BundlesStatusPanel>(*app);
    app->Bind<BundlesDebugService>();
    app->Bind<DebugPanels>();
    auto& panels = app->Get<DebugPanels>();
    const auto shown = app->Get<UICanvasOverlay>().Container().childItems();
    // The panel is found by its place among the children of the overlay, last but one. Changing
    // the order in which DebugPanels adds its screens would make the cast return null, which the
    // assertion catches.
    const auto* panel = qobject_cast<RequestStatusPanel*>(shown[shown.size() - 2]);
    ASSERT_TRUE(panel);
    const auto part = [&](const char* name) { return panel->property(name); };
    const auto text = [&](const char* name) { return part(name).value<Label*>()->Text(); };

    // These events come before the panel is opened. It is still invisible, with an alpha of 0, but
    // has to collect them already.
    requests.RequestAddedEvent("http://game.test/<b>a");
    requests.RequestAddedEvent("http://game.test/b");
    requests.RequestCompletedEvent("http://game.test/b");
    EXPECT_EQ(part("_canvasGroup").value<CanvasGroup*>()->Alpha(), 0);
    panels.Console()->OpenRequestStatusPanelEvent();
    loop.Step();
    EXPECT_EQ(part("_canvasGroup").value<CanvasGroup*>()->Alpha(), 1);
    // Three running, two waiting and two lines, joined to "322". The second address was both added
    // and completed but makes one line, which shows its latest state.
    EXPECT_EQ(text("_runningText") + text("_waitingText") + text("_linesText"), "322");
    EXPECT_THAT(text("_logText").toStdString(), testing::ContainsRegex("#00FF13>http://game.test/b"));

    part("_copyButton").value<Button*>()->Click();
    // The newest line comes first. The copied text keeps the address as it was sent, with its
    // "<b>".
    const auto copied = QGuiApplication::clipboard()->text().split('\n');
    EXPECT_TRUE(copied[0].endsWith("[Completed] http://game.test/b"));
    EXPECT_TRUE(copied[1].endsWith("[Created] http://game.test/<b>a"));
    part("_clearButton").value<Button*>()->Click();
    loop.Step();
    // Both texts are empty after clearing, so the number of lines disappears and does not turn
    // into "0".
    EXPECT_EQ(text("_linesText") + text("_logText"), "");
}

TEST_F(GameTest, ATesterCopiesWhatBecameOfABundle)
{
    BeginAnew(R"({"EnableDebugConsole": true})");
    auto& bundles = Get<BundlesDebugService>();
    // Sets just three fields. The others must be copied as null and not as zero, while the status
    // begins at 0, shown as InProgress.
    bundles.AddDownloadInfo({.Name = "texts", .IsWasCached = true, .Version = 3});
    bundles.AddDownloadInfo({.Name = "sounds",
        .Version = 2,
        .DownloadedMb = 2.5,
        .DownloadedTime = 4,
        .DownloadedSpeed = 5,
        .Status = BundleDownloadStatus::Completed,
        .ResponseCode = 200});
    EXPECT_TRUE(Play("tap bundles\nsee status: InProgress\ntap name: texts\ntap copy"));
    // White space is removed before comparing, so the layout of the JSON is free but the order and
    // the form of the values are not: a time of 4 is expected as 4.0.
    EXPECT_EQ(QGuiApplication::clipboard()->text().simplified().remove(' '),
        R"({"Name":"texts","IsWasCached":true,"Version":3,"DownloadedMb":null,"DownloadedTime":null,)"
        R"("DownloadedSpeed":null,"Status":0,"ResponseCode":null,"ErrorMessage":null})");
    EXPECT_TRUE(Play("see status: Completed\ntap name: sounds\ntap copy"));
    EXPECT_EQ(QGuiApplication::clipboard()->text().simplified().remove(' '),
        R"({"Name":"sounds","IsWasCached":false,"Version":2,"DownloadedMb":2.5,"DownloadedTime":4.0,)"
        R"("DownloadedSpeed":5.0,"Status":1,"ResponseCode":200,"ErrorMessage":null})");
}

} // namespace Code
