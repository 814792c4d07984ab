/*
 * Shows lists of up to 200 rows in a view 300 high and checks that a few row items serve them all.
 * The fixture is itself the data source: Fill writes Texts and calls SetData, the list asks for
 * rows through SetupItem, and InView reads from the items what is really visible.
 */
#include "ScreenFixture.h"

#include "ui/scroll/RecycleScroll.h"

using namespace testing;

namespace Code {

struct RecycleScrollTest : ScreenFixture, IRecycleScrollDataSource
{
    QStringList Texts;

    int GetItemCount() const override { return int(Texts.size()); }
    QString GetItemText(int index) const override { return Texts[index]; }
    void SetupItem(int index, RecycleScrollItem& item) const override
    {
        // An item is used for one row after another, so text and name must both be set each time.
        // InView relies on the name as the row's index.
        item.SetText(Texts[index]);
        item.setObjectName(QString::number(index));
    }

    // The hidden measuring text is as wide as the text of a row, 500, so both wrap alike.
    RecycleScroll& list = dynamic_cast<RecycleScroll&>(Make(R"(RecycleScrollBehaviour {
        _scrollRect: rows
        _measurer: measure
        _itemTemplate: Component { RecycleScrollItem { _text: words; RevealedText { id: words; width: 500 } } }
        RevealedText { id: measure; width: 500; visible: false }
        Flickable { id: rows; objectName: "rows"; width: 500; height: 300 }
    })"));
    QQuickFlickable& rows = *list.findChild<QQuickFlickable*>("rows");

    // By their place in the list, with what they say.
    std::map<int, QString> InView()
    {
        // The map is sorted by index, so its ends are the first and last visible rows. Items
        // partly in view count, those that only touch the edge do not.
        std::map<int, QString> seen;
        for (const auto* item : rows.contentItem()->childItems())
            if (item->y() + item->height() > rows.contentY() && item->y() < rows.contentY() + rows.height())
                seen[item->objectName().toInt()] = item->childItems().first()->property("text").toString();
        return seen;
    }
    void Fill(int count)
    {
        Texts.clear();
        for (int i = 0; i < count; ++i)
            Texts << QString("row %1 ").arg(i).repeated(1 + i % 3 * 12);
        list.SetData(*this);
    }
};

TEST_F(RecycleScrollTest, KeepsOnlyTheRowsInViewAndUsesThemAgain)
{
    Fill(200);
    EXPECT_EQ(InView().rbegin()->first, 199) << "it opens at its end";
    EXPECT_DOUBLE_EQ(rows.contentY() + rows.height(), rows.contentHeight());
    const auto made = rows.contentItem()->childItems().size();
    EXPECT_LT(made, 20);

    for (const int index : {0, 100, 101, 99, 199}) {
        list.ScrollTo(index, false);
        const auto seen = InView();
        for (const auto& [row, text] : seen)
            EXPECT_EQ(text, Texts[row]);
        EXPECT_TRUE(seen.contains(index));
        EXPECT_EQ(seen.size(), size_t(seen.rbegin()->first - seen.begin()->first + 1)) << "no gap at " << index;
    }
    EXPECT_LT(rows.contentItem()->childItems().size(), made + 10);

    list.ScrollTo(50, true);
    StepFor(100ms);
    EXPECT_FALSE(InView().contains(50));
    StepFor(150ms);
    EXPECT_EQ(InView().rbegin()->first, 50);

    Fill(2);
    EXPECT_EQ(InView().size(), 2U);
    EXPECT_EQ(rows.contentY(), 0) << "a list shorter than its place stands at its top";
    Fill(0);
    StepFor(50ms);
    EXPECT_TRUE(InView().empty());
}

} // namespace Code
