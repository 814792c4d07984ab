/*
 * Holds which tab is marked and reports the player's choice. A tap doesn't move the mark itself:
 * choose raises the event, and its listener answers with Init. Init raises no such event, so the
 * two can't call each other in circles.
 */
#pragma once

#include "economy/store/IStoreService.h"

namespace Code {

// The store's five tabs.
class StoreToggleButtons : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(int current READ Current NOTIFY currentChanged) // in the order of Tabs
    QML_NAMED_ELEMENT(StoreToggleButtonsBehaviour)
public:
    static constexpr std::array Tabs = {StoreButtonType::Coffee, StoreButtonType::Donuts,
        StoreButtonType::Subscriptions, StoreButtonType::Outfits, StoreButtonType::Stars};

    // The player has chosen another tab.
    Event<StoreButtonType> ChangedStoreButtonAction;

    void Init(StoreButtonType tab)
    {
        _tab = tab;
        emit currentChanged();
    }
    // The index counts within Tabs and must be 0 to 4.
    Q_INVOKABLE void choose(int index)
    {
        if (Tabs[index] != _tab)
            ChangedStoreButtonAction(Tabs[index]);
    }

signals:
    void currentChanged();

private:
    // With None, which isn't in Tabs, this gives 5, one past the last tab.
    int Current() const { return int(std::ranges::find(Tabs, _tab) - Tabs.begin()); }

    StoreButtonType _tab = StoreButtonType::None;
};

} // namespace Code
