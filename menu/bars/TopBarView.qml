import QtQuick
import Platform
import Game

TopBarViewBehaviour {
    implicitWidth: Theme.frame.maxContent
    implicitHeight: 216
    _settingsButton: settings

    Row {
        x: Theme.frame.margin
        y: 78
        spacing: 18

        SoftCurrencyWidget {
            id: coffee
            width: coffeeCounter.width
            height: coffeeCounter.height
            onShine: coffeeCounter.highlight()

            Counter {
                id: coffeeCounter
                icon: coffee.icon
                amount: coffee.amount
                countdown: coffee.countdown
            }
        }

        HardCurrencyWidget {
            id: donuts
            width: donutCounter.width
            height: donutCounter.height
            onShine: donutCounter.highlight()

            Counter {
                id: donutCounter
                icon: donuts.icon
                amount: donuts.amount
            }
        }

        TrophyCurrencyWidget {
            id: stars
            width: starCounter.width
            height: starCounter.height
            onShine: starCounter.highlight()

            Counter {
                id: starCounter
                icon: stars.icon
                amount: stars.amount
            }
        }
    }

    RoundButton {
        id: settings
        objectName: "settings"
        anchors {
            right: parent.right
            rightMargin: Theme.frame.margin
        }
        y: 72
        icon: "settings"
    }
}
