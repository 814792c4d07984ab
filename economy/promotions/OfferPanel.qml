import QtQuick
import Platform
import Game

// An offer as a popup: what one gets, for how long, and what it costs. `kind` names its texts and its picture.
CanvasGroup {
    id: panel

    property string kind
    property int storyId: 0
    property string productId
    property string time
    readonly property string title: "Offer." + kind + ".Title"
    readonly property string description: "Offer." + kind + ".Text"
    property string text: Localisation.text(description)
    // Stands in place of the price when it can't be bought here.
    property string wayOn
    property string wayOnIcon

    signal wentOn
    signal closed

    anchors.fill: parent

    Veil {
        anchors.fill: parent
    }

    Panel {
        id: box

        readonly property real room: panel.height - Theme.frame.safeTop - Theme.frame.safeBottom

        anchors.centerIn: parent
        width: Theme.frame.maxContent - 2 * Theme.frame.margin
        height: rows.y + rows.height
        scale: Math.min(1, room / height)
        radius: Theme.radius.popup

        SeenFirst {}

        RoundedArt {
            anchors.fill: parent
            radius: box.radius

            OfferArt {
                width: parent.width
                height: 780
                kind: panel.kind
                storyId: panel.storyId
            }

            Glyph {
                name: "lamp_glow"
                anchors.horizontalCenter: parent.horizontalCenter
                y: 310
                width: 900
                height: width
            }
        }

        OfferItem {
            id: item
            anchors.fill: parent
            productId: panel.productId
            onGaveUp: panel.closed()

            Row {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 546
                spacing: 66

                Repeater {
                    model: [["coffee", item.softCurrency, 180], ["donut", item.hardCurrency, 216], ["star", item.trophyCurrency, 180]].filter(part => part[1] > 0)

                    Item {
                        required property var modelData

                        width: saucer.width
                        height: 300

                        Saucer {
                            id: saucer
                            y: 216 - height
                            implicitWidth: parent.modelData[2]
                            icon: parent.modelData[0]
                            iconShare: 0.64
                        }

                        GameText {
                            anchors.horizontalCenter: parent.horizontalCenter
                            y: 222
                            text: Theme.figure(parent.modelData[1])
                            look: Theme.type.figure
                            size: 60
                        }
                    }
                }
            }

            Column {
                id: rows
                x: Theme.frame.margin
                y: 870
                width: parent.width - 2 * x
                bottomPadding: Theme.frame.margin

                GameText {
                    width: parent.width
                    text: Localisation.text(panel.title)
                    look: Theme.type.title
                    size: 72
                    horizontalAlignment: Text.AlignHCenter
                }

                BalancedText {
                    room: parent.width - 120
                    topPadding: 18
                    text: panel.text
                    size: 36
                    color: Theme.colour.milk
                }

                Item {
                    width: parent.width
                    height: 126

                    OfferTime {
                        anchors.centerIn: parent
                        time: panel.time
                    }
                }

                Item {
                    width: parent.width
                    height: 144

                    GameButton {
                        objectName: "buy"
                        visible: panel.wayOn === ""
                        width: before.visible ? parent.width - 216 : parent.width
                        height: parent.height
                        kind: "glaze"
                        busy: item.isWaiting
                        interactable: !busy
                        text: Localisation.text("NewbieWidget.BuyFor") + " " + item.price
                        onClicked: item.Click()
                    }

                    OldPrice {
                        id: before
                        visible: panel.wayOn === "" && text !== ""
                        anchors {
                            right: parent.right
                            rightMargin: (216 - width) / 2
                            verticalCenter: parent.verticalCenter
                        }
                        text: item.oldPrice
                        size: 42
                        color: Theme.colour.milk
                    }

                    GameButton {
                        objectName: "wayOn"
                        visible: panel.wayOn !== ""
                        width: parent.width
                        height: parent.height
                        kind: "lamp"
                        icon: panel.wayOnIcon
                        text: panel.wayOn
                        onClicked: panel.wentOn()
                    }
                }
            }
        }

        RoundButton {
            objectName: "close"
            BackKey.presses: !item.isWaiting || item.price === "" // the store's own sheet comes first
            anchors {
                right: parent.right
                top: parent.top
                margins: -18
            }
            icon: "close"
            onClicked: panel.closed()
        }
    }

    PurchaseCover {}
}
