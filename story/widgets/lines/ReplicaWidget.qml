import QtQuick
import Platform
import Game

// The line hangs from its place and grows downwards. What would leave the screen is lifted; what is higher than the
// screen scrolls.
ReplicaWidgetBehaviour {
    id: line

    objectName: "ReplicaWidget"
    anchors.fill: parent
    _canvasGroup: group
    _phrase: phrase
    _parentForChooses: choices
    _currencyPanel: currencies

    CanvasGroup {
        id: group
        anchors.fill: parent
        alpha: 0

        Flickable {
            id: view

            readonly property real highest: 190 // free of the corner buttons
            readonly property real plate: 66    // the name and the balances stand on the upper edge

            anchors.horizontalCenter: parent.horizontalCenter
            y: Math.max(highest, Math.min(line.hangsAt * parent.height - plate, parent.height - contentHeight)) + 36 * (1 - line.risen)
            width: Theme.frame.maxContent
            height: Math.min(contentHeight, parent.height - highest)
            contentHeight: plate + column.height + Theme.frame.safeBottom
            boundsBehavior: Flickable.StopAtBounds
            interactive: contentHeight > height
            clip: interactive
            scale: line.grown

            Column {
                id: column
                x: Theme.frame.margin
                y: view.plate
                width: parent.width - 2 * x

                SpeechBox {
                    id: box
                    visible: !line.isOnPaper
                    width: parent.width
                    speaker: line.speaker
                    side: line.side
                    leadsOn: !line.hasChoices
                    complete: line.isComplete

                    RevealedText {
                        id: phrase
                        objectName: "phrase"
                        width: parent.width
                        look: Theme.type.read
                        size: line.fontSize
                        color: Theme.colour.cream
                        alignment: line.speaker === "" ? Qt.AlignHCenter : Qt.AlignLeft
                    }

                    CurrencyPanel {
                        id: currencies
                        parent: box
                        x: line.side === Qt.AlignLeft ? parent.width - width - 33 : 33
                        y: -45
                    }
                }

                // A page from a letter or a book.
                Surface {
                    visible: line.isOnPaper
                    width: parent.width
                    height: visible ? written.height + 132 : 0
                    radius: Theme.radius.chip
                    look: Theme.surface.porcelain

                    RevealedText {
                        id: written
                        x: 60
                        y: 66
                        width: parent.width - 2 * x
                        look: Theme.type.read
                        size: line.fontSize
                        color: Theme.colour.porcelainInk
                        text: line.isOnPaper ? phrase.text : ""
                    }
                }

                Item {
                    width: parent.width
                    height: line.isTimed ? 58 : line.hasChoices ? 24 : 0

                    Fuse {
                        objectName: "fuse"
                        visible: line.isTimed
                        anchors.centerIn: parent
                        value: 1 - line.timePassed
                    }
                }

                Column {
                    id: choices
                    width: parent.width
                    spacing: 18
                }
            }
        }

        Rectangle {
            visible: view.interactive
            x: view.x + view.width - 24
            y: view.y + view.visibleArea.yPosition * view.height
            width: 6
            height: view.visibleArea.heightRatio * view.height
            radius: 3
            color: Theme.faded(Theme.colour.cream, 0.4)
        }
    }
}
