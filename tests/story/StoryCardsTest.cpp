/*
 * Exercises the cards shown around a chapter: the one asking for the hero's name and the title
 * card before reading. The fixture binds a fake slots service and the card bindings into the app,
 * and each test creates a card through its factory on the overlay canvas. The widgets are then
 * driven as a reader would drive them, by setting the field's text, clicking the button or letting
 * time pass.
 */
#include "tests/story/FakeSlots.h"
#include "tests/ui/ScreenFixture.h"

#include "content/FileDelivery.h"
#include "platform/Button.h"
#include "save/ISlotsService.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/StoryHero.h"
#include "story/widgets/cards/PreviousInfoWidget.h"
#include "story/widgets/cards/StoryCardsBindings.h"

namespace Code {

// Notes each name it is told to save but never finishes the task, so whatever a test sees after a
// click has happened without the server's answer.
struct SilentSlots : FakeSlots
{
    QStringList names;
    TaskSource<> answer;
    Task<> SaveHeroNameAsync(StorySlot, QString name) override
    {
        names << name;
        return answer.GetTask();
    }
};

struct StoryCardsTest : ScreenFixture
{
    StoryCardsTest()
    {
        app->BindInstance(open);
        app->Bind<FileDeliveryAssetBundles>().As<IAssetBundleService>();
        app->Bind<StoryHero>();
        BindSlots(*app, slotsService);
        BindStoryCards(*app);
        open.DefaultHeroName = "Вера";
    }
    UIElement& OpenHeroName()
    {
        auto& widget = ElementOf(app->Get<IChangeHeroNameWidget::Factory>().Create(Place()));
        loop.Step();
        return widget;
    }
    QQuickItem& Place() { return app->Get<UICanvasOverlay>().Container(); }

    OpenStory open;
    SilentSlots slotsService;
};

// Characters that aren't allowed are dropped, so "@V😀e!r.a" becomes "Vera", and 25 letters are cut
// to 20. Two spaces are kept in the field, yet they don't make a name, so the button stays off.
TEST_F(StoryCardsTest, ANameIsCleanedWhileItIsTypedAndTheButtonWaitsForTwoLetters)
{
    const struct
    {
        QString typed, kept;
        bool isName;
    } cases[] = {
        {"Ève_Мари-2 я", "Ève_Мари-2 я", true},
        {"@V😀e!r.a", "Vera", true},
        {QString(25, 'a'), QString(20, 'a'), true},
        {"Я", "Я", false},
        {"  ", "  ", false},
        {"", "", false},
    };
    auto& widget = OpenHeroName();
    auto* field = widget.findChild<QQuickItem*>("heroName");
    auto* save = widget.findChild<Button*>("saveHeroName");
    EXPECT_EQ(field->property("text"), "Вера");
    for (const auto& [typed, kept, isName] : cases) {
        field->setProperty("text", typed);
        EXPECT_EQ(field->property("text"), kept);
        EXPECT_EQ(save->IsInteractable(), isName) << kept.toStdString();
    }
}

TEST_F(StoryCardsTest, ANameCountsAtOnceAlsoTheFirstOneAgain)
{
    const struct
    {
        QString before, typed, now;
        QStringList saved;
    } cases[] = {
        {"", "Вера", "", {}}, {"", "Ника", "Ника", {"Ника"}}, {"Ника", "Ника", "Ника", {}},
        {"Ника", "Вера", "Вера", {"Вера"}}, {"", "Анна ", "Анна", {"Анна"}}, // as phones' keyboards write it
    };
    for (const auto& [before, typed, now, saved] : cases) {
        open.HeroName = before;
        slotsService.names.clear();
        auto& widget = OpenHeroName();
        int named = 0;
        const auto listening = dynamic_cast<IChangeHeroNameWidget&>(widget).NamedEvent.Subscribe([&] { ++named; });
        widget.findChild<QQuickItem*>("heroName")->setProperty("text", typed);
        // The second click comes while the save is still pending, or after nothing had to be
        // saved; in both cases NamedEvent must fire once only.
        for (int tap = 0; tap < 2; ++tap)
            widget.findChild<Button*>("saveHeroName")->Click();
        EXPECT_EQ(named, 1);
        EXPECT_EQ(open.HeroName, now);
        EXPECT_EQ(slotsService.names, saved);
    }
}

TEST_F(StoryCardsTest, TheTitleCardStaysWhileTheServerIsAskedAndTellsOnceThatItIsDark)
{
    auto& card = app->Get<IPreviousInfoWidget::Factory>().Create(Place(), {});
    int told = 0;
    const auto listening = card.OnClose.Subscribe([&] { ++told; });
    const TaskSource<> answer;
    // The card waits for the task its Leaving subscriber returns, so this unfinished answer holds
    // it back.
    const auto asking = card.Leaving.Subscribe([&] { return answer.GetTask(); });
    auto& widget = dynamic_cast<PreviousInfoWidget&>(card);
    widget.begin();
    StepFor(2s);
    // A second begin during the wait must neither darken the screen nor lead to a second OnClose.
    widget.begin();
    EXPECT_EQ(widget.findChild<ScreenBlackout*>()->Darkness(), 0);
    answer.Finish();
    StepFor(0.5s);
    // Half a second after the answer the card is still darkening, so OnClose hasn't fired; it
    // fires once the blackout is through.
    EXPECT_EQ(told, 0);
    StepFor(5s);
    EXPECT_EQ(told, 1);
}

} // namespace Code
