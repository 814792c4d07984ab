/*
 * Offers items on a slide, opens the widget that lets the player page through them, and compares
 * what it reports and what it asks to be paid. Offer has to come before Open, which creates the
 * widget from the slide, lets it prepare and shows it on the stepped clock. Chosen slides gather
 * in chosen, while prices asked for gather in the fixture's asked.
 */
#include "story/widgets/items/ItemsChooseWidget.h"
#include "story/model/ItemModel.h"
#include "tests/story/widgets/StoryWidgetsFixture.h"
#include "ui/parts/IconsService.h"

using namespace testing;

namespace Code {

struct ItemsChooseWidgetTest : StoryWidgetsFixture
{
    std::vector<int> chosen;
    Subscription choices;

    ItemsChooseWidgetTest()
    {
        open.ItemsModels.emplace();
        // Id 2 is left out, so an offer of it has no item behind it.
        for (const int id : {1, 3, 4})
            open.ItemsModels->push_back(std::make_shared<ItemModel>(ItemModel{id, QString("thing %1").arg(id), ""}));
    }
    void Offer(int id, int price, int currency = 1)
    {
        // The slide is ten times the id, so taking item 3 puts 30 into chosen.
        const ItemChoiceDto dto{.id = id, .item_id = id, .slide = id * 10, .price = price, .currency_type = currency};
        slide->items_choices.emplace_back(dto).Text = "take";
    }
    ItemsChooseWidget* Open()
    {
        auto& place = Make("Item { width: 1080; height: 1920 }");
        auto& widget = app->Get<IItemsChooseWidget::Factory>().Create(place, slide);
        choices = widget.OnChooseEvent.Subscribe([this](int next) { chosen.push_back(next); });
        const auto preparing = widget.Prepare();
        StepFor(100ms);
        // Preparing yields false when none of the offers can be shown. The null tells
        // SaysWhenThereIsNothingToTake so; the other tests dereference the result and need at
        // least one item that exists.
        if (!preparing.Result())
            return nullptr;
        widget.Show();
        StepFor(1s);
        return dynamic_cast<ItemsChooseWidget*>(&widget);
    }
    static Button& Find(QQuickItem& widget, const char* name) { return *widget.findChild<Button*>(name); }
    // The plate that tells in what a price is paid.
    static bool HasSaucer(const QQuickItem& button)
    {
        return std::ranges::any_of(button.findChildren<QQuickItem*>(), [](const QQuickItem* part) {
            return QString(part->metaObject()->className()).startsWith("Saucer") && part->isVisible();
        });
    }
    static QString Name(QQuickItem& widget) { return widget.property("name").toString(); }
};

TEST_F(ItemsChooseWidgetTest, GoesRoundThoseThatThereAreAndTakesOneOnce)
{
    Offer(1, 0);
    Offer(2, 0); // not in the catalogue
    Offer(3, 1200);
    auto& widget = *Open();
    EXPECT_EQ(Name(widget), "thing 1");
    EXPECT_EQ(Find(widget, "takeItem").Cost(), "");
    // With 2 skipped only 1 and 3 are left, so a step back from 1 wraps round to 3, and two steps
    // forward end at 3 again.
    Tap(Find(widget, "previousItem"));
    EXPECT_EQ(Name(widget), "thing 3");
    EXPECT_NE(Find(widget, "takeItem").Cost(), "") << "no hasty thumb pays";
    Tap(Find(widget, "nextItem"));
    Tap(Find(widget, "nextItem"));
    EXPECT_EQ(Name(widget), "thing 3");
    Tap(Find(widget, "takeItem"));
    // Neither this second tap nor the paging after it may count: one price is asked, one slide is
    // reported, and the name stays.
    Tap(Find(widget, "takeItem"));
    Tap(Find(widget, "nextItem"));
    StepFor(5s);
    EXPECT_EQ(Name(widget), "thing 3");
    EXPECT_EQ(asked, std::vector{1200});
    EXPECT_EQ(chosen, std::vector{30});
}

TEST_F(ItemsChooseWidgetTest, WhoCantPayMayTakeAnother)
{
    Offer(1, 12);
    Offer(3, 5, 9); // a price of an unknown kind takes nothing
    const auto icons = app->Get<IconsService>().PreloadIcons();
    while (!icons.IsDone())
        StepFor(10ms);
    auto& widget = *Open();
    // Pay hands this answer back as it is, so the button that asked for 12 must then show 20.
    answer = {PaymentResult::PriceChanged, 20};
    Tap(Find(widget, "takeItem"));
    EXPECT_EQ(ClosePopups(), 1);
    EXPECT_EQ(widget.property("price"), "20");
    EXPECT_TRUE(HasSaucer(Find(widget, "takeItem")));
    Tap(Find(widget, "nextItem"));
    EXPECT_FALSE(HasSaucer(Find(widget, "takeItem")));
    Tap(Find(widget, "takeItem"));
    StepFor(5s);
    EXPECT_EQ(chosen, std::vector{30});
    EXPECT_EQ(asked, std::vector{12});
}

TEST_F(ItemsChooseWidgetTest, SaysWhenThereIsNothingToTake)
{
    Offer(2, 0);
    EXPECT_FALSE(Open());
}

} // namespace Code
