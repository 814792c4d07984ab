import QtQuick
import Platform
import Game

MainMenuScreenBehaviour {
    id: screen
    objectName: "MainMenuScreen"
    anchors.fill: parent
    name: UIScreen.MainMenu

    CanvasGroup {
        anchors.fill: parent

        Ground {
            anchors.fill: parent
        }

        // The column stays in the middle of a wide window.
        Item {
            id: column
            anchors.horizontalCenter: parent.horizontalCenter
            width: Theme.frame.maxContent
            height: parent.height

            Flickable {
                y: 216
                width: parent.width
                height: parent.height - y
                contentHeight: cards.height + 2 * Theme.space.l
                clip: true

                Flow {
                    id: cards
                    x: Theme.frame.margin
                    width: parent.width - 2 * Theme.frame.margin
                    spacing: Theme.space.s

                    Repeater {
                        model: screen.stories

                        StoryCard {
                            required property var modelData
                            width: (cards.width - cards.spacing) / 2
                            name: modelData.name
                            tags: modelData.status
                            progress: modelData.progress

                            StoryArt {
                                banner: modelData.banner
                                title: modelData.title
                            }
                        }
                    }
                }
            }

            Row {
                x: Theme.frame.margin
                y: 54
                spacing: Theme.space.s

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
        }
    }
}
