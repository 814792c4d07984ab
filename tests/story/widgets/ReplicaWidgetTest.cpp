#include "story/widgets/lines/ReplicaWidget.h"
#include "core/ServerAddresses.h"
#include "platform/Preferences.h"
#include "platform/Scenes.h"
#include "start/Composition.h"
#include "story/StoryBindings.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/widgets/StoryWidgetsBindings.h"
#include "tests/story/FakeGameplay.h"
#include "tests/story/FakePurchases.h"
#include "tests/story/FakeSlots.h"
#include "tests/story/FakeStoryScreen.h"
#include "tests/ui/ScreenFixture.h"

using namespace testing;

namespace Code {

TEST(TextRevealTest, WritesLetterByLetterOrMostlyByWords)
{
    EXPECT_EQ(RevealSteps("abc", TextEffect::Typewriter), (std::vector{1, 2, 3}));
    EXPECT_EQ(RevealSteps("ab cd ef", TextEffect::TypeSentenceWithWords), (std::vector{3, 6, 7, 8}));
    EXPECT_TRUE(RevealSteps("abc", TextEffect::None).empty());
}

struct ReplicaWidgetTest : ScreenFixture, IPaymentService
{
    FakeGameplay gameplay;
    FakeSlots slotsService;
    FakePurchases purchases;
    FakeStoryScreen screen;
    Preferences preferences{""};
    PaymentResult answer = PaymentResult::Owned;
    std::shared_ptr<SlideModel> slide = std::make_shared<SlideModel>();

    ReplicaWidgetTest()
    {
        ComposeApplication(*app);
        BindStoriesOfStoryScene(*app);
        BindStoryWidgetsOfStoryScene(*app);
        app->Bind<Scenes>().As<IScenes>();
        app->BindValue(ServerAddresses());
        app->BindInstance(preferences);
        app->BindInstance<FakeLocalization, ILocalizationManager>(localization);
        app->BindInstance<FakeSprites, IAsyncSpriteCreateService>(sprites);
        app->BindInstance<FakeGameplay, IGameplayService>(gameplay);
        app->BindInstance<FakeSlots, ISlotsService>(slotsService);
        app->BindInstance<FakePurchases, IInGamePurchasesService>(purchases);
        app->BindInstance<FakeStoryScreen, IStoryScreen>(screen);
        app->BindInstance<IPaymentService>(*this);
        screen.loading = dynamic_cast<SimpleLoadingScreen*>(&Make("SimpleLoadingScreen {}"));
        auto story = std::make_shared<StoryModel>();
        story->id = 1;
        gameplay.story = story;
        gameplay.chapter = std::make_shared<ChapterModel>(ChapterDto{.id = 10, .order = 1, .enabled = true}, nullptr);
        app->Get<ChapterSteps>().Begin();
        app->Get<ChapterSteps>().Show(slide);
    }
    Task<Payment> Pay(Purchase, std::stop_token) override { return Finished(Payment{answer}); }

    ReplicaWidget& Open(std::vector<ChoiceModel> choices)
    {
        auto& place = Make("Item { width: 1080; height: 1920 }");
        auto& line = app->Get<IReplicaWidget::Factory>().Create(
            place, {.Model = {"Vera", "Forty-two bridges", true}, .Slide = slide, .ValidChoices = std::move(choices)});
        return dynamic_cast<ReplicaWidget&>(line);
    }
    static ChoiceModel MakeChoice(int id, int price, int currency = 1)
    {
        ChoiceModel choice;
        choice.id = id;
        choice.slide = id * 10;
        choice.text = "answer";
        choice.plate = "noted";
        choice.price = price;
        choice.currencyType = StoryCurrencyPanel::CurrencyType(currency);
        return choice;
    }
    static void Tap(ReplicaWidget& line, int choice)
    {
        auto* button = line.findChildren<ChooseWidget*>()[choice]->findChild<Button*>();
        if (button->IsInteractable())
            button->Click();
    }
};

TEST_F(ReplicaWidgetTest, ATapCompletesTheTextFirst)
{
    auto& line = Open({});
    StepFor(50ms);
    EXPECT_TRUE(line.IsWriting());
    line.CompleteAnimation();
    EXPECT_FALSE(line.IsWriting());
    auto& next = Open({});
    StepFor(2s);
    EXPECT_FALSE(next.IsWriting());
}

TEST_F(ReplicaWidgetTest, AChoiceLeadsToItsSlideOnce)
{
    auto& line = Open({MakeChoice(1, 0), MakeChoice(2, 0)});
    Tap(line, 1);
    Tap(line, 0);
    StepFor(1s);
    EXPECT_EQ(screen.shown, std::vector{20});
    EXPECT_EQ(screen.plates, std::vector<QString>{"noted"});
}

TEST_F(ReplicaWidgetTest, WhoCantPayStaysAndCanChooseAgain)
{
    auto& line = Open({MakeChoice(1, 15), MakeChoice(2, 15, 9), MakeChoice(3, 0)});
    answer = PaymentResult::Refused;
    Tap(line, 0);
    StepFor(1s);
    EXPECT_TRUE(screen.IsHeld()) << "the player reads why";
    for (auto* popup : app->Get<UICanvasOverlay>().Container().childItems())
        if (auto* element = qobject_cast<UIElement*>(popup))
            element->Close();
    StepFor(1s);
    EXPECT_FALSE(screen.IsHeld());
    Tap(line, 1); // a price of an unknown kind
    StepFor(1s);
    EXPECT_TRUE(screen.shown.empty());
    Tap(line, 2);
    StepFor(1s);
    EXPECT_EQ(screen.shown, std::vector{30});
}

TEST_F(ReplicaWidgetTest, ATimedChoiceTakesItselfButNotWhileTheStoryIsCovered)
{
    slide->DelayChoose = 3;
    auto& before = Open({MakeChoice(4, 0)});
    StepFor(1s);
    before.HideReplica();
    Open({MakeChoice(1, 15), MakeChoice(2, 0)});
    StepFor(2s);
    auto hold = screen.Hold();
    StepFor(10s);
    EXPECT_TRUE(screen.shown.empty());
    hold.reset();
    StepFor(800ms);
    EXPECT_TRUE(screen.shown.empty()) << "it goes on with the time that was left";
    StepFor(400ms);
    EXPECT_EQ(screen.shown, std::vector{20});
}

} // namespace Code
