/*
 * Checks a single cell of the calendar without the rest of the game: which marks its free and its
 * premium gift show after a change of state, and which amounts are visible. The parts are reached
 * through the cell's Qt properties.
 */
#include "features/in_gallery_only/DailyBonusItem.h"
#include "economy/daily_bonus/DailyBonusRecords.h"
#include "tests/ui/ScreenFixture.h"

namespace Code {

struct DailyBonusItemTest : ScreenFixture
{
    using Marks = std::vector<bool>;
    // The marks come in the order blocked, taken, locked, the same as in the table of cases.
    static Marks Shown(const QQuickItem& gift)
    {
        const auto isShown = [&](const char* part) { return gift.property(part).value<QQuickItem*>()->isVisible(); };
        return {isShown("_blockPanel"), isShown("_iconCheck"), isShown("_iconLock")};
    }

    // Has to stand before the two gifts, which are read from it, since members are initialised in
    // the order of their declaration.
    DailyBonusItem& cell = static_cast<DailyBonusItem&>(Make("DailyBonusItem {}"));
    QQuickItem& free = *cell.property("_freeItem").value<DailyBonusSubItem*>();
    QQuickItem& premium = *cell.property("_premiumItem").value<DailyBonusSubItem*>();
};

TEST_F(DailyBonusItemTest, ACellTellsTheStateOfEachGift)
{
    using enum DailyBonusItemState;
    struct Case
    {
        DailyBonusItemState before, state;
        Marks free, premium; // blocked, taken, locked
    };
    // The mark of a taken gift outlasts Blocked in the free row, but gives way to the lock in the
    // premium one. Disabled changes nothing: it keeps the marks of the state before.
    const Case cases[] = {
        {Available, Taken, {true, true, false}, {true, true, false}},
        {Available, Blocked, {false, false, false}, {true, false, true}},
        {Taken, Blocked, {true, true, false}, {true, false, true}},
        {Taken, Available, {false, false, false}, {false, false, false}},
        {Blocked, Taken, {true, true, false}, {true, true, false}},
        {Taken, Disabled, {true, true, false}, {true, true, false}},
        {Available, Disabled, {false, false, false}, {false, false, false}},
    };
    for (const auto& [before, state, freeMarks, premiumMarks] : cases) {
        SCOPED_TRACE(QString("%1, then %2").arg(int(before)).arg(int(state)).toStdString());
        // All cases share one cell, so each begins with Available to wipe the marks that the last
        // one left.
        for (const auto one : {Available, before, state}) {
            cell.SetFreeItemState(one);
            cell.SetPremItemState(one);
        }
        EXPECT_EQ(Shown(free), freeMarks);
        EXPECT_EQ(Shown(premium), premiumMarks);
    }
}

TEST_F(DailyBonusItemTest, OnlyWhatADayBringsIsShown)
{
    // A zero that is given counts as something the day brings and is shown as "+0"; currencies
    // that aren't mentioned stay hidden.
    cell.SetCurrencyData({.donuts = 5, .star_premium = 0});
    const auto amounts = [](const QQuickItem& gift) {
        QStringList shown;
        for (auto* item : gift.property("_items").value<QList<DailyBonusItemType*>>())
            if (item->_element->isVisible())
                shown << item->_currencyType + item->_amount->Text();
        return shown;
    };
    EXPECT_EQ(amounts(free), QStringList("Donut+5"));
    EXPECT_EQ(amounts(premium), QStringList("Star+0"));
}

} // namespace Code
