import QtQuick
import Platform
import Game

// A card: the picture leads to the preview, the button below gets the outfit. In the gallery there is no button.
OutfitItemViewBehaviour {
    id: item

    property bool isSold: true
    property int lines: 2 // of the name, as the row has it
    readonly property bool isOwned: card?.isOwned ?? false
    readonly property bool canBeHad: !isOwned && !(card?.isGone ?? false)
    readonly property bool isFree: card?.isFree ?? false
    readonly property bool isForSubscribers: card?.isForSubscribers ?? false
    readonly property bool lit: !isSold || canBeHad

    implicitWidth: 312
    implicitHeight: foot.y + (isSold ? foot.height : 0)
    lowerBound: -0.6
    upperBound: 0.98
    _compositeView: picture

    Button {
        id: frame
        objectName: "picture"
        width: parent.width
        height: 390
        onClicked: item.card.preview()

        PressBody {
            pressed: frame.pressed

            Surface {
                anchors.fill: parent
                radius: Theme.radius.card
                look: item.lit ? Theme.surface.panel.filled(Theme.colour.night4, Theme.colour.night1).edged(Theme.faded(Theme.colour.lamp, 0.7), Theme.faded(Theme.colour.cream, 0.13)) : Theme.surface.closed
            }

            Waiting {
                anchors.centerIn: parent
                visible: picture.isWaiting && !picture.isDrawn
                width: 84
                color: Theme.colour.dust
            }

            Glyph {
                anchors.centerIn: parent
                visible: !picture.isWaiting && !picture.isDrawn
                width: 120
                height: width
                name: "wardrobe"
                color: Theme.colour.dust
            }

            CompositeView {
                id: picture
                anchors.fill: parent
                anchors.margins: Theme.edge
                cornerRadius: Theme.radius.card - Theme.edge
                light: Theme.faded(Theme.colour.lampDeep, 0.28)
                opacity: !isDrawn ? 0 : item.lit ? 1 : 0.45

                Behavior on opacity {
                    NumberAnimation {
                        duration: Theme.motion.fade.ms
                        easing.type: Theme.motion.fade.easing
                    }
                }
            }

            Surface {
                visible: item.isSold && item.isForSubscribers
                x: 18
                y: parent.height - 18 - height
                width: 60
                height: width
                radius: width / 2
                look: Theme.surface.porcelain

                Glyph {
                    anchors.centerIn: parent
                    width: 42
                    height: width
                    name: "crown"
                    color: Theme.colour.porcelainInk
                }
            }

            Chip {
                visible: item.isSold && (item.card?.isNew ?? false) && item.canBeHad
                x: parent.width - width + 9
                y: -15
                marked: true
                text: Localisation.text("Store.New")
            }
        }
    }

    GameText {
        objectName: "name"
        y: 402
        width: parent.width
        text: item.card?.name ?? ""
        look: Theme.type.caption
        size: 30
        color: item.lit ? Theme.colour.cream : Theme.colour.milk
        maximumLineCount: item.lines
        elide: Text.ElideRight
    }

    Item {
        id: foot
        y: 415 + 37 * item.lines
        width: parent.width
        height: 75

        Row {
            visible: item.isSold && !item.canBeHad
            anchors.centerIn: parent
            spacing: 18

            Glyph {
                visible: item.isOwned
                anchors.verticalCenter: parent.verticalCenter
                width: 42
                height: width
                name: "check"
                color: Theme.colour.mint
            }

            GameText {
                text: Localisation.text(item.isOwned ? "Store.Owned" : "Store.Gone")
                look: Theme.type.label
                color: Theme.colour.milk
            }
        }

        GameButton {
            objectName: item.objectName + "buy"
            visible: item.isSold && item.canBeHad
            anchors.fill: parent
            small: true
            priceSize: 40
            kind: item.isFree ? "porcelain" : "price"
            unlit: item.isForSubscribers
            text: item.isFree ? Localisation.text("Store.TakeFree") : ""
            price: item.isFree ? "" : Theme.figure(item.card?.price ?? 0)
            priceIcon: "star"
            cost: "" // a tap costs nothing yet: it leads to the question
            onClicked: item.card.buy()
        }
    }
}
