import QtQuick
import Platform
import Game

// The line hangs from its height and grows downwards; what would leave the screen below lifts it.
ReplicaWidgetBehaviour {
    id: line

    anchors.fill: parent
    _phrase: phrase
    opacity: 0

    NumberAnimation on opacity {
        to: 1
        duration: Theme.motion.fade.ms
    }

    // More than fits scrolls.
    Flickable {
        id: place

        readonly property real room: parent.height - 216 - Theme.frame.safeBottom

        anchors.horizontalCenter: parent.horizontalCenter
        width: Theme.frame.maxContent
        height: Math.min(contentHeight, room)
        y: Math.max(216, Math.min(line.fromTop * parent.height - column.y, parent.height - Theme.frame.safeBottom - height))
        contentHeight: column.height + 60
        interactive: contentHeight > room
        boundsBehavior: Flickable.StopAtBounds

        // What one owns, at the side where nobody stands.
        HardCurrencyWidget {
            id: donuts
            visible: line.isPaid
            z: 1
            x: line.side === Qt.AlignLeft ? parent.width - width - 78 : 78
            y: column.y - height / 2
            width: counter.width
            height: counter.height

            Counter {
                id: counter
                icon: donuts.icon
                amount: donuts.amount
            }
        }

        Column {
            id: column
            x: Theme.frame.margin
            y: 48
            width: parent.width - 2 * x
            spacing: 18

            SpeechBox {
                id: box
                width: parent.width
                speaker: line.speaker
                side: line.side
                complete: !line.isWriting && line.choices.length === 0

                RevealedText {
                    id: phrase
                    width: parent.width
                    height: implicitHeight
                    text: line.text
                    look: Theme.type.read
                    size: line.textSize
                    color: Theme.colour.cream
                    alignment: line.speaker === "" ? Qt.AlignHCenter : Qt.AlignLeft
                }
            }

            Fuse {
                visible: line.timeLeft >= 0
                anchors.horizontalCenter: parent.horizontalCenter
                value: line.timeLeft
            }

            Repeater {
                model: line.choices

                ChoiceButton {
                    required property int index
                    required property var modelData

                    objectName: "choice" + index
                    width: column.width
                    text: modelData.text
                    price: modelData.price
                    priceIcon: modelData.icon
                    kind: modelData.kind
                    takesItself: modelData.takesItself
                    textSize: line.textSize - 3
                    interactable: !line.isBusy
                    onClicked: line.choose(index)
                }
            }
        }
    }
}
