import QtQuick
import Platform
import Game

TopBarViewBehaviour {
    id: view

    implicitWidth: Theme.frame.maxContent
    implicitHeight: 216
    _canvasGroup: group
    _coffeeButton: coffeeCounter
    _donutButton: donutCounter
    _starButton: starCounter
    _settingsButton: settings

    CanvasGroup {
        id: group
        anchors.fill: parent

        Balances {
            x: Theme.frame.margin
            y: 78
            room: settings.x - spacing - x

            SoftCurrencyWidget {
                id: coffee
                width: coffeeCounter.width
                height: coffeeCounter.height
                onShine: coffeeCounter.highlight()

                Counter {
                    id: coffeeCounter
                    objectName: "coffee"
                    icon: coffee.icon
                    amount: coffee.amount
                    countdown: coffee.countdown
                    leadsToStore: view.leadsToStore
                    interactable: view.leadsToStore
                }
            }

            HardCurrencyWidget {
                id: donuts
                width: donutCounter.width
                height: donutCounter.height
                onShine: donutCounter.highlight()

                Counter {
                    id: donutCounter
                    objectName: "donuts"
                    icon: donuts.icon
                    amount: donuts.amount
                    leadsToStore: view.leadsToStore
                    interactable: view.leadsToStore
                }
            }

            TrophyCurrencyWidget {
                id: stars
                width: starCounter.width
                height: starCounter.height
                onShine: starCounter.highlight()

                Counter {
                    id: starCounter
                    objectName: "stars"
                    icon: stars.icon
                    amount: stars.amount
                    leadsToStore: interactable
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
}
