/*
 * Sets up the game's story bindings with fakes for slots, purchases, screen and subscriptions, and
 * stands in itself as the payment and gold rush services. Tests set answer and rush to decide what
 * those services say, and read asked and screen.shown afterwards. The constructor leaves a story,
 * a hero, a chapter and an empty slide that has been noted as shown, so a test only fills the
 * slide and opens its widget.
 */
#pragma once

#include "core/ServerAddresses.h"
#include "economy/IPaymentService.h"
#include "economy/promotions/IGoldRushService.h"
#include "platform/Button.h"
#include "platform/Preferences.h"
#include "platform/Scenes.h"
#include "start/Composition.h"
#include "story/StoryBindings.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/screen/SlideTexts.h"
#include "story/widgets/StoryWidgetsBindings.h"
#include "tests/story/FakeGameplay.h"
#include "tests/story/FakePurchases.h"
#include "tests/story/FakeSlots.h"
#include "tests/story/FakeStoryScreen.h"
#include "tests/support/FakeSubscriptions.h"
#include "tests/ui/ScreenFixture.h"
#include "wardrobe/WardrobeBindings.h"

namespace Code::inline StoryTests {

// What stands on a slide, with the game's own rules behind it, and with the test as the one who is paid.
struct StoryWidgetsFixture : ScreenFixture, IPaymentService, IGoldRushService
{
    OpenStory open;
    FakeSlots slotsService;
    FakePurchases purchases;
    FakeStoryScreen screen;
    Preferences preferences{""};
    Payment answer;
    // Read anew at each query. Setting it raises no event, so a test that wants widgets to notice
    // calls OnStatusChanged as well.
    GoldRush rush = GoldRush::Off;
    bool isNoneEnding = false;
    FakeSubscriptions subscriptions;
    std::vector<int> asked; // prices
    std::shared_ptr<SlideModel> slide = std::make_shared<SlideModel>();

    StoryWidgetsFixture()
    {
        ComposeApplication(*app);
        BindStoriesOfStoryScene(*app);
        BindWardrobeOfScene(*app);
        BindStoryWidgetsOfStoryScene(*app);
        app->Bind<SlideTexts>();
        app->Bind<Scenes>().As<IScenes>();
        app->BindValue(ServerAddresses());
        app->BindInstance(preferences);
        app->BindInstance<FakeLocalization, ILocalizationManager>(localization);
        app->BindInstance<FakeSprites, IAsyncSpriteCreateService>(sprites);
        app->BindInstance(open);
        BindSlots(*app, slotsService);
        app->BindInstance<FakePurchases, IInGamePurchasesService>(purchases);
        app->BindInstance<FakeStoryScreen, IStoryScreen>(screen);
        app->BindInstance<IPaymentService>(*this);
        app->BindInstance<IGoldRushService>(*this);
        app->BindInstance<FakeSubscriptions, ISubscriptionsService>(subscriptions);
        screen.loading = dynamic_cast<SimpleLoadingScreen*>(&Make("SimpleLoadingScreen {}"));
        open.currentStoryModel = std::make_shared<StoryModel>(StoryModel{.id = 1});
        open.HeroName = "Vera";
        SetChapter(open, std::make_shared<ChapterModel>(ChapterDto{.id = 10, .order = 1, .enabled = true}, nullptr));
        // Comes last, when the story, the hero's name and the chapter are in place.
        app->Get<ChapterSteps>().Begin();
        app->Get<ChapterSteps>().NoteShown(slide);
    }

    void UseInterfaceOf(int storyId)
    {
        // Replaces the whole story model but keeps id 1; only the source of the interface differs.
        // Tests call it before they open a widget.
        open.currentStoryModel =
            std::make_shared<StoryModel>(StoryModel{.id = 1, .isCustomUI = true, .customUiSourceStoryId = storyId});
    }
    Task<Payment> Pay(Purchase purchase, std::stop_token) override
    {
        // Noted before the outcome is decided, so refused purchases are in the list too.
        asked.push_back(purchase.Price);
        // A price of 0 is paid now unless the test has set another result. With Refused even a
        // free purchase is refused, and a price of 15 gets answer as it stands.
        const bool isAgreed = answer.Result == PaymentResult::FreeForNow && purchase.Price == 0;
        return Finished(isAgreed ? Payment{.IsPaidNow = true} : answer);
    }
    // Unknown counts as possible too; only Off rules a rush out.
    bool IsGoldRushCanBeOpened() const override { return rush != GoldRush::Off; }
    Task<GoldRush> CheckGoldenRushStatusFromStory(std::stop_token) override { return Finished(rush); }
    Task<bool> IsNoneEnding(std::stop_token) override { return Finished(isNoneEnding); }
    Task<> CheckGoldenRushStatusAndCreateMessagePopup() override { return Finished(); }

    // What tells the player something; it is closed.
    int ClosePopups()
    {
        StepFor(4s); // whoever lacks money waits so long for an offer that would help
        int closed = 0;
        // Looks on both canvases and counts only UI elements. childItems returns a copy of the
        // list, so closing one doesn't upset the loop.
        for (auto* canvas : {&app->Get<UICanvasOverlay>().Container(), &app->Get<UICanvas>().Container()})
            for (auto* popup : canvas->childItems())
                if (auto* element = qobject_cast<UIElement*>(popup)) {
                    element->Close();
                    ++closed;
                }
        // With the wait above, each call takes five seconds of the stepped clock, which also runs
        // whatever else is pending.
        StepFor(1s);
        return closed;
    }
    static void Tap(Button& button)
    {
        // Click is called directly, without a pointer event, so the lock has to be respected here:
        // a tap on a locked button does nothing.
        if (button.IsInteractable())
            button.Click();
    }
};

} // namespace Code::inline StoryTests
