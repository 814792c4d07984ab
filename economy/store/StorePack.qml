import QtQuick
import Platform
import Game

// A heap of one currency, and what it costs.
StoreItem {
    id: pack

    property string icon
    property int pieces: 1
    property string chip
    property bool closed: false
    readonly property int amount: softCurrency + hardCurrency + trophyCurrency

    objectName: productId
    implicitWidth: 312
    implicitHeight: 402

    Button {
        id: button
        objectName: "buy"
        anchors.fill: parent
        interactable: !pack.closed && !pack.isWaiting
        onClicked: pack.Click()

        PressBody {
            pressed: button.pressed

            Panel {
                anchors.fill: parent
                look: pack.closed ? Theme.surface.closed : Theme.surface.panel
            }

            StoreHeap {
                icon: pack.icon
                pieces: pack.pieces
                opacity: pack.closed ? 0.4 : 1
            }

            GameText {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 234
                text: Theme.figure(pack.amount)
                look: Theme.type.figure
                size: 57
                color: pack.closed ? Theme.colour.dust : Theme.colour.cream
            }

            GameButton {
                x: 24
                y: 300
                width: parent.width - 2 * x
                height: 84
                enabled: false // the whole card is the button
                small: true
                kind: "price"
                interactable: !pack.closed
                busy: pack.isWaiting && !pack.closed
                down: button.pressed
                text: pack.price
            }

            Chip {
                visible: pack.chip !== "" && !pack.closed
                x: parent.width - width + 9
                y: -15
                marked: true
                text: pack.chip
            }
        }
    }
}
