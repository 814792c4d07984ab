#include "server/DebugPanels.h"

#include "tests/support/FakeServer.h"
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
    app->BindInstance<FakeRequests, IRequestService>(requests);
    BindScreen<DebugConsole>(*app);
    BindScreen<RequestStatusPanel>(*app);
    BindScreen<BundlesStatusPanel>(*app);
    app->Bind<BundlesDebugService>();
    app->Bind<DebugPanels>();
    auto& panels = app->Get<DebugPanels>();
    const auto shown = app->Get<UICanvasOverlay>().Container().childItems();
    const auto* panel = qobject_cast<RequestStatusPanel*>(shown[shown.size() - 2]);
    ASSERT_TRUE(panel);
    const auto part = [&](const char* name) { return panel->property(name); };
    const auto text = [&](const char* name) { return part(name).value<Label*>()->Text(); };

    requests.RequestAddedEvent("http://game.test/<b>a");
    requests.RequestAddedEvent("http://game.test/b");
    requests.RequestCompletedEvent("http://game.test/b");
    EXPECT_EQ(part("_canvasGroup").value<CanvasGroup*>()->Alpha(), 0);
    panels.Console()->OpenRequestStatusPanelEvent();
    loop.Step();
    EXPECT_EQ(part("_canvasGroup").value<CanvasGroup*>()->Alpha(), 1);
    EXPECT_EQ(text("_runningText") + text("_waitingText") + text("_linesText"), "322");
    EXPECT_THAT(text("_logText").toStdString(), testing::ContainsRegex("#00ff13.>http://game.test/b"));

    part("_copyButton").value<Button*>()->Click();
    const auto copied = QGuiApplication::clipboard()->text().split('\n');
    EXPECT_TRUE(copied[0].endsWith("[Completed] http://game.test/b"));
    EXPECT_TRUE(copied[1].endsWith("[Created] http://game.test/<b>a"));
    part("_clearButton").value<Button*>()->Click();
    loop.Step();
    EXPECT_EQ(text("_linesText") + text("_logText"), "");
}

} // namespace Code
