import Platform
import Game

// A day of the calendar with both its gifts.
DailyBonusItemBehaviour {
    implicitWidth: free.width
    implicitHeight: premium.y + premium.height
    _freeItem: free
    _premiumItem: premium

    DailyBonusSubItem {
        id: free
    }

    DailyBonusSubItem {
        id: premium
        y: free.height + 12
        look: Theme.surface.porcelain
        ink: Theme.colour.porcelainInk
    }
}
