/*
 * Shows the slot strip over a fake slots service and checks what its tiles, popups and editor say.
 * The tests fill ShownSlots by hand, SetStoryIdAsync() makes the strip load and draw them, and
 * Tiles() reads the result back as text. Data can then be changed behind the drawn strip, at once
 * or during the next load through Reads, to see whether a press acts on what is there now.
 */
#include "economy/FailedPayments.h"
#include "menu/slots/SlotViewsController.h"
#include "platform/Label.h"
#include "server/IServerWatch.h"
#include "tests/story/FakeSlots.h"
#include "tests/support/FakeCurrency.h"
#include "tests/ui/ScreenFixture.h"
#include "ui/screens/ScreenBinding.h"

using namespace testing;

namespace Code {

namespace {

struct ShownSlots : FakeSlots
{
    SlotViewModels models;
    bool isServerThere = true;

    // Puts a new object in the map instead of changing the old one, so a tile that holds the old
    // model does not see the change by itself. Chapter 4 of 12 is what a tile tells as "4/12".
    void Add(int slot, QString name, SlotViewState state)
    {
        models[slot] = std::make_shared<SlotViewModel>(SlotViewModel{.SlotIndex = slot,
            .ChaptersTotal = 12,
            .CurrentChapter = 4,
            .SlotName = name,
            .StoryModel = std::make_shared<SaverSystem::StoryModel>(),
            .ViewState = state});
    }
    // Runs within a load that succeeds, and stands for what that load brings in.
    std::function<void()> Reads = [] {};
    Task<> LoadSlotsAsync(int, SlotsLoadingMode) override
    {
        // The co_return below makes this a coroutine, so the exception goes to the Task and not
        // straight to the caller. GetSlotViewModels() is empty then too, whatever was added.
        if (!isServerThere)
            throw std::runtime_error("the server refuses");
        Reads();
        co_return;
    }
    int price = 30, next = 2;
    std::optional<int> GetSlotPrice(int) const override { return price; }
    std::optional<int> GetNextSlot(int) const override { return next; }
    int GetPurchasedSlotsCount(int) const override { return 1; }
    SlotViewModels GetSlotViewModels(int) const override { return isServerThere ? models : SlotViewModels(); }
};

// Searches depth-first for the whole text, not a part of it. An item without a text property
// counts as having an empty one, so only a text that isn't empty can be searched for.
bool FindText(const QQuickItem& within, const QString& text)
{
    return within.property("text").toString() == text ||
           std::ranges::any_of(within.childItems(), [&](auto* child) { return FindText(*child, text); });
}

struct ServerThere : IServerWatch
{
    bool IsServerAway() const override { return false; }
};

struct SlotViewsTest : ScreenFixture
{
    ShownSlots slotsService;
    FailedPayments failedPayments;
    FakeCurrency currency;
    ServerThere server;
    SlotViewsController* strip = nullptr;

    SlotViewsTest()
    {
        BindSlots(*app, slotsService);
        app->BindInstance(failedPayments);
        app->BindInstance<FakeCurrency, ICurrencyService>(currency);
        app->BindInstance<ServerThere, IServerWatch>(server);
        BindScreen<EditSlotWidget>(*app);
        Behaviour::Link<SlotViewsController>();
        strip = qobject_cast<SlotViewsController*>(&Make("SlotViewsController {}"));
    }
    QQuickItem& Tile(int slot)
    {
        // Slots count from 1 and children from 0, so slot 2 is child 1. The tiles must be the
        // container's first children, in slot order.
        return *strip->property("_container").value<QQuickItem*>()->childItems().at(slot - 1);
    }
    void Press(int slot)
    {
        Tile(slot).property("_button").value<Button*>()->Click();
        StepFor(1s);
    }
    // "Vera | 4/12", with a × when it can't be pressed.
    QStringList Tiles()
    {
        QStringList tiles;
        // An empty label and progress give " | ", and " |  ×" with two spaces when the button is
        // off. Children that are no SlotView are passed over.
        for (auto* item : strip->property("_container").value<QQuickItem*>()->childItems())
            if (auto* tile = qobject_cast<SlotView*>(item))
                tiles << tile->property("label").toString() + " | " +
                             tile->property("progress").toString().simplified() +
                             (tile->property("_button").value<Button*>()->IsInteractable() ? "" : " ×");
        return tiles;
    }
};

} // namespace

TEST_F(SlotViewsTest, ASlotThatCantBeReadIsClosedAndNeverSoldAndOneThatRestsShowsItsStory)
{
    slotsService.Add(1, "Vera", SlotViewState::Inactive);
    slotsService.Add(2, "Lev", SlotViewState::Active);
    slotsService.Add(3, "", SlotViewState::Available);
    // A model with nothing but its index stands for a slot that can't be read. Slot 6 gets no
    // model at all, and its tile can still be pressed.
    slotsService.models[4] = std::make_shared<SlotViewModel>(SlotViewModel{.SlotIndex = 4});
    slotsService.Add(5, "Olga", SlotViewState::Inactive);
    slotsService.models[5]->IsResting = true;
    slotsService.chapters[7] = {1};
    const auto card = std::make_shared<StoryCardData>();
    // Only the active slot takes its text from the card: slot 3 has one here too, yet its tile
    // stays empty.
    card->SeasonAndChapterAllSlots = {{2, "Season 1, chapter 4 (4 of 12)"}, {3, "Season 1"}};
    strip->SetCardData(card);
    EXPECT_FALSE(strip->SetStoryIdAsync(7).IsFailed());
    EXPECT_THAT(Tiles().mid(0, 6),
        ElementsAre("Vera | 4/12", "Lev | Season 1, chapter 4 (4 of 12)", " | ", " |  ×", "Olga | 4/12", " | "));
    EXPECT_EQ(Tiles().size(), ISlotsService::MAX_SLOTS);
}

TEST_F(SlotViewsTest, AChapterIsToldInFullBesideThePencil)
{
    slotsService.Add(1, "", SlotViewState::Active);
    for (const QString text : {"Season 2, chapter 10 (22 of 24)", "Temporada 2, capítulo 10 (22 de 24)"}) {
        const auto card = std::make_shared<StoryCardData>();
        card->SeasonAndChapterAllSlots = {{1, text}};
        strip->SetCardData(card);
        Forget(strip->SetStoryIdAsync(7));
        const auto& words = *Tile(1).findChild<Label*>("progress");
        const auto& pencil = *Tile(1).findChild<QQuickItem*>("pencil");
        EXPECT_FALSE(words.truncated()) << text.toStdString();
        // This is the end of the drawn text in the pencil's coordinates, so below 0 it lies left
        // of the pencil. The label itself may be wider than its words, hence contentWidth().
        EXPECT_LT(words.mapToItem(&pencil, {words.contentWidth(), 0}).x(), 0) << text.toStdString();
    }
}

TEST_F(SlotViewsTest, WhenNoSlotCouldBeLoadedTheHostGoesOnAndNothingCanBePressed)
{
    slotsService.isServerThere = false;
    std::vector<SlotViewsController::LoadingState> loading;
    int refreshes = 0;
    const auto states = strip->OnLoading.Subscribe([&](auto state) { loading.push_back(state); });
    const auto refreshing = strip->OnDataRefreshAsync.Subscribe([&](auto) -> Task<> {
        ++refreshes;
        // The co_return after it is never reached but makes the lambda a coroutine, so the host's
        // failure arrives through its Task. The strip must finish loading all the same.
        throw std::runtime_error("a card can't be made");
        co_return;
    });
    EXPECT_FALSE(strip->SetStoryIdAsync(7).IsFailed());
    EXPECT_THAT(
        loading, ElementsAre(SlotViewsController::LoadingState::Started, SlotViewsController::LoadingState::Finished));
    EXPECT_EQ(refreshes, 1);
    EXPECT_THAT(Tiles(), Each(QString(" |  ×")));
}

// Its price may be another one then, or the slot open.
TEST_F(SlotViewsTest, AnOfferIsMadeAnewWhenTheSubscriptionChanges)
{
    slotsService.Add(1, "Vera", SlotViewState::Active);
    Forget(strip->SetStoryIdAsync(7));
    auto& overlay = app->Get<UICanvasOverlay>();
    Press(2);
    EXPECT_THAT(Shown(overlay), Contains(QString("popup")));
    slotsService.price = 40;
    slotsService.OnSlotModelsCacheCleared();
    StepFor(2s);
    // The new offer has to replace the old one, not lie on top of it.
    EXPECT_EQ(Shown(overlay).count("popup"), 1);
    EXPECT_TRUE(FindText(overlay, "Открыть за 40"));
    slotsService.Add(2, "", SlotViewState::Available);
    slotsService.OnSlotModelsCacheCleared();
    StepFor(2s);
    EXPECT_EQ(Shown(overlay).count("popup"), 1);
    EXPECT_TRUE(FindText(overlay, "Начать здесь"));
}

// The menu renews the saves behind the page.
TEST_F(SlotViewsTest, WhatATileShowedIsLookedForBeforeItIsNamed)
{
    const auto lose = [this] {
        slotsService.models[1] = std::make_shared<SlotViewModel>(SlotViewModel{.SlotIndex = 1});
    };
    const auto read = [this] { slotsService.Add(1, "Vera", SlotViewState::Active); };
    const auto nothing = [] {};
    struct Case
    {
        const char* what;
        // The first runs after the strip is drawn, the second during the load that the press
        // starts.
        std::function<void()> behindThePage, reads;
        bool isNamed;
        QString tile;
    };
    const Case cases[] = {
        {"not read again yet", lose, read, true, "Vera | 4/12"},
        {"all are built anew", [this] { slotsService.models.clear(); }, read, true, "Vera | 4/12"},
        {"unreadable", lose, nothing, false, " |  ×"},
        {"closed", [this] { slotsService.models.erase(1); }, nothing, false, " | "},
        {"another one was chosen", [this] { slotsService.Add(1, "Vera", SlotViewState::Inactive); }, nothing, false,
            "Vera | 4/12"},
    };
    for (const auto& [what, behindThePage, reads, isNamed, tile] : cases) {
        SCOPED_TRACE(what);
        // Cleared until the strip is drawn, else the load in SetStoryIdAsync() would run the reads
        // of the case before. In the first case slot 1 is lost, the press reads it again and the
        // editor opens; in the third nothing comes back and the tile is closed.
        slotsService.Reads = nothing;
        read();
        slotsService.Add(2, "Lev", SlotViewState::Inactive);
        Forget(strip->SetStoryIdAsync(7));
        behindThePage();
        slotsService.Reads = reads;
        Press(1);
        auto& canvas = app->Get<UICanvas>();
        EXPECT_EQ(Shown(canvas), isNamed ? QStringList("EditSlotWidget") : QStringList());
        EXPECT_EQ(Tiles().first(), tile);
        // childItems() returns a list of its own, so closing an editor can't disturb the loop. The
        // editor must be gone before the next case looks at the canvas.
        for (auto* widget : canvas.Container().childItems())
            if (auto* editor = qobject_cast<EditSlotWidget*>(widget))
                editor->Close();
        StepFor(1s);
    }
}

} // namespace Code
