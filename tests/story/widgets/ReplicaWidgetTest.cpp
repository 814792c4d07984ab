/*
 * Checks how a spoken line is written out, who is named as its speaker, and how its answers are
 * paid for and lead on. Most tests open a line with choices made by MakeChoice, tap one and step
 * the clock; the result is then read from screen.shown, the slides led to, and asked, the prices
 * put to the fixture's Pay. What the gold rush and the payment say is set through the fixture's
 * rush and answer before the tap.
 */
#include "story/widgets/lines/ReplicaWidget.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/widgets/lines/ContainerOptions.h"
#include "tests/story/widgets/StoryWidgetsFixture.h"
#include "tests/support/FakeMetrica.h"

using namespace testing;

namespace Code {

TEST(TextRevealTest, WritesLetterByLetterOrMostlyByWords)
{
    // Each number is how many letters are visible after that step.
    EXPECT_EQ(RevealSteps("abc", TextEffect::Typewriter), (std::vector{1, 2, 3}));
    // Whole words with their space come first, 3 and then 6 letters, and the last word is written
    // singly: 7, 8.
    EXPECT_EQ(RevealSteps("ab cd ef", TextEffect::TypeSentenceWithWords), (std::vector{3, 6, 7, 8}));
    EXPECT_TRUE(RevealSteps("abc", TextEffect::None).empty());
}

struct ReplicaWidgetTest : StoryWidgetsFixture
{
    // Each call builds a new line in a place of its own on the same slide. The choices go straight
    // to the widget, so slide->choices stays empty unless a test fills it.
    ReplicaWidget& Open(std::vector<ChoiceModel> choices, const QString& text = "Forty-two bridges")
    {
        auto& place = Make("Item { width: 1080; height: 1920 }");
        auto& line = app->Get<IReplicaWidget::Factory>().Create(
            place, {.Model = {"Vera", text, true}, .Slide = slide, .ValidChoices = std::move(choices)});
        return dynamic_cast<ReplicaWidget&>(line);
    }
    static ChoiceModel MakeChoice(int id, int price, int currency = 1)
    {
        ChoiceModel choice;
        choice.id = id;
        choice.slide = id * 10;
        choice.text = "answer";
        choice.price = price;
        choice.currencyType = StoryCurrencyPanel::CurrencyType(currency);
        return choice;
    }
    // Hides the fixture's Tap and picks the answer by its position among the line's choices, not
    // by its id.
    static void Tap(ReplicaWidget& line, int choice)
    {
        StoryWidgetsFixture::Tap(*line.findChildren<ChooseWidget*>()[choice]->findChild<Button*>());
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

TEST_F(ReplicaWidgetTest, TheSpeakerIsWhoeverTheSlideNames)
{
    // The character's name wins unless it is blank, then the speaker's name counts, and one of
    // mere white space gives no header. The hero's name, Vera in the fixture, takes the place of
    // &&.
    const std::tuple<QString, QString, QString> cases[] = {{"Lev", "Somebody", "Lev"}, {" ", "Somebody", "Somebody"},
        {"", " \n", ""}, {"", "&&, from afar", "Vera, from afar"}};
    for (const auto& [name, speaker, shown] : cases) {
        SlideModel said;
        said.character.name = name;
        said.speaker_name = speaker;
        EXPECT_EQ(app->Get<SlideTexts>().CreateReplicaModel(said).Header, shown);
    }
}

TEST_F(ReplicaWidgetTest, NobodyPaysForWhatHasOnlyJustComeUnderTheFinger)
{
    const auto* answer = Open({MakeChoice(1, 5)}).findChild<ChooseWidget*>();
    // A priced answer is still locked at 400 ms and open at 600 ms.
    StepFor(400ms);
    EXPECT_FALSE(answer->isEnabled());
    StepFor(200ms);
    EXPECT_TRUE(answer->isEnabled());
}

TEST_F(ReplicaWidgetTest, AStoryMayBringItsOwnLine)
{
    UseInterfaceOf(42);
    auto& line = Open({MakeChoice(1, 0)});
    EXPECT_EQ(line.objectName(), "line of story 42");
    Tap(line, 0); // it has no choices of its own: these are the usual ones
    StepFor(1s);
    EXPECT_EQ(screen.shown, std::vector{10});
}

TEST_F(ReplicaWidgetTest, AStoryMayHavePreparedBoxes)
{
    UseInterfaceOf(4);
    // Each word with its space has 8 characters, so the texts are 8, 104, 160 and 3200 long, and
    // each needs the next box.
    const std::pair<int, size_t> cases[] = {{1, 0}, {13, 1}, {20, 2}, {400, 3}};
    for (const auto& [words, size] : cases) {
        auto& line = Open({MakeChoice(1, 0)}, QString("lantern ").repeated(words));
        const auto boxes = BaseContainerOption::FindIn<ReplicaContainerOption>(line);
        ASSERT_EQ(boxes.size(), 4u);
        // Exactly one of the four boxes may be active, or two texts would show at once.
        for (size_t i = 0; i < boxes.size(); ++i)
            EXPECT_EQ(boxes[i]->IsActive(), i == size) << words << " words, box " << i;
        EXPECT_EQ(BaseContainerOption::FindIn<CharContainerOption>(*boxes[size]).size(), 1u) << "the speaker's name";
    }
    Tap(Open({MakeChoice(1, 0)}), 0);
    StepFor(1s);
    EXPECT_EQ(screen.shown, std::vector{10});
}

TEST_F(ReplicaWidgetTest, AChoiceLeadsToItsSlideOnce)
{
    auto& line = Open({MakeChoice(1, 0), MakeChoice(2, 0)});
    // Both taps come before the clock moves, so the first has to shut out the second by itself.
    Tap(line, 1);
    Tap(line, 0);
    StepFor(1s);
    EXPECT_EQ(screen.shown, std::vector{20});
}

TEST_F(ReplicaWidgetTest, WhoCantPayStaysAndCanChooseAgain)
{
    // The second choice has currency 9, which lets it through although answer still says Refused.
    auto& line = Open({MakeChoice(1, 15), MakeChoice(2, 15, 9)});
    answer.Result = PaymentResult::Refused;
    Tap(line, 0);
    StepFor(1s);
    EXPECT_TRUE(screen.IsHeld()) << "the player reads why";
    EXPECT_EQ(ClosePopups(), 1);
    EXPECT_FALSE(screen.IsHeld());
    Tap(line, 1); // a price of an unknown kind takes nothing
    StepFor(1s);
    EXPECT_EQ(screen.shown, std::vector{20});
}

TEST_F(ReplicaWidgetTest, WhoSeesAPriceStruckThroughNeverPaysIt)
{
    struct
    {
        const char* what;
        GoldRush rush;
        PaymentResult answer;
        std::vector<int> asked, shown;
        int popups;
    } const cases[] = {
        {"it is free", GoldRush::On, PaymentResult::Owned, {0}, {10}, 0},
        {"nobody knows", GoldRush::Unknown, PaymentResult::Owned, {}, {}, 1},
        {"the server wants its price", GoldRush::On, PaymentResult::PriceChanged, {0}, {}, 1},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        rush = one.rush;
        // A refusal is remembered by slide id, so each case needs a new one to start afresh.
        ++slide->id;
        // Pay turns a price of 0 into a paid answer only while answer is FreeForNow; these results
        // come back unchanged even for a free purchase.
        answer = {one.answer, 15};
        asked.clear();
        screen.shown.clear();
        app->Get<ChapterSteps>().Begin();
        app->Get<ChapterSteps>().NoteShown(slide);
        auto& line = Open({MakeChoice(1, 15)});
        Tap(line, 0);
        // Closing popups also steps the clock by five seconds, which gives the tap time to lead
        // on.
        EXPECT_EQ(ClosePopups(), one.popups);
        EXPECT_EQ(asked, one.asked);
        EXPECT_EQ(screen.shown, one.shown);
    }
    // It has just ended, and its service says so: the next tap pays what the button then shows.
    rush = GoldRush::On;
    ++slide->id;
    answer = {};
    auto& line = Open({MakeChoice(1, 15)});
    auto* button = line.findChild<ChooseWidget*>();
    EXPECT_TRUE(button->property("strucken").toBool());
    // Only the value changes and no event is raised, so the button still shows the old state until
    // the tap asks.
    rush = GoldRush::Off;
    Tap(line, 0);
    StepFor(1s);
    EXPECT_FALSE(button->property("strucken").toBool());
    EXPECT_TRUE(screen.shown.empty());
    Tap(line, 0);
    StepFor(1s);
    // The 0 is left from the last case above. The first tap here asked for nothing, and the second
    // paid 15.
    EXPECT_EQ(asked, (std::vector{0, 15}));
    EXPECT_EQ(screen.shown, std::vector{10});
}

TEST_F(ReplicaWidgetTest, APriceThatComesBackUnderTheFingerIsntPaidByThatTap)
{
    rush = GoldRush::On;
    const auto& button = *Open({MakeChoice(1, 15)}).findChild<ChooseWidget*>()->findChild<Button*>();
    EXPECT_EQ(button.Cost(), "");
    EXPECT_TRUE(button.IsLit());
    rush = GoldRush::Off;
    // The fixture is the gold rush service itself, so the test announces the change. The price
    // returns at once, and the button goes dark in the same moment.
    OnStatusChanged();
    EXPECT_NE(button.Cost(), "");
    EXPECT_FALSE(button.IsLit());
}

TEST_F(ReplicaWidgetTest, WhoPaysWithPointsSeesThemFallBeforeThePageTurns)
{
    auto story = std::make_shared<StoryModel>(StoryModel{.id = 1});
    story->stats = {StatModel(StatDto{.id = 1, .character = 7}, "")};
    app->Get<StoriesModelsStorage>().SetStoriesModels({story});
    slotsService.relations = &app->Get<IRelationController>();
    // Price 2 in currency 3, taken from the stat of character 7 that the story above was given.
    auto choice = MakeChoice(1, 2, 3);
    choice.characterId = 7;
    auto& line = Open({choice});
    QStringList told;
    const auto losses =
        app->Get<ChapterSteps>().StatChanged.Subscribe([&](const QString& text, const QString&) { told << text; });
    Tap(line, 0);
    // The loss is told within 0.9 seconds but the slide changes only between 0.9 and 1.1, so the
    // player has time to see it.
    StepFor(0.9s);
    EXPECT_THAT(told, SizeIs(1));
    EXPECT_TRUE(screen.shown.empty());
    StepFor(0.2s);
    EXPECT_EQ(screen.shown, std::vector{10});
}

TEST_F(ReplicaWidgetTest, WhatAnAnswerSaysIsReportedWithoutTheNameThatThePlayerTyped)
{
    FakeMetrica metrica;
    auto choice = MakeChoice(1, 0);
    choice.text = "&& goes";
    // The slide keeps the text with its placeholder while the widget gets the translated one. The
    // report has to carry the former, or the player's name would leave the game.
    slide->choices = {choice};
    Tap(Open({app->Get<SlideTexts>().Translate(choice)}), 0);
    StepFor(1s);
    EXPECT_THAT(metrica.last.toStdString(), AllOf(HasSubstr("&& goes"), Not(HasSubstr("Vera"))));
}

TEST_F(ReplicaWidgetTest, WhereTheRushWasRefusedTheFullPriceStaysUntilTheSlideIsLeftOrThePlayerSubscribes)
{
    const auto isStruckThrough = [this] {
        return Open({MakeChoice(1, 15)}).findChild<ChooseWidget*>()->property("strucken").toBool();
    };
    // Opens a line while the rush is on, ends the rush without telling the line, and lets the tap
    // find out. The rush is then on again, so only the remembered refusal can keep the full price.
    const auto refuse = [&] {
        rush = GoldRush::On;
        OnStatusChanged();
        auto& line = Open({MakeChoice(1, 15)});
        rush = GoldRush::Off;
        Tap(line, 0);
        StepFor(1s);
        rush = GoldRush::On; // prolonged, or for subscribers
        OnStatusChanged();
    };
    slide->id = 1;
    refuse();
    EXPECT_FALSE(isStruckThrough()) << "shown anew";
    // Another slide id is enough to strike the price through again.
    slide->id = 2;
    EXPECT_TRUE(isStruckThrough());
    refuse();
    EXPECT_FALSE(isStruckThrough());
    // The slide is still the one where the rush was refused, so it is the subscription that lifts
    // the refusal.
    subscriptions.isActive = true;
    EXPECT_TRUE(isStruckThrough());
}

TEST_F(ReplicaWidgetTest, ATimedChoiceTakesItselfButNotWhileTheStoryIsCovered)
{
    slide->DelayChoose = 3;
    // Hidden after a second, this line must not take its own choice later: 40 never shows up.
    auto& before = Open({MakeChoice(4, 0)});
    StepFor(1s);
    before.HideReplica();
    // The three seconds count anew from here. Two pass before the hold, the ten under it don't
    // count, and 0.8 more make 2.8; the last 0.4 cross the limit. The free answer is taken, not
    // the priced one before it.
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
