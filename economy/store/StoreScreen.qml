import QtQuick
import Platform
import Game

StoreScreenBehaviour {
    id: screen

    readonly property real margin: Math.max(0, (width - Theme.frame.maxContent) / 2) + Theme.frame.margin
    readonly property real head: 372
    readonly property var packs: ({
            0: [pack("coffee_3", "coffee", 3, 1), pack("coffee_10", "coffee", 10, 2, 10), pack("coffee_30", "coffee", 30, 3, 25)],
            2: [pack("donuts_30", "donut", 30, 1), pack("donuts_90", "donut", 90, 2, 10), pack("donuts_200", "donut", 200, 3, 25), pack("donuts_450", "donut", 450, 5), pack("donuts_1000", "donut", 1000, 6, -1), pack("donuts_2500", "donut", 2500, 10)],
            9: [pack("stars_20", "star", 20, 1), pack("stars_60", "star", 60, 2, 10), pack("stars_150", "star", 150, 3, 25)]
        })[tab] || []

    // `more` is how much more one gets than in the smallest pack, in per cent; -1: a good price.
    function pack(id, icon, amount, pieces, more) {
        return {
            id: id,
            icon: icon,
            amount: amount,
            pieces: pieces,
            chip: more === -1 ? Localisation.text("Store.GoodPrice") : more ? "+" + more + " %" : ""
        };
    }

    objectName: "StoreScreen"
    anchors.fill: parent
    name: UIScreen.Store
    _toggleButtons: tabs
    _bannerButton: banner
    _tabContents: others
    onToTop: list.contentY = 0

    CanvasGroup {
        anchors.fill: parent

        Ground {
            anchors.fill: parent
        }

        Flickable {
            id: list
            objectName: "goods"
            anchors.fill: parent
            contentHeight: goods.height
            boundsBehavior: Flickable.DragAndOvershootBounds

            Column {
                id: goods
                x: screen.margin
                width: parent.width - 2 * x
                topPadding: screen.head
                bottomPadding: (screen.isInsideStory ? Theme.frame.safeBottom : 222) + Theme.space.l
                spacing: Theme.space.l

                GameText {
                    visible: screen.isAway
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: Localisation.text("Store.Away")
                    color: Theme.colour.milk
                }

                Column {
                    id: others
                    width: parent.width
                    spacing: Theme.space.l
                }

                GameText {
                    visible: screen.packs.length === 0 && others.height === 0
                    width: parent.width
                    topPadding: 120
                    horizontalAlignment: Text.AlignHCenter
                    text: Localisation.text("Store.Empty")
                    look: Theme.type.read
                    italic: true
                    color: Theme.colour.milk
                }

                Grid {
                    columns: 3
                    columnSpacing: 24
                    rowSpacing: 36

                    Repeater {
                        model: screen.packs

                        StorePack {
                            required property var modelData

                            productId: modelData.id
                            icon: modelData.icon
                            pieces: modelData.pieces
                            chip: modelData.chip
                            softCurrency: icon === "coffee" ? modelData.amount : 0
                            hardCurrency: icon === "donut" ? modelData.amount : 0
                            trophyCurrency: icon === "star" ? modelData.amount : 0
                            closed: screen.isAway
                        }
                    }
                }

                GameButton {
                    id: banner
                    objectName: "webShop"
                    visible: screen.hasBanner || (screen.isAway && screen.hasWebShop)
                    width: parent.width
                    kind: screen.isAway ? "lamp" : "raised"
                    icon: "globe"
                    text: Localisation.text("Store.WebShop")
                }
            }
        }

        SafeEdges {
            id: edges
        }

        // The ground goes on over what is scrolled up.
        Item {
            y: -edges.above
            width: parent.width
            height: screen.head - 24 + edges.above
            clip: true

            Ground {
                width: screen.width
                height: screen.height + edges.above + edges.below
            }

            MouseArea {
                anchors.fill: parent
            }
        }

        StoreToggleButtons {
            id: tabs
            x: screen.margin
            y: 216
            width: screen.width - 2 * x
        }

        ControlScreen {
            visible: !screen.isInsideStory
            name: UIScreen.Store
        }

        // Over a story no bar tells what the player has.
        Row {
            visible: screen.isInsideStory
            x: screen.margin
            y: 78
            spacing: 18

            SoftCurrencyWidget {
                id: coffee
                width: coffeeCounter.width
                height: coffeeCounter.height

                Counter {
                    id: coffeeCounter
                    interactable: false
                    icon: coffee.icon
                    amount: coffee.amount
                    countdown: coffee.countdown
                }
            }
            HardCurrencyWidget {
                id: donuts
                width: donutCounter.width
                height: donutCounter.height

                Counter {
                    id: donutCounter
                    interactable: false
                    icon: donuts.icon
                    amount: donuts.amount
                }
            }
            TrophyCurrencyWidget {
                id: stars
                width: starCounter.width
                height: starCounter.height

                Counter {
                    id: starCounter
                    interactable: false
                    icon: stars.icon
                    amount: stars.amount
                }
            }
        }

        CloseButton {
            objectName: "close"
            visible: screen.isInsideStory
            x: screen.width - screen.margin - width
            y: 72
        }

        PurchaseCover {}
    }
}
