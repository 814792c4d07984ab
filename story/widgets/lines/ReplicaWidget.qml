import QtQuick
import Platform
import Game

// The line hangs from its place and grows downwards. What would leave the screen is lifted, as far as the speaker's face
// stays free; then the text scrolls, and at last everything.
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

        Pages {
            id: view

            readonly property real plate: 66 // the name and the balances stand on the upper edge
            readonly property real highest: line.hasFace ? parent.height * 0.43 - plate : 190
            // What is left for the words beside the choices; three lines at least.
            readonly property real roomForText: Math.max(line.fontSize * 4.2, room - plate - box.padding - gap.height - choices.height - Theme.frame.safeBottom)

            anchors.horizontalCenter: parent.horizontalCenter
            y: Math.max(highest, Math.min(line.hangsAt * parent.height - plate, parent.height - contentHeight)) + 36 * (1 - line.risen)
            width: Theme.frame.maxContent
            room: parent.height - highest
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
                    leadsOn: choices.children.length === 0
                    complete: line.isComplete

                    Pages {
                        id: words
                        objectName: "words"
                        width: parent.width + 36 // with its bar in the margin
                        room: view.roomForText
                        turns: line.isComplete

                        RevealedText {
                            id: phrase
                            objectName: "phrase"
                            width: parent.width - 36
                            look: Theme.type.read
                            size: line.fontSize
                            color: Theme.colour.cream
                            alignment: line.speaker === "" ? Qt.AlignHCenter : Qt.AlignLeft
                        }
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
                    id: gap
                    width: parent.width
                    height: line.isTimed ? 58 : choices.children.length > 0 ? 24 : 0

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

                Item {
                    width: 1
                    height: Theme.frame.safeBottom
                }
            }
        }
    }
}
