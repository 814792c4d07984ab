/*
 * Drives ChapterSteps through leaving a slide, choosing an answer or a thing and ending a chapter,
 * and looks at the points, the payments and what was saved. The fixture shows slide 1, which gives
 * character 7 two points, before each test starts. A test that needs another go calls Begin and
 * then NoteShown again. Payments come to the fixture itself, which answers them through the
 * payment source.
 */
#include "story/gameplay/ChapterSteps.h"
#include "tests/story/FakePurchases.h"
#include "tests/story/StoryRules.h"

using namespace Code;
using namespace testing;

namespace {

struct ChapterStepsTest : StoryRulesTest, IPaymentService
{
    using Saves = std::vector<std::pair<int, bool>>;

    FakePurchases purchases;
    ChapterSteps steps;
    // Pay hands out the task of this one source, so a test can leave a payment open or settle it
    // beforehand.
    TaskSource<Payment> payment;
    int payments = 0;
    std::shared_ptr<SlideModel> slide = std::make_shared<SlideModel>();

    ChapterStepsTest()
    {
        auto story = MakeStory(1);
        story->stats = {StatModel(StatDto{.id = 1, .character = 7, .is_non_negative = true}, "")};
        stories.SetStoriesModels({story});
        slotsService.relations = &relations;
        steps.Construct(open, slotsService, relations, stats, purchases, *this, nullptr);
        slide->id = 1;
        slide->relationChanges = {{{.charId = 7, .operation = "add", .points = 2}}};
        steps.Begin();
        steps.NoteShown(slide);
    }
    Task<Payment> Pay(Purchase, std::stop_token) override
    {
        ++payments;
        return payment.GetTask();
    }
    int Points() const { return relations.GetRelationsWithCharacter(10, 7); }
    static ChoiceModel MakeChoice(int price, int currency)
    {
        ChoiceModel choice;
        choice.id = 5;
        choice.slide = 3;
        choice.price = price;
        choice.currencyType = StoryCurrencyPanel::CurrencyType(currency);
        choice.characterId = 7;
        return choice;
    }
};

TEST_F(ChapterStepsTest, ASlidesPointsCountOnceAndAreSavedWithTheSlideTheyLeadTo)
{
    Wait(steps.Leave(2));
    Wait(steps.Leave(2));   // auto-advance was stopped in its pause
    steps.NoteShown(slide); // and the slide shown again
    Wait(steps.Leave(2));
    EXPECT_EQ(Points(), 2);
    // The save names slide 2, where the story goes, and not slide 1, which is left.
    EXPECT_EQ(slotsService.saves, (Saves{{2, false}}));
}

TEST_F(ChapterStepsTest, APriceIsTakenAsItsKindSays)
{
    SetPoints(7, 6);
    // The rows share the points, so each starts from what the last one left: 6 stays 6, then 5 are
    // paid and leave 1, and 1 is too little for the next price of 5.
    struct
    {
        const char* what;
        int price, currency;
        PaymentResult result;
        int points;
    } const cases[] = {
        {"stars are only shown", 50, 4, PaymentResult::Owned, 6},
        {"points pay", 5, 3, PaymentResult::Owned, 1},
        {"too few points", 5, 3, PaymentResult::TooLittle, 1},
        {"an unknown kind", 5, 9, PaymentResult::Owned, 1},
    };
    for (const auto& one : cases) {
        steps.Begin();
        steps.NoteShown(slide);
        EXPECT_EQ(Wait(steps.Choose(MakeChoice(one.price, one.currency))).Result, one.result) << one.what;
        EXPECT_EQ(Points(), one.points) << one.what;
    }
    // Only the row that paid with points has saved anything.
    EXPECT_EQ(slotsService.saves, (Saves{{3, false}})) << "the payment is saved with the slide it leads to";
}

TEST_F(ChapterStepsTest, WhatIsOwnedIsTakenAgainWithoutAPayment)
{
    // Finished before anything is chosen, so each payment fails at once.
    payment.Finish({PaymentResult::Unreached});
    ItemChoiceModel key;
    key.Id = 6;
    key.Price = 5;
    key.CurrencyType = StoryCurrencyPanel::CurrencyType::Donut;
    const auto takeBoth = [&](PaymentResult result) {
        steps.Begin();
        steps.NoteShown(slide);
        EXPECT_EQ(Wait(steps.Choose(MakeChoice(5, 1))).Result, result);
        steps.Begin();
        steps.NoteShown(slide);
        EXPECT_EQ(Wait(steps.Choose(key)).Result, result);
    };
    // The ids are swapped: the answer is 5 and the thing 6, so an id must not count without its
    // type.
    purchases.purchased = {{PurchaseObjectType::Choice, 6}, {PurchaseObjectType::ItemChoice, 5}}; // others
    takeBoth(PaymentResult::Unreached);
    EXPECT_EQ(payments, 2);
    purchases.purchased = {{PurchaseObjectType::Choice, 5}, {PurchaseObjectType::ItemChoice, 6}};
    // The payment would still give Unreached, so Owned can only come from what was purchased.
    takeBoth(PaymentResult::Owned);
    EXPECT_EQ(payments, 2);
}

TEST_F(ChapterStepsTest, AnAnswerSpeaksBeforeItsPointsAndAThingBehindThem)
{
    // Both signals write into one list, so that the order between them can be seen. The separators
    // also show the empty text that comes in each result.
    QStringList said;
    const auto notices = steps.Noticed.Subscribe([&](const QString& text) { said << text; });
    const auto changes = steps.StatChanged.Subscribe([&](const QString& text, const QString&) { said << text; });
    auto choice = MakeChoice(0, 0);
    choice.plate = "Osip saw it";
    choice.relationChanges = {{.charId = 7, .operation = "add", .points = -2}};
    Wait(steps.Choose(choice));
    EXPECT_EQ(said.join('|'), "Osip saw it| -2|");
    said.clear();
    steps.Begin();
    steps.NoteShown(slide);
    ItemChoiceModel key;
    key.Plate = "The key is yours";
    key.RelationChanges = {{.charId = 7, .operation = "add", .points = 3}};
    Wait(steps.Choose(key));
    EXPECT_EQ(said.join('|'), "| +3|The key is yours");
}

TEST_F(ChapterStepsTest, WhoTapsTwiceOrLeavesTheStoryTakesNothingMore)
{
    auto choice = MakeChoice(5, 1);
    choice.relationChanges = {{.charId = 7, .operation = "add", .points = 9}};
    const auto first = steps.Choose(choice);
    EXPECT_THROW(steps.Choose(choice).Result(), Cancelled);
    EXPECT_EQ(payments, 1);
    steps.Dispose();
    // The payment ends only after the story was left, and then neither the nine points nor a save
    // may follow.
    payment.Finish(Payment());
    EXPECT_THROW(Wait(first), Cancelled);
    EXPECT_EQ(Points(), 0);
    EXPECT_EQ(slotsService.saves, Saves());
}

TEST_F(ChapterStepsTest, TheEndCountsOnceAndIsSavedUntilItIsTaken)
{
    slotsService.result = ChapterSaveResult::Unsent;
    EXPECT_EQ(Wait(steps.End()), ChapterSaveResult::Unsent);
    slotsService.result = ChapterSaveResult::Taken;
    EXPECT_EQ(Wait(steps.End()), ChapterSaveResult::Taken);
    // The end was taken before, so no third save is made.
    EXPECT_EQ(Wait(steps.End()), ChapterSaveResult::Taken);
    // With 10 among the done ones, even a new Begin adds neither a save nor the slide's two
    // points.
    slotsService.done = {10};
    steps.Begin(); // opened again
    steps.NoteShown(slide);
    EXPECT_EQ(Wait(steps.End()), ChapterSaveResult::Taken);
    EXPECT_EQ(Points(), 2);
    EXPECT_EQ(slotsService.saves, (Saves{{1, true}, {1, true}}));
}

} // namespace
