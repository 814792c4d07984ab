import QtQuick
import Platform
import Game

// An offer among the store's packs. `kind` names its texts and its picture.
OfferItem {
    id: card

    property string kind
    property int storyId: 0
    property string time
    readonly property string title: "Offer." + kind + ".Title"
    readonly property string description: "Offer." + kind + ".Text"
    property string text: Localisation.text(description)
    property bool forSale: true
    property bool over: false
    property string overText: Localisation.text("Offer.Over")
    readonly property color ink: over ? Theme.colour.dust : Theme.colour.cream

    implicitWidth: 984
    implicitHeight: Math.max(366, words.y + words.height + 15 + buy.height + buy.anchors.bottomMargin)

    Surface {
        anchors.fill: parent
        radius: Theme.radius.card
        look: card.over ? Theme.surface.closed : Theme.surface.berry
    }

    RoundedArt {
        visible: !card.over
        anchors.fill: parent
        radius: Theme.radius.card
        edge: Theme.surface.glaze

        // Below what the pack holds and beside the price, so that no word lies over a face.
        Item {
            visible: GraphicsInfo.api !== GraphicsInfo.Software
            anchors {
                right: parent.right
                rightMargin: -30
                bottom: parent.bottom
                bottomMargin: -74
            }
            width: 420
            height: 300
            layer.enabled: visible
            layer.smooth: true
            layer.effect: ShaderEffect {
                fragmentShader: "qrc:/shaders/halo.frag.qsb"
            }

            OfferArt {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 23
                width: 360
                height: 285
                kind: card.kind
                storyId: card.storyId
            }
        }
    }

    Column {
        id: words
        x: 42
        y: 24
        width: contents.x - x - 24
        spacing: 9

        GameText {
            width: parent.width
            text: Localisation.text(card.title)
            look: Theme.type.title
            size: 54
            color: card.ink
            maximumLineCount: 1
            elide: Text.ElideRight
        }

        GameText {
            width: parent.width
            text: card.text
            color: card.ink
            opacity: 0.85
            maximumLineCount: 2
            elide: Text.ElideRight
        }

        OfferTime {
            opacity: card.over ? 0 : 1 // it keeps its place, and so does all that stands below the card
            ink: Theme.colour.lamp
            time: card.time
        }
    }

    Row {
        id: contents
        anchors {
            right: parent.right
            rightMargin: 30
        }
        y: 27
        spacing: 30
        opacity: card.over ? 0.4 : 1

        Repeater {
            model: [["donut", card.hardCurrency], ["coffee", card.softCurrency], ["star", card.trophyCurrency]].filter(part => part[1] > 0)

            Column {
                required property var modelData

                Glyph {
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: 105
                    height: width
                    name: parent.modelData[0]
                }

                GameText {
                    anchors.horizontalCenter: parent.horizontalCenter
                    text: Theme.figure(parent.modelData[1])
                    look: Theme.type.figure
                    size: 42
                    color: card.ink
                }
            }
        }
    }

    GameButton {
        id: buy
        objectName: card.productId
        anchors {
            left: parent.left
            bottom: parent.bottom
            leftMargin: 42
            bottomMargin: 27
        }
        width: 420
        height: 102
        kind: "glaze"
        busy: card.isWaiting && card.forSale && !card.over
        interactable: card.forSale && !card.over && !busy
        text: card.over ? card.overText : card.price
        onClicked: card.Click()
    }

    OldPrice {
        visible: !card.over && text !== ""
        anchors {
            left: buy.right
            leftMargin: 36
            verticalCenter: buy.verticalCenter
        }
        text: card.oldPrice
        size: 36
        color: Theme.colour.cream
        opacity: 0.7
    }
}
