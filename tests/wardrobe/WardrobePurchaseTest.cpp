/*
 * Tries out what happens between a tap on the wardrobe's button and its outcome: payment, gold
 * rushes, pieces that belong to outfits, and the popups on the way. Obtain gives back a task that
 * may wait for a popup or for the server, so a test starts it, closes or presses what has come up,
 * and only then reads the result. The payment's answer, the state of the rush and the list of
 * prices asked come from the fixture and are set or read by each test.
 */
#include "wardrobe/panels/WardrobePurchase.h"

#include "features/fortune_wheel/IFortuneService.h"
#include "tests/story/widgets/StoryWidgetsFixture.h"
#include "tests/support/FakeOutfits.h"
#include "ui/popups/BaseInfoPopupWidget.h"

using namespace Code;
using namespace testing;

namespace {

struct Wheel : IFortuneService
{
    int shown = 0;
    void ShowFortuneWidget() override { ++shown; }
    UIWidget* FortuneWheelWidget() const override { return nullptr; }
};

struct OutfitsOnServer : FakeOutfits
{
    // Gives the task of a source that the test holds, so a refresh can be answered at once or left
    // hanging.
    Task<bool> RefreshData() override { return answer.GetTask(); }
    TaskSource<bool> answer;
};

struct WardrobePurchaseTest : StoryWidgetsFixture
{
    using Result = SelectionProcessingResult;

    Wheel wheel;
    OutfitsOnServer outfits;
    // A plain piece for 25. Tests change it in place, and the next Obtain takes it as it is then.
    WardrobePiece piece{.Model = std::make_shared<BaseWardrobeItemModel>(), .Offer = WardrobeOffer::Buy, .Price = 25};

    WardrobePurchaseTest()
    {
        app->BindInstance<Wheel, IFortuneService>(wheel);
        // Answered from the start, so a refresh waits only where a test puts in a new source.
        outfits.answer.Finish(true);
        app->BindInstance<OutfitsOnServer, IOutfitContainerService>(outfits);
    }
    Task<WardrobePurchase::Outcome> Obtain(bool isChanged = true)
    {
        return app->Get<WardrobePurchase>().Obtain(piece, isChanged, PurchaseObjectType::CompositeCostume, {});
    }
    void Press(const char* entry)
    {
        // Popups without a button of that name are passed over.
        for (auto* popup : app->Get<UICanvasOverlay>().Container().findChildren<BaseInfoPopupWidget*>())
            if (auto* button = popup->TryGetButton(entry))
                Tap(*button->property("_button").value<Button*>());
    }
};

TEST_F(WardrobePurchaseTest, NobodyPaysMoreThanTheButtonSays)
{
    // For a rush that has begun unseen, 25 is asked, the answer is that it's free for now, and a
    // second request with 0 gets the piece. Where the price has risen to 30, nothing more is
    // asked: the outcome is an error that carries the new price.
    const struct
    {
        const char* what;
        bool isStruckThrough;
        GoldRush rush;
        Payment answer;
        // The prices sent to the payment, in order. Empty means that nobody was asked, as when a
        // struck through price meets a rush that is over or unknown.
        std::vector<int> asked;
        Result result;
        int popups;
        bool hasNewPrice, isRushOver;
    } cases[] = {
        {"paid", false, {}, {.IsPaidNow = true}, {25}, Result::Purchased, 0, false, false},
        {"owned already", false, {}, {}, {25}, Result::Selected, 0, false, false},
        {"too dear", false, {}, {PaymentResult::TooLittle, 25}, {25}, Result::Error, 1, false, false},
        {"dearer than shown", false, {}, {PaymentResult::PriceChanged, 30}, {25}, Result::Error, 1, true, false},
        {"a rush has begun unseen", false, GoldRush::On, {PaymentResult::FreeForNow}, {25, 0}, Result::Purchased, 0,
            false, false},
        {"it ends just now", false, GoldRush::Off, {PaymentResult::FreeForNow}, {25}, Result::Error, 0, false, true},
        {"no answer", false, {}, {PaymentResult::Unknown}, {25}, Result::Error, 1, false, false},
        {"the rush pays", true, GoldRush::On, {.IsPaidNow = true}, {0}, Result::Purchased, 0, false, false},
        {"the rush is over", true, GoldRush::Off, {}, {}, Result::Error, 0, false, true},
        {"nobody knows of a rush", true, GoldRush::Unknown, {}, {}, Result::Error, 1, false, false},
        {"a rush that the server has forgotten", true, GoldRush::On, {PaymentResult::PriceChanged, 25}, {0},
            Result::Error, 1, true, true},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        piece.IsStruckThrough = one.isStruckThrough;
        rush = one.rush;
        answer = one.answer;
        // The list outlives a case, so the last one's prices have to go first.
        asked.clear();
        const auto obtaining = Obtain();
        // Comes before the result is read, because an open popup keeps the task from ending.
        EXPECT_EQ(ClosePopups(), one.popups);
        ASSERT_TRUE(obtaining.IsDone());
        const auto& outcome = obtaining.Result();
        EXPECT_EQ(outcome.Result, one.result);
        EXPECT_EQ(asked, one.asked);
        EXPECT_EQ(outcome.Price.has_value(), one.hasNewPrice);
        EXPECT_EQ(outcome.IsGoldRushOver, one.isRushOver);
        // However it ended, the button mustn't be left waiting.
        EXPECT_FALSE(app->Get<WardrobePurchase>().IsWaiting.Value());
    }
}

TEST_F(WardrobePurchaseTest, APieceOfAnOutfitLeadsToTheOutfit)
{
    piece.Offer = WardrobeOffer::Wheel;
    const auto dismissed = Obtain();
    // Closing the popup is a refusal: the wheel isn't opened.
    EXPECT_EQ(ClosePopups(), 1);
    EXPECT_EQ(dismissed.Result().Result, Result::Error);
    EXPECT_EQ(wheel.shown, 0);

    const auto followed = Obtain();
    // Gives the popup time to appear before its button is looked for.
    StepFor(1s);
    Press("RedirectToWheelPopup.Button");
    StepFor(1s);
    // Going to the wheel doesn't give the piece yet, so the outcome is an error here too, and no
    // payment was asked.
    EXPECT_EQ(followed.Result().Result, Result::Error);
    EXPECT_EQ(wheel.shown, 1);
    EXPECT_TRUE(asked.empty());

    BaseWardrobeItemModel sold;
    sold.Outfit.Source = WardrobeOutfitSource::Shop;
    piece.Model = std::make_shared<BaseWardrobeItemModel>(sold);
    piece.Offer = WardrobeOffer::Store; // which this build doesn't have
    const auto explained = Obtain();
    EXPECT_EQ(ClosePopups(), 1);
    EXPECT_EQ(explained.Result().Result, Result::Error);
    // What is unchanged is answered before its offer is looked at, without a popup.
    EXPECT_EQ(Obtain(false).Result().Result, Result::AlreadySelected);

    // A new source that nobody finishes, so the refresh stays unanswered. The purchase shows that
    // it waits, and still comes to an end with one popup and an error.
    outfits.answer = {};
    const auto unanswered = Obtain();
    EXPECT_TRUE(app->Get<WardrobePurchase>().IsWaiting.Value());
    EXPECT_EQ(ClosePopups(), 1);
    EXPECT_EQ(unanswered.Result().Result, Result::Error);
    outfits.answer.Finish(true);

    constexpr int bought = 7; // on another device
    // The piece names outfit 7 and the refreshed purchases contain it, so it is put on without a
    // popup although its offer still says Store.
    auto owned = std::make_shared<BaseWardrobeItemModel>();
    owned->OutfitIds = {bought};
    piece.Model = owned;
    CharacterOutfitModel outfit;
    outfit.Id = bought;
    FakeOutfits::Add(outfits.purchased, outfit);
    EXPECT_EQ(Obtain().Result().Result, Result::Selected);
    EXPECT_EQ(ClosePopups(), 0);
}

TEST_F(WardrobePurchaseTest, WhatTheStudioHasMadeFreeMeanwhileIsTakenForNothing)
{
    // Here the ending is what makes the piece free, with no rush set. The path is the same as for
    // an unseen rush: 25 is refused as free, then 0 goes through.
    isNoneEnding = true;
    answer.Result = PaymentResult::FreeForNow;
    EXPECT_EQ(Obtain().Result().Result, Result::Purchased);
    EXPECT_EQ(asked, (std::vector{25, 0}));
    EXPECT_EQ(ClosePopups(), 0);
}

} // namespace
