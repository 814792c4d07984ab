#include "server/NetworkWarningManager.h"

#include "platform/Preferences.h"
#include "server/AuthUserPrefs.h"
#include "tests/support/FakeServer.h"
#include "tests/ui/ScreenFixture.h"
#include "ui/popups/BaseInfoPopupWidget.h"

namespace Code {

struct NetworkWarningTest : ScreenFixture
{
    UICanvasOverlay& overlay = app->Get<UICanvasOverlay>();
    IPopupBuilderService& popups = app->Get<IPopupBuilderService>();
    Preferences preferences{""};
    AuthUserPrefs userPrefs;
    FakeAccount account;
    NetworkWarningManager warnings;

    NetworkWarningTest()
    {
        userPrefs.Construct(preferences);
        warnings.Construct(account, popups, userPrefs);
    }
    BaseInfoPopupWidget* Popup()
    {
        StepFor(2s);
        for (auto* item : overlay.Container().childItems())
            if (auto* popup = qobject_cast<BaseInfoPopupWidget*>(item); popup && popup->IsActive())
                return popup;
        return nullptr;
    }
};

TEST_F(NetworkWarningTest, TheOfflineWarningFollowsTheNetwork)
{
    warnings.ToggleState(true);
    warnings.ToggleState(true);
    EXPECT_TRUE(Popup());
    warnings.ToggleState(false);
    EXPECT_FALSE(Popup());

    // One that still waited for its turn doesn't come when the network is back.
    auto other = popups.NewPopup("other").CreateAndShow();
    warnings.ToggleState(true);
    warnings.ToggleState(false);
    ASSERT_TRUE(Popup());
    other.Result()->Close();
    EXPECT_FALSE(Popup());

    other = popups.NewPopup("other").CreateAndShow();
    for (const bool isOffline : {true, false, true})
        warnings.ToggleState(isOffline);
    other.Result()->Close();
    EXPECT_TRUE(Popup()) << "it went again in the meantime";
}

TEST_F(NetworkWarningTest, TheRequestErrorComesOnceAtTheFifthAttemptAndCanBeClosed)
{
    EXPECT_FALSE(warnings.ShowRequestErrorWidget(4));
    EXPECT_FALSE(Popup());
    EXPECT_TRUE(warnings.ShowRequestErrorWidget(5));
    auto* popup = Popup();
    ASSERT_TRUE(popup);
    EXPECT_TRUE(popup->property("hasTopCloseButton").toBool());
    popup->Close();
    EXPECT_FALSE(warnings.ShowRequestErrorWidget(6));
    EXPECT_FALSE(Popup());
}

TEST_F(NetworkWarningTest, ABanIsToldOnce)
{
    const auto first = warnings.CreateUserBannedPopup();
    ASSERT_TRUE(Popup());
    EXPECT_TRUE(warnings.CreateUserBannedPopup().IsDone());
    Popup()->Close();
    EXPECT_FALSE(Popup());
}

} // namespace Code
