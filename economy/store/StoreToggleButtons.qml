import QtQuick
import Game

StoreToggleButtonsBehaviour {
    id: tabs

    implicitWidth: bar.implicitWidth
    implicitHeight: bar.implicitHeight

    TabBar {
        id: bar
        width: parent.width
        current: tabs.current
        tabs: [["coffee", "Store.Coffee"], ["donut", "Store.Donuts"], ["crown", "Store.Subscriptions"], ["costume", "Store.Outfits"], ["star", "Store.Stars"]].map(tab => ({
                    icon: tab[0],
                    text: Localisation.text(tab[1])
                }))
        onChosen: index => tabs.choose(index)
    }
}
