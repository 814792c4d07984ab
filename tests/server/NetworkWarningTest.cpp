/*
 * Drives a NetworkWarningManager over the app's popup overlay, with a fake account and login, and
 * checks what the player sees of an outage, a silent server, a refusal or a ban. ToggleState
 * reports the network's state, ShowRequestErrorWidget and HideWarning the fate of single requests;
 * the scene, the loading screen and the pages ahead decide between a popup, a toast and nothing.
 * Popup() itself lets two seconds pass before it looks, so its calls belong to a test's timeline.
 */
#include "server/NetworkWarningManager.h"

#include "core/AppSignals.h"
#include "platform/Preferences.h"
#include "platform/Scenes.h"
#include "server/AuthUserPrefs.h"
#include "server/IPagesAhead.h"
#include "tests/support/FakeServer.h"
#include "tests/support/FindItem.h"
#include "tests/ui/ScreenFixture.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/popups/BaseInfoPopupWidget.h"
#include "ui/popups/Interruptions.h"

namespace Code {

struct NetworkWarningTest : ScreenFixture
{
    UICanvasOverlay& overlay = app->Get<UICanvasOverlay>();
    IPopupBuilderService& popups = app->Get<IPopupBuilderService>();
    Preferences preferences{""};
    AuthUserPrefs userPrefs;
    FakeAccount account;
    FakeAuth auth;
    Scenes scenes;
    Interruptions& interruptions = app->Get<Interruptions>();
    struct Pages : IPagesAhead
    {
        bool HasNextPage() const override { return isThere; }
        bool isThere = false;
    } pages;
    NetworkWarningManager warnings;

    NetworkWarningTest()
    {
        userPrefs.Construct(preferences);
        warnings.Construct(account, popups, userPrefs, auth, scenes, interruptions, localization,
            app->Get<PopupWindowSystem::Factory>(), signals_, &pages);
        // Their installers do nothing, so a load changes the current scene without building its
        // screens.
        for (const auto* path : {"Scenes/LoginScene", "Scenes/MainMenuScene", "Scenes/StoryScene"})
            scenes.Add(path, [](Container&) {});
        scenes.Construct(*app);
    }
    void Load(const QString& scene)
    {
        Forget(scenes.Load("Scenes/" + scene));
        loop.Step();
    }
    // Looks after two seconds, so that a popup on its way in or out has settled, and gives the
    // first active one among the overlay's direct children, or nullptr.
    BaseInfoPopupWidget* Popup()
    {
        StepFor(2s);
        for (auto* item : overlay.Container().childItems())
            if (auto* popup = qobject_cast<BaseInfoPopupWidget*>(item); popup && popup->IsActive())
                return popup;
        return nullptr;
    }
};

TEST_F(NetworkWarningTest, AWarningWaitsUntilASceneWithoutWordsIsOverAndStillHolds)
{
    for (const bool isStillOffline : {true, false}) {
        auto scene = interruptions.KeepAway();
        warnings.ToggleState(true);
        EXPECT_FALSE(Popup());
        // Either a repeated report, which must not lose the waiting warning, or the network's
        // return, which must drop it before the scene lets go.
        warnings.ToggleState(isStillOffline);
        scene.reset();
        EXPECT_EQ(bool(Popup()), isStillOffline);
        warnings.ToggleState(false);
    }
}

TEST_F(NetworkWarningTest, TheOfflineWarningFollowsTheNetwork)
{
    warnings.ToggleState(true);
    // The state isn't counted: one false undoes both reports.
    warnings.ToggleState(true);
    EXPECT_TRUE(Popup());
    warnings.ToggleState(false);
    EXPECT_FALSE(Popup());

    // One that still waited for its turn doesn't come when the network is back.
    auto other = popups.NewPopup("other").CreateAndShow();
    warnings.ToggleState(true);
    warnings.ToggleState(false);
    // This is the other popup, as closing it leaves none.
    ASSERT_TRUE(Popup());
    other.Result()->Close();
    EXPECT_FALSE(Popup());

    other = popups.NewPopup("other").CreateAndShow();
    // The last report before the place is free decides.
    for (const bool isOffline : {true, false, true})
        warnings.ToggleState(isOffline);
    other.Result()->Close();
    EXPECT_TRUE(Popup()) << "it went again in the meantime";
}

TEST_F(NetworkWarningTest, WhoCanReadOnWithoutANetworkSeesASmallNotice)
{
    Load("MainMenuScene");
    warnings.ToggleState(true);
    EXPECT_TRUE(Popup()) << "the menu still loads";
    // From this signal on the menu counts as loaded, and the same outage moves from the popup to a
    // toast without a new report.
    signals_.Fire(OpenMainMenuSignal());
    EXPECT_FALSE(Popup());
    EXPECT_EQ(Shown(overlay), QStringList("toast"));
    warnings.ToggleState(false);

    for (const bool isThere : {false, true}) {
        pages.isThere = isThere;
        Load("StoryScene");
        warnings.ToggleState(true);
        EXPECT_FALSE(Popup());
        // With a next page at hand the toast has the notice's words, else the header's.
        const auto* words = isThere ? "NetworkFailed.Notice" : "NetworkFailed.Header";
        const auto* toast = FindItem<PopupWindowSystem>(overlay);
        ASSERT_TRUE(toast);
        EXPECT_EQ(FindItem<Label>(*toast)->Text(), FakeLocalization::Tables().find(words));
        auto& loading = app->Get<LoadingScreen::Factory>().Create(false);
        StepFor(1s);
        EXPECT_FALSE(Shown(overlay).contains("toast")) << "a loading screen covers the pages";
        loading.Close();
        warnings.ToggleState(false);
    }
    Load("LoginScene");
    warnings.ToggleState(true);
    EXPECT_TRUE(Popup());
    // The signal fired earlier doesn't count for this new load of the menu.
    Load("MainMenuScene");
    EXPECT_TRUE(Popup()) << "another player's menu still loads";
}

TEST_F(NetworkWarningTest, ALoadingScreenThatCanBeLeftTellsItItself)
{
    Load("StoryScene");
    auto& screen = app->Get<LoadingScreen::Factory>().Create(false);
    warnings.ToggleState(true);
    EXPECT_TRUE(Popup()) << "there is no other way on";
    // Once the screen can be left, the popup yields to it although the outage goes on; the toast
    // comes when the screen is closed.
    screen.LetLeave([] {});
    EXPECT_FALSE(Popup());
    EXPECT_FALSE(Shown(overlay).contains("toast")) << "nothing can be read yet";
    screen.Close();
    EXPECT_FALSE(Popup());
    EXPECT_TRUE(Shown(overlay).contains("toast"));
}

TEST_F(NetworkWarningTest, ASilentServerIsToldOnceIfNobodyWasAnsweredForAWhile)
{
    // A completed request for one address shows that the server is there for the others too.
    const auto answer = [this] { warnings.HideWarning("https://game.test/a", RequestProcessStatus::Completed); };
    const auto fail = [this](const QString& path) {
        return warnings.ShowRequestErrorWidget("https://game.test/" + path, 5, 0);
    };
    answer();
    StepFor(5s);
    EXPECT_FALSE(fail("b")) << "only this one, or the network has just returned";
    // Eleven seconds without an answer now, against five before. That is long enough, but the
    // count matters too: four is still turned down, five is told.
    StepFor(6s);
    EXPECT_FALSE(warnings.ShowRequestErrorWidget("https://game.test/b", 4, 0));
    EXPECT_TRUE(fail("b"));
    auto* popup = Popup();
    ASSERT_TRUE(popup);
    EXPECT_TRUE(popup->property("hasTopCloseButton").toBool());
    answer();
    EXPECT_FALSE(Popup());

    StepFor(11s);
    EXPECT_TRUE(fail("c"));
    Popup()->Close();
    // Closing the popup is no answer, so the outage that was told for c goes on for d.
    EXPECT_FALSE(fail("d")) << "it is the same outage";
    EXPECT_FALSE(Popup());
}

TEST_F(NetworkWarningTest, ARefusalIsToldOnceAndTakenBack)
{
    const auto end = [this](const QString& address, RequestProcessStatus outcome) {
        warnings.HideWarning("https://game.test/" + address, outcome);
    };
    const auto fail = [this](const QString& address) {
        return warnings.ShowRequestErrorWidget("https://game.test/" + address, 5, 404);
    };
    // A refusal, unlike code 0, is told without a silence before it. While the popup for a is up,
    // b joins it, and the popup stays until both have completed.
    EXPECT_TRUE(fail("a"));
    EXPECT_FALSE(fail("b"));
    ASSERT_TRUE(Popup());
    end("a", RequestProcessStatus::Completed);
    EXPECT_TRUE(Popup()) << "the other still waits";
    end("b", RequestProcessStatus::Completed);
    EXPECT_FALSE(Popup());

    EXPECT_TRUE(fail("never"));
    Popup()->Close();
    EXPECT_FALSE(Popup());
    // The answer for c clears nothing for the address "never", whose refusal was told and closed;
    // c itself has none against it and may be told.
    end("c", RequestProcessStatus::Completed);
    EXPECT_FALSE(fail("never")) << "it has never been well";
    EXPECT_TRUE(fail("c"));
}

TEST_F(NetworkWarningTest, TheNumberToCopyIsTheDevicesUntilTheAccountIsRead)
{
    // Account number, device number, and the one to copy: the account's wins over the stored one,
    // and with neither there is no button.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"", "", nullptr}, {"", "stored", "stored"}, {"read", "stored", "read"}};
    for (const auto& [account, device, number] : cases) {
        SCOPED_TRACE(testing::Message() << account << "/" << device);
        this->account.UserId = QString(account);
        userPrefs.SaveUserIdInPrefs(device);
        QGuiApplication::clipboard()->setText("mine");
        warnings.ToggleState(true);
        auto* copy = Popup()->TryGetButton("CopyUID");
        ASSERT_EQ(copy != nullptr, number != nullptr);
        if (copy)
            copy->property("_button").value<Button*>()->Click();
        EXPECT_EQ(QGuiApplication::clipboard()->text(), number ? number : "mine");
        warnings.ToggleState(false);
    }
}

TEST_F(NetworkWarningTest, ABanIsToldOnce)
{
    const auto first = warnings.CreateUserBannedPopup();
    ASSERT_TRUE(Popup());
    // The second call ends at once instead of queueing a popup, so one Close leaves nothing
    // behind.
    EXPECT_TRUE(warnings.CreateUserBannedPopup().IsDone());
    Popup()->Close();
    EXPECT_FALSE(Popup());
}

} // namespace Code
